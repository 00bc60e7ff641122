import { eq, sql } from 'drizzle-orm'
import { workspaceMembers } from '../core/access/tables.ts'
import { type Db, isStillUsed, within } from '../core/database/database.ts'
import { announce, happening } from '../core/events.ts'
import { logError } from '../core/log.ts'
import { nobody } from '../core/named-people.ts'
import { outbox } from '../core/news/tables.ts'
import { refuse } from '../core/refusal.ts'
import { users, workspaces } from '../core/tables.ts'
import { forgetPerson, workspacesThatInvited } from '../workspaces/index.ts'
import { keepName } from './keep-name.ts'

/**
 * Closes an account. Books must be kept, so where a record names the person, the row stays without anything that
 * tells who they were; otherwise it goes too.
 */
export async function eraseAccount(db: Db, userId: string, now: Date): Promise<'erased' | 'anonymized'> {
  // Whoever is about to found, join or take over a company finishes first, and it is seen below.
  await db.select({ id: users.id }).from(users).where(eq(users.id, userId)).for('update')
  const memberships = await db
    .select({ workspaceId: workspaces.id, role: workspaceMembers.role, name: workspaces.name })
    .from(workspaceMembers)
    .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
    .where(eq(workspaceMembers.userId, userId))
  const owned = memberships.filter(({ role }) => role === 'owner').map(({ name }) => name)
  if (owned.length > 0) {
    throw refuse(409, 'OWNS_WORKSPACES', '该账号仍是工作区的所有者，请先转让所有权或解散工作区，再注销账号', {
      solution: `涉及的工作区：${owned.join('、')}`,
    })
  }
  const places = memberships.map(({ workspaceId }) => workspaceId)
  await forgetAddress(db, userId, places)
  await keepName(db, userId, places)
  if (memberships.length === 0 && (await canDelete(db, userId))) return 'erased'
  for (const workspaceId of places) await within(db, workspaceId, () => removeOwnRows(db, userId))
  await removeOwnRows(db, userId)
  const left = { isSuperAdmin: false, name: nobody, avatarUrl: null, passwordHash: null, zuzezuUserId: null }
  await db
    .update(users)
    .set({ ...left, email: `${userId}@erased.invalid`, erasedAt: now })
    .where(eq(users.id, userId))
  return 'anonymized'
}

/** Whoever else keeps addresses lets go of this one. */
export const addressForgotten = happening<{ email: string }>()

/** Invitations, the companies' logs and sent mails name people by their address, not only by their account. */
async function forgetAddress(db: Db, userId: string, places: string[]): Promise<void> {
  const [person] = await db.select({ id: users.id, email: users.email }).from(users).where(eq(users.id, userId))
  if (!person) return
  const invited = await workspacesThatInvited(db, person).catch((error: unknown) => {
    // A database without that view must not keep anybody from leaving.
    logError(error, { job: 'erasure' })
    return []
  })
  for (const workspaceId of new Set([...places, ...invited])) {
    await within(db, workspaceId, () => forgetPerson(db, person))
  }
  await db.delete(outbox).where(eq(outbox.recipient, person.email))
  await announce(db, addressForgotten, { email: person.email })
}

/**
 * What a deletion of the person would take along belongs to them alone: sessions, second factor, wishes, memberships.
 * Read from the database, so that the tables of a new area are among them.
 */
async function removeOwnRows(db: Db, userId: string): Promise<void> {
  const { rows } = await db.execute<{ table: string; column: string }>(sql`
    select c.conrelid::regclass::text as table, a.attname as column
    from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
    where c.confrelid = 'users'::regclass and c.confdeltype = 'c'`)
  for (const { table, column } of rows) {
    await db.execute(sql`delete from ${sql.identifier(table)} where ${sql.identifier(column)} = ${userId}`)
  }
}

/** The database knows every record that names a person, also those of companies that they have left. */
async function canDelete(db: Db, userId: string): Promise<boolean> {
  try {
    await db.transaction((part) => part.delete(users).where(eq(users.id, userId)))
    return true
  } catch (error) {
    if (isStillUsed(error)) return false
    throw error
  }
}
