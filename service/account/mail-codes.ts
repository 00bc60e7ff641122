import { randomInt } from 'node:crypto'
import { and, eq, gt } from 'drizzle-orm'
import { REGISTER_CODE_LENGTH, REGISTER_RESEND_SECONDS } from '#domain/account/rules.ts'
import { countAttempt, forgiveAttempt, networkOf } from '../core/access/attempts.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import type { Transact } from '../core/http/serve.ts'
import { countMailFrom, countMailTo, type MailPurpose, type MailSubject, sendMail } from '../core/news/mail.ts'
import { refuse } from '../core/refusal.ts'
import { hashOf } from '../core/secrets.ts'
import { mailCodes } from './tables.ts'

type Purpose = 'register' | `${'bind' | 'own-password'}:${string}`

const minute = 60_000
const validMinutes = 10
/** At all codes of an address that are valid together. */
const guesses = { most: 5, minutes: validMinutes }
/** Of everybody: the guesses of a stranger elsewhere mustn't keep out whoever reads the mails. */
const guessesOfAll = { most: 20, minutes: validMinutes }

const keyOf = (purpose: Purpose, address: string) => and(eq(mailCodes.purpose, purpose), eq(mailCodes.address, address))
const hashed = (purpose: Purpose, address: string, code: string) => hashOf(`${purpose} ${address} ${code}`)

/** Those before it stay valid, or strangers who ask for more could make each one useless. */
async function newMailCode(db: Db, purpose: Purpose, address: string, now: Date): Promise<string> {
  const code = String(randomInt(10 ** REGISTER_CODE_LENGTH)).padStart(REGISTER_CODE_LENGTH, '0')
  const times = { sentAt: now, expiresAt: new Date(now.getTime() + validMinutes * minute) }
  await db
    .insert(mailCodes)
    .values({ purpose, address, codeHash: hashed(purpose, address, code), ...times })
    .onConflictDoUpdate({ target: [mailCodes.purpose, mailCodes.address, mailCodes.codeHash], set: times })
  return code
}

/**
 * Whoever asks is led on with a code that was mailed a moment ago, and where many have come, with one that is still
 * good for a while: so no mailbox is flooded, and nobody waits because others have asked. `from` is whom the mail
 * counts against.
 */
export async function sendMailCode(
  db: Db,
  purpose: Purpose,
  { from, to, subject }: { from: string; to: string; subject: MailSubject },
  now: Date,
): Promise<void> {
  const [kind] = purpose.split(':') as [MailPurpose]
  const wasSentWithin = async (time: number) =>
    (await db.$count(mailCodes, and(keyOf(purpose, to), gt(mailCodes.sentAt, new Date(now.getTime() - time))))) > 0
  await hold(db, `mail code ${purpose} ${to}`)
  if (await wasSentWithin(REGISTER_RESEND_SECONDS * 1000)) return
  const isEnough = await countMailTo(db, kind, to, now)
  if (isEnough && (await wasSentWithin((validMinutes / 2) * minute))) return
  await countMailFrom(db, kind, from, now)
  const code = await newMailCode(db, purpose, to, now)
  // Owners of companies in the United States register in English.
  const text = [
    `您的验证码是 ${code}，${validMinutes} 分钟内有效。请勿告诉任何人，包括客服。如果不是您本人操作，请忽略这封邮件。`,
    `Your verification code is ${code}. It is valid for ${validMinutes} minutes. Tell nobody, not even our support. If you did not ask for it, ignore this email.`,
  ].join('\n\n')
  await sendMail(db, { to, subject, text }, now)
}

/** A wrong try counts although the request fails, against `from` first. */
export async function checkMailCode(
  transact: Transact,
  purpose: Purpose,
  { email, code, from }: { email: string; code: string; from: string },
  now: Date,
): Promise<void> {
  const everybody = `code:${purpose} ${email}`
  const own = `${everybody} ${networkOf(from)}`
  const isRight = await transact(async (db) => {
    await countAttempt(db, own, guesses, now)
    await countAttempt(db, everybody, guessesOfAll, now)
    const sent = and(eq(mailCodes.codeHash, hashed(purpose, email, code)), gt(mailCodes.expiresAt, now))
    const isRight = (await db.$count(mailCodes, and(keyOf(purpose, email), sent))) > 0
    if (isRight) for (const subject of [own, everybody]) await forgiveAttempt(db, subject)
    return isRight
  })
  if (!isRight) throw refuse(400, 'INVALID_CODE', '验证码错误或已过期，请重新获取')
}

export const spendMailCode = (db: Db, purpose: Purpose, address: string) =>
  db.delete(mailCodes).where(keyOf(purpose, address))
