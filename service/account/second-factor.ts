/*
 * Runs the second step of a sign-in: time-based app codes, one-time recovery codes and the
 * short-lived challenge between password and session. Enrolment takes two calls: beginEnrolment
 * stores a pending secret, and finishEnrolment makes it the active one once a code matches. At
 * sign-in, challenge hands out a token, tryChallenge counts a try and names the user,
 * spendSecondFactor uses up the code and closeChallenge deletes the challenge. Single use rests on
 * conditional updates and deletes whose row count decides, so parallel requests can't both win.
 */
import { randomBytes } from 'node:crypto'
import { and, count, eq, gt, isNotNull, lt, sql } from 'drizzle-orm'
import { Secret, TOTP } from 'otpauth'
import { isRecoveryCode } from '#domain/account/second-factor.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { hashOf, newSecret } from '../core/secrets.ts'
import { mfa, mfaBackupCodes, mfaChallenges } from './tables.ts'

const minute = 60_000
const stepSeconds = 30
const validMinutes = 5
const triesAtMost = 5
const backupCodes = 10

const challengeOver = () => refuse(400, 'MFA_EXPIRED', '验证已超时或尝试次数过多，请返回重新登录')
export const wrongCode = () => refuse(400, 'INVALID_CODE', '验证码错误，请重试')

const totp = (secret: string, label = 'Zelmora') =>
  new TOTP({ issuer: 'Zelmora', label, secret: Secret.fromBase32(secret), period: stepSeconds })

/** The time step whose code it is, when that code hasn't been used yet. */
function stepOf(secret: string, token: string, now: Date, after: number): number | undefined {
  const timestamp = now.getTime()
  // A window of 1 also accepts the step before and the step after, so a phone whose clock is
  // slightly off still works.
  const delta = totp(secret).validate({ token, timestamp, window: 1, afterCounter: after })
  // The answer of validate is a distance in steps from now. At 95 seconds the current step is
  // floor(95 / 30) = 3, and a code from the step before has delta -1, which gives step 2.
  return delta === null ? undefined : Math.floor(timestamp / 1000 / stepSeconds) + delta
}

/**
 * 16 random bytes give 32 hex digits, cut into eight groups of four.
 */
const newBackupCode = (): string => (randomBytes(16).toString('hex').match(/.{4}/g) ?? []).join('-')
/**
 * Hyphens go before hashing, so a code typed without them finds the same row.
 */
const backupHash = (code: string): string => hashOf(code.replaceAll('-', ''))

/**
 * A row with only a pending secret doesn't count, so an abandoned enrolment locks nobody out.
 */
export async function isProtected(db: Db, userId: string): Promise<boolean> {
  const [row] = await db
    .select({ userId: mfa.userId })
    .from(mfa)
    .where(and(eq(mfa.userId, userId), isNotNull(mfa.secret)))
  return row !== undefined
}

/** A token for the second step of a sign-in, when the account has one. */
export async function challenge(db: Db, userId: string, now: Date): Promise<string | undefined> {
  if (!(await isProtected(db, userId))) return undefined
  const token = newSecret()
  const expiresAt = new Date(now.getTime() + validMinutes * minute)
  await db.insert(mfaChallenges).values({ tokenHash: hashOf(token), userId, expiresAt })
  return token
}

/** Whose second step it is. Run it in a transaction of its own: a try counts although its code is wrong. */
export async function tryChallenge(db: Db, token: string, now: Date): Promise<string> {
  // Check and increment are one statement, so parallel guesses can't share a try. The fifth try
  // still finds 4 in the column and passes; the sixth finds 5 and gets no row, just like an
  // unknown or expired token.
  const [row] = await db
    .update(mfaChallenges)
    .set({ tries: sql`${mfaChallenges.tries} + 1` })
    .where(
      and(
        eq(mfaChallenges.tokenHash, hashOf(token)),
        gt(mfaChallenges.expiresAt, now),
        lt(mfaChallenges.tries, triesAtMost),
      ),
    )
    .returning()
  if (!row) throw challengeOver()
  return row.userId
}

/** Fails when a new password has ended the sign-in meanwhile. */
export async function closeChallenge(db: Db, token: string): Promise<void> {
  const closed = await db.delete(mfaChallenges).where(eq(mfaChallenges.tokenHash, hashOf(token)))
  if (closed.rowCount !== 1) throw challengeOver()
}

/** Spends the code, so that it never works twice. A recovery code is replaced by the one that comes back. */
export async function spendSecondFactor(
  db: Db,
  userId: string,
  code: string,
  now: Date,
): Promise<{ isRight: boolean; replacement?: string }> {
  if (!isRecoveryCode(code)) return { isRight: await spendAppCode(db, userId, code.replaceAll('-', ''), now) }
  // The delete is itself the check: of two requests with the same code, only one removes the row.
  const spent = await db
    .delete(mfaBackupCodes)
    .where(and(eq(mfaBackupCodes.userId, userId), eq(mfaBackupCodes.codeHash, backupHash(code))))
  if (spent.rowCount !== 1) return { isRight: false }
  const replacement = newBackupCode()
  await db.insert(mfaBackupCodes).values({ userId, codeHash: backupHash(replacement) })
  return { isRight: true, replacement }
}

async function spendAppCode(db: Db, userId: string, code: string, now: Date): Promise<boolean> {
  const [own] = await db.select().from(mfa).where(eq(mfa.userId, userId))
  const step = own?.secret ? stepOf(own.secret, code, now, own.lastStep) : undefined
  if (step === undefined) return false
  // Two parallel requests may both get past stepOf with one code, so the condition is repeated
  // here. The first raises lastStep to the step, and the second then matches no row.
  const spent = await db
    .update(mfa)
    .set({ lastStep: step })
    .where(and(eq(mfa.userId, userId), lt(mfa.lastStep, step)))
  return spent.rowCount === 1
}

/** The new secret waits until a first code proves that the app has taken it over. */
export async function beginEnrolment(
  db: Db,
  userId: string,
  email: string,
): Promise<{ otpauth_url: string; secret: string }> {
  if (await isProtected(db, userId)) throw refuse(409, 'MFA_ENABLED', '两步验证已启用，请先关闭后再重新绑定')
  const secret = new Secret({ size: 20 }).base32
  // Starting again overwrites the pending secret, so only the latest one can be confirmed.
  await db
    .insert(mfa)
    .values({ userId, pendingSecret: secret })
    .onConflictDoUpdate({ target: mfa.userId, set: { pendingSecret: secret } })
  return { otpauth_url: totp(secret, email).toString(), secret }
}

/** Answers the recovery codes, which are shown this once. */
export async function finishEnrolment(db: Db, userId: string, code: string, now: Date): Promise<string[]> {
  // The lock makes a second confirmation wait and then find the secret set, so no second batch of
  // codes is stored. It holds only within a transaction.
  const [own] = await db.select().from(mfa).where(eq(mfa.userId, userId)).for('update')
  if (own?.secret) throw refuse(409, 'MFA_ENABLED', '两步验证已启用，请先关闭后再重新绑定')
  if (!own?.pendingSecret) throw refuse(409, 'MFA_NOT_STARTED', '绑定已失效，请关闭窗口后重新开始')
  const lastStep = stepOf(own.pendingSecret, code, now, 0)
  if (lastStep === undefined) throw wrongCode()
  // Writing lastStep along with the secret keeps the confirming code from also serving for a
  // sign-in.
  await db.update(mfa).set({ secret: own.pendingSecret, pendingSecret: null, lastStep }).where(eq(mfa.userId, userId))
  const codes = Array.from({ length: backupCodes }, newBackupCode)
  await db.insert(mfaBackupCodes).values(codes.map((fresh) => ({ userId, codeHash: backupHash(fresh) })))
  return codes
}

/** Whether there was any. */
export async function endProtection(db: Db, userId: string): Promise<boolean> {
  // This must be read before the rows go. The deletes also drop an enrolment that is still
  // pending.
  const wasProtected = await isProtected(db, userId)
  await db.delete(mfaBackupCodes).where(eq(mfaBackupCodes.userId, userId))
  await db.delete(mfa).where(eq(mfa.userId, userId))
  return wasProtected
}

export async function backupCodesLeft(db: Db, userId: string): Promise<number> {
  const [row] = await db.select({ left: count() }).from(mfaBackupCodes).where(eq(mfaBackupCodes.userId, userId))
  return row?.left ?? 0
}
