import { and, eq, isNull } from 'drizzle-orm'
import { endProtection } from '../../account/index.ts'
import { denied } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { users } from '../../core/tables.ts'
import { lockBoth, refuseOneself } from './rank.ts'

export async function setSuperAdmin(db: Db, byUser: string, id: string, isSuperAdmin: boolean): Promise<void> {
  if (!isSuperAdmin) refuseOneself(byUser, id, '移除')
  const { actor, subject: before } = await lockBoth(db, byUser, id)
  if (!actor.isSuperAdmin) throw denied('PERMISSION_NOT_GRANTED')
  await db.update(users).set({ isSuperAdmin }).where(eq(users.id, id))
  await logAct(db, {
    action: 'update',
    entityType: 'user',
    entityId: id,
    oldValues: { is_super_admin: before.isSuperAdmin },
    newValues: { is_super_admin: isSuperAdmin },
  })
}

/**
 * For whoever runs the installation: the first one, and the way back when the last has left or has lost the second
 * factor, which is lifted.
 */
export async function makeSuperAdmin(db: Db, email: string): Promise<{ wasProtected: boolean } | undefined> {
  const account = and(eq(users.email, email), isNull(users.erasedAt))
  const [person] = await db.update(users).set({ isSuperAdmin: true, bannedAt: null }).where(account).returning()
  if (!person) return undefined
  const ofPerson = { entityType: 'user', entityId: person.id } as const
  await logAct(db, { ...ofPerson, action: 'update', newValues: { is_super_admin: true } })
  const wasProtected = await endProtection(db, person.id)
  if (wasProtected) await logAct(db, { ...ofPerson, action: 'disable_mfa' })
  return { wasProtected }
}
