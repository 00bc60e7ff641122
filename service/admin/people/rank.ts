import { eq } from 'drizzle-orm'
import { type ConsoleCode, ConsoleCodes, holdsCode, isConsoleCode, type Operator } from '#domain/admin/codes.ts'
import { denied } from '../../core/access/access.ts'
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

async function codesOf(db: Db, { id, isSuperAdmin }: Person): Promise<readonly ConsoleCode[]> {
  if (isSuperAdmin) return ConsoleCodes
  const roles = await db
    .select({ permissions: consoleRoles.permissions })
    .from(consoleRoleHolders)
    .innerJoin(consoleRoles, eq(consoleRoles.id, consoleRoleHolders.roleId))
    .where(eq(consoleRoleHolders.userId, id))
  return roles.flatMap(({ permissions }) => permissions).filter(isConsoleCode)
}

/**
 * The person whom an operator acts on. Whoever resets a password could sign in with it, so another operator must not
 * hold more than he does.
 */
export async function lockSubject(db: Db, operator: Operator, id: string): Promise<Person> {
  const person = await lockPerson(db, id)
  if (person.isSuperAdmin && !operator.isSuper) throw denied('PERMISSION_NOT_GRANTED')
  checkHolds(operator, await codesOf(db, person))
  return person
}

/** Whoever locks themselves out can't take it back. */
export function refuseOneself(userId: string, id: string, act: string): void {
  if (userId === id) throw refuse(409, 'OWN_ACCOUNT', `不能${act}自己的账号，请由其他管理员操作`)
}
