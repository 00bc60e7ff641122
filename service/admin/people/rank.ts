import { eq, inArray } from 'drizzle-orm'
import { type ConsoleCode, ConsoleCodes, holdsCode, isConsoleCode, type Operator } from '#domain/admin/codes.ts'
import { denied, sessionEnded } from '../../core/access/access.ts'
import { consoleRoleHolders, consoleRoles } from '../../core/access/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { users } from '../../core/tables.ts'

export type Person = typeof users.$inferSelect

/** Nobody passes on, or lays hands on, what they don't hold themselves. */
export function checkHolds(operator: Operator, codes: readonly ConsoleCode[]): void {
  if (!codes.every((code) => holdsCode(operator, code))) throw denied('PERMISSION_NOT_GRANTED')
}

/** Somebody with an account, who stays as they are until the transaction ends. */
export async function lockPerson(db: Db, id: string): Promise<Person> {
  const [person] = await db
    .select()
    .from(users)
    .where(eq(users.id, existingId(id, '用户')))
    .for('no key update')
  if (!person || person.erasedAt) throw notFound('用户')
  return person
}

async function codesOf(
  db: Db,
  { id, isSuperAdmin }: Pick<Person, 'id' | 'isSuperAdmin'>,
): Promise<readonly ConsoleCode[]> {
  if (isSuperAdmin) return ConsoleCodes
  const roles = await db
    .select({ permissions: consoleRoles.permissions })
    .from(consoleRoleHolders)
    .innerJoin(consoleRoles, eq(consoleRoles.id, consoleRoleHolders.roleId))
    .where(eq(consoleRoleHolders.userId, id))
  return roles.flatMap(({ permissions }) => permissions).filter(isConsoleCode)
}

/**
 * Whoever acts and whom it concerns, always in the same order: of two who shut each other out at the same moment, only
 * the first does, and somebody is left.
 */
export async function lockBoth(db: Db, byUser: string, id: string): Promise<{ actor: Person; subject: Person }> {
  const both = [byUser, existingId(id, '用户')]
  await db.select({ id: users.id }).from(users).where(inArray(users.id, both)).orderBy(users.id).for('no key update')
  const actor = await lockPerson(db, byUser)
  if (actor.bannedAt) throw sessionEnded()
  return { actor, subject: await lockPerson(db, id) }
}

interface Acting {
  operator: Operator
  user: { id: string }
  params: { id: string }
}

/**
 * The person whom an operator acts on. Whoever resets a password could sign in with it, so another operator must not
 * hold more than he does; and nobody acts on himself, or a stolen session would do for a new password.
 */
export async function lockSubject(
  db: Db,
  { operator, user, params }: Acting,
  act: string,
  instead?: string,
): Promise<Person> {
  refuseOneself(user.id, params.id, act, instead)
  const { subject } = await lockBoth(db, user.id, params.id)
  if (subject.isSuperAdmin && !operator.isSuper) throw denied('PERMISSION_NOT_GRANTED')
  checkHolds(operator, await codesOf(db, subject))
  return subject
}

/** To be asked once a change of roles stands: nobody takes a right from himself, which he couldn't take back. */
export async function checkKeepsOwn(db: Db, operator: Operator, { id }: { id: string }): Promise<void> {
  const left = await codesOf(db, { id, isSuperAdmin: operator.isSuper })
  if (operator.codes.every((code) => left.includes(code))) return
  throw refuse(409, 'OWN_ACCOUNT', '这会移除您自己的管理权限，请由其他管理员操作')
}

/** Whoever locks themselves out can't take it back. */
export function refuseOneself(userId: string, id: string, act: string, instead = '请由其他管理员操作'): void {
  if (userId === existingId(id, '用户')) throw refuse(409, 'OWN_ACCOUNT', `不能在此${act}自己的账号，${instead}`)
}
