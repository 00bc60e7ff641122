import type { OwnPasswordWanted } from '#domain/account/api.ts'
import type { Db } from '../core/database/database.ts'
import { hashOf, newSecret } from '../core/secrets.ts'
import { sendMailCode } from './mail-codes.ts'
import { passwordResets } from './tables.ts'

const validMinutes = 15

export const ownPasswordCode = (userId: string) => `own-password:${userId}` as const

/**
 * A password that an operator has typed is known to two people, so it lets nobody in. Together with a code from the
 * user's mailbox it can be replaced by one of their own.
 */
export async function askForOwnPassword(
  db: Db,
  { id: userId, email }: { id: string; email: string },
  now: Date,
): Promise<OwnPasswordWanted> {
  const token = newSecret()
  const expiresAt = new Date(now.getTime() + validMinutes * 60_000)
  await db.insert(passwordResets).values({ tokenHash: hashOf(token), userId, needsCode: true, expiresAt })
  const subject = 'Zelmora 设置您自己的密码 / Choose your own password'
  await sendMailCode(db, ownPasswordCode(userId), { from: userId, to: email, subject }, now)
  return { own_password_required: true, reset_token: token }
}
