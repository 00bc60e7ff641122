/*
 * Finds a department by its name or opens it, also when several callers ask for the same new name
 * at once.
 */
import { eq, sql } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { newId } from '../core/ids.ts'
import { departments, nextCode, plainName } from './tables.ts'

/** The department of this name, however it is written; a new one if there is none yet. */
export async function departmentFor(db: Db, name: string): Promise<string> {
  const find = async () => {
    const [known] = await db
      .select({ id: departments.id })
      .from(departments)
      .where(eq(plainName(departments.name), plainName(name)))
    return known?.id
  }
  // A known department is found without waiting for the hold.
  const known = await find()
  if (known) return known
  await hold(db, 'departments')
  // Another caller may have added it while this one waited, so the look before the hold no longer
  // counts. The hold also keeps `nextCode` from giving one number twice.
  const added = await find()
  if (added) return added
  const id = newId()
  await db.insert(departments).values({
    workspaceId: sql`current_setting('app.workspace')::uuid`,
    id,
    code: nextCode(departments),
    name: name.trim(),
  })
  return id
}
