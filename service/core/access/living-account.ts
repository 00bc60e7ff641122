import { and, eq, isNull } from 'drizzle-orm'
import type { Db } from '../database/database.ts'
import { users } from '../tables.ts'

/**
 * Before somebody becomes a member or an owner: an account that is being erased at this moment would leave the company
 * to nobody. It is held until the transaction ends; false when it has gone.
 */
export async function holdAccount(db: Db, userId: string): Promise<boolean> {
  const alive = and(eq(users.id, userId), isNull(users.erasedAt))
  const held = await db.select({ id: users.id }).from(users).where(alive).for('key share')
  return held.length > 0
}
