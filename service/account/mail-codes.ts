import { randomInt } from 'node:crypto'
import { and, eq, gt, lte, sql } from 'drizzle-orm'
import { REGISTER_CODE_LENGTH, REGISTER_RESEND_SECONDS } from '#domain/account/rules.ts'
import type { Db } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import { countMail, type MailPurpose, type MailSubject, sendMail } from '../core/news/mail.ts'
import { refuse } from '../core/refusal.ts'
import { hashOf } from '../core/secrets.ts'
import { mailCodes } from './tables.ts'

type Purpose = 'register' | `${'bind' | 'own-password'}:${string}`

const validMinutes = 10
const triesAtMost = 5

const keyOf = (purpose: Purpose, address: string) => and(eq(mailCodes.purpose, purpose), eq(mailCodes.address, address))
const hashed = (purpose: Purpose, address: string, code: string) => hashOf(`${purpose} ${address} ${code}`)

/** Replaces the last code of the address; at most one in a minute. */
async function newMailCode(db: Db, purpose: Purpose, address: string, now: Date): Promise<string> {
  const code = String(randomInt(10 ** REGISTER_CODE_LENGTH)).padStart(REGISTER_CODE_LENGTH, '0')
  const row = {
    codeHash: hashed(purpose, address, code),
    tries: 0,
    sentAt: now,
    expiresAt: new Date(now.getTime() + validMinutes * 60_000),
  }
  const written = await db
    .insert(mailCodes)
    .values({ purpose, address, ...row })
    .onConflictDoUpdate({
      target: [mailCodes.purpose, mailCodes.address],
      set: row,
      setWhere: lte(mailCodes.sentAt, new Date(now.getTime() - REGISTER_RESEND_SECONDS * 1000)),
    })
  if (written.rowCount === 0) throw refuse(429, 'CODE_SENT_RECENTLY', '验证码刚刚发送过，请稍后再试')
  return code
}

/** `from` is whom the mail counts against. */
export async function sendMailCode(
  db: Db,
  purpose: Purpose,
  { from, to, subject }: { from: string; to: string; subject: MailSubject },
  now: Date,
): Promise<void> {
  const [kind] = purpose.split(':') as [MailPurpose]
  await countMail(db, kind, { from, to }, now)
  const code = await newMailCode(db, purpose, to, now)
  // Owners of companies in the United States register in English.
  const text = [
    `您的验证码是 ${code}，${validMinutes} 分钟内有效。请勿告诉任何人，包括客服。如果不是您本人操作，请忽略这封邮件。`,
    `Your verification code is ${code}. It is valid for ${validMinutes} minutes. Tell nobody, not even our support. If you did not ask for it, ignore this email.`,
  ].join('\n\n')
  await sendMail(db, { to, subject, text }, now)
}

/** The try has a transaction of its own: a wrong one must count although the request fails. */
export async function checkMailCode(
  transact: Transact,
  purpose: Purpose,
  { email, code }: { email: string; code: string },
  now: Date,
): Promise<void> {
  const [row] = await transact((db) =>
    db
      .update(mailCodes)
      .set({ tries: sql`${mailCodes.tries} + 1` })
      .where(and(keyOf(purpose, email), gt(mailCodes.expiresAt, now)))
      .returning(),
  )
  if (!row || row.tries > triesAtMost || row.codeHash !== hashed(purpose, email, code)) {
    throw refuse(400, 'INVALID_CODE', '验证码错误或已过期，请重新获取')
  }
}

export const spendMailCode = (db: Db, purpose: Purpose, address: string) =>
  db.delete(mailCodes).where(keyOf(purpose, address))
