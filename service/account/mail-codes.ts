import { randomInt } from 'node:crypto'
import { and, eq, gt, lte, sql } from 'drizzle-orm'
import { REGISTER_CODE_LENGTH, REGISTER_RESEND_SECONDS } from '#domain/account/rules.ts'
import { countAttempt } from '../core/attempts.ts'
import type { Db } from '../core/database.ts'
import { refuse } from '../core/refusal.ts'
import { hashOf } from '../core/tokens.ts'
import { mailCodes } from './tables.ts'

type Purpose = 'register' | `bind:${string}`

const validMinutes = 10
const triesAtMost = 5

const mailsFrom = { most: 100, minutes: 60 }
const mailsTo = { most: 10, minutes: 60 }

/** Nobody may flood a mailbox from here, nor many of them. */
export async function countMail(db: Db, { from, to }: { from: string; to: string }, now: Date): Promise<void> {
  await countAttempt(db, `mail-from:${from}`, mailsFrom, now)
  await countAttempt(db, `mail-to:${to}`, mailsTo, now)
}

const keyOf = (purpose: Purpose, address: string) => and(eq(mailCodes.purpose, purpose), eq(mailCodes.address, address))
const hashed = (purpose: Purpose, address: string, code: string) => hashOf(`${purpose} ${address} ${code}`)

/** A new code for the address, which replaces the last one; at most one in a minute. */
export async function newMailCode(db: Db, purpose: Purpose, address: string, now: Date): Promise<string> {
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

/** Run it in a transaction of its own: a wrong try must count although the request fails. */
export async function isMailCode(db: Db, purpose: Purpose, address: string, code: string, now: Date): Promise<boolean> {
  const [row] = await db
    .update(mailCodes)
    .set({ tries: sql`${mailCodes.tries} + 1` })
    .where(and(keyOf(purpose, address), gt(mailCodes.expiresAt, now)))
    .returning()
  return !!row && row.tries <= triesAtMost && row.codeHash === hashed(purpose, address, code)
}

export const spendMailCode = (db: Db, purpose: Purpose, address: string) =>
  db.delete(mailCodes).where(keyOf(purpose, address))
