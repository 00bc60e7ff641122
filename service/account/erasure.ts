import { eq } from 'drizzle-orm'
import { type Db, databaseError, within } from '../core/database.ts'
import { refuse } from '../core/refusal.ts'
import { endSessions } from '../core/sessions.ts'
import { userSettings, users, workspaceMembers, workspaces } from '../core/tables.ts'
import { removeAvatars } from './avatars.ts'
import { endProtection } from './second-factor.ts'
import { passwordResets, userPreferences } from './tables.ts'

/**
 * Closes an account. Books must be kept, so where a record names the person, the row stays without anything that
 * tells who they were; otherwise it goes too.
 */
export async function eraseAccount(db: Db, userId: string, now: Date): Promise<'erased' | 'anonymized'> {
  const memberships = await db
    .select({ workspaceId: workspaces.id, role: workspaceMembers.role, name: workspaces.name })
    .from(workspaceMembers)
    .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
    .where(eq(workspaceMembers.userId, userId))
  const owned = memberships.filter(({ role }) => role === 'owner').map(({ name }) => name)
  if (owned.length > 0) {
    throw refuse(409, 'OWNS_WORKSPACES', '您仍是工作区的所有者，请先转让所有权或解散工作区，再注销账号', {
      solution: `涉及的工作区：${owned.join('、')}`,
    })
  }
  if (memberships.length === 0 && (await canDelete(db, userId))) return 'erased'
  await endSessions(db, userId, now)
  await endProtection(db, userId)
  await removeAvatars(db, userId)
  await db.delete(passwordResets).where(eq(passwordResets.userId, userId))
  await db.delete(userPreferences).where(eq(userPreferences.userId, userId))
  await db.delete(userSettings).where(eq(userSettings.userId, userId))
  for (const { workspaceId } of memberships) {
    await within(db, workspaceId, () => db.delete(workspaceMembers).where(eq(workspaceMembers.userId, userId)))
  }
  await db
    .update(users)
    .set({
      email: `${userId}@erased.invalid`,
      name: null,
      avatarUrl: null,
      passwordHash: null,
      zuzezuUserId: null,
      erasedAt: now,
    })
    .where(eq(users.id, userId))
  return 'anonymized'
}

/** The database knows every record that names a person, also those of companies that they have left. */
async function canDelete(db: Db, userId: string): Promise<boolean> {
  try {
    await db.transaction((part) => part.delete(users).where(eq(users.id, userId)))
    return true
  } catch (error) {
    if (databaseError(error)?.code === '23503') return false
    throw error
  }
}
