import { rm } from 'node:fs/promises'
import { and, lt, sql } from 'drizzle-orm'
import { inEachCompany } from '../companies/each-company.ts'
import { acrossWorkspaces } from '../database/database.ts'
import type { Service } from '../service.ts'
import { pathOf } from './files.ts'
import { files } from './tables.ts'

/** What was attached to something that hasn't been saved yet has so long to be saved. */
const keptFor = 90 * 86_400_000

/** Removes files that belong to no record: never saved with one, or left over when theirs was deleted. */
export async function removeUnusedFiles({ service, now }: { service: Service; now: Date }): Promise<void> {
  const isUnused = and(
    lt(files.createdAt, new Date(now.getTime() - keptFor)),
    sql`not exists (select from file_links link where link.workspace_id = files.workspace_id and link.file_id = files.id)`,
  )
  const found = await service.database.transact({}, (db) =>
    acrossWorkspaces(db, () => db.selectDistinct({ workspaceId: files.workspaceId }).from(files).where(isUnused)),
  )
  const companies = found.map(({ workspaceId }) => workspaceId)
  await inEachCompany(service, companies, async (db) => {
    // Nobody ties a held file to a record; who did so just before is seen by the second look.
    const held = await db.select({ id: files.id }).from(files).where(isUnused).for('update')
    const ids = held.map(({ id }) => id)
    const gone = await db
      .delete(files)
      .where(and(sql`${files.id} = any(${sql.param(ids)})`, isUnused))
      .returning()
    // Before the commit: whatever comes between, the next run finds the rows again.
    for (const file of gone) await rm(pathOf(service.settings, file), { force: true })
  })
}
