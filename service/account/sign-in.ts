import { eq, type SQL } from 'drizzle-orm'
import type { Context } from 'hono'
import type { SecondFactorWanted, SignedInAnswer } from '#domain/account/api.ts'
import { networkOf } from '../core/access/attempts.ts'
import { endSessions, openSession } from '../core/access/sessions.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import type { Origin, Service } from '../core/service.ts'
import { users } from '../core/tables.ts'
import { rememberBrowser } from './known-browser.ts'
import { recordOwnAct } from './own-act.ts'
import { challenge } from './second-factor.ts'
import { keepSessionCookie } from './session-cookie.ts'
import { mfaChallenges, oauthCodes, passwordResets, qrLogins } from './tables.ts'

type User = typeof users.$inferSelect

/** What wrong passwords are counted under. A new password has new tries, whoever has set it. */
export const signInAttempts = (email: string, passwordHash: string | null | undefined, address: string) => ({
  visitor: `login:${email} ${passwordHash} ${networkOf(address)}`,
  account: `login:${email} ${passwordHash}`,
})

interface Entrance {
  http: Context
  origin: Origin
  service: Service
  now: Date
}

/**
 * Read under a lock: a ban or a new password at the same moment either comes first, or finds and ends the session that
 * is about to be opened.
 */
export async function lockUser(db: Db, id: string): Promise<User | undefined> {
  const [user] = await db.select().from(users).where(eq(users.id, id)).for('share')
  return user
}

/**
 * Ends a person's sessions, all or some of them. What a stolen password or device has begun must not become a session
 * after the owner has thrown the thief out, so it goes first: whatever gets through before that is a session by then.
 */
export async function signOut(db: Db, userId: string, now: Date, which?: SQL): Promise<void> {
  for (const table of [mfaChallenges, qrLogins, oauthCodes]) await db.delete(table).where(eq(table.userId, userId))
  await endSessions(db, userId, now, which)
}

/** What the old password has opened ends with it, and so do the links for another one. */
export async function setPassword(
  db: Db,
  userId: string,
  passwordHash: string,
  now: Date,
  { isPasswordTyped = false } = {},
): Promise<void> {
  await db.delete(passwordResets).where(eq(passwordResets.userId, userId))
  await db.update(users).set({ passwordHash, isPasswordTyped }).where(eq(users.id, userId))
  await signOut(db, userId, now)
}

export function refuseBanned({ bannedAt }: User): void {
  if (bannedAt) throw refuse(403, 'ACCOUNT_BANNED', '该账户已被停用，请联系客服')
}

export async function enter(db: Db, user: User, { http, origin, service, now }: Entrance): Promise<SignedInAnswer> {
  refuseBanned(user)
  const opened = await openSession(db, user.id, origin, service.settings, now)
  await recordOwnAct(db, user.id, 'login', origin, now)
  keepSessionCookie(http, service.settings, opened)
  rememberBrowser(http, service.settings, user.email)
  const { accessToken, refreshToken } = opened
  return { accessToken, refreshToken, termsAcceptedVersion: user.termsVersion }
}

/** Whoever has proved who they are comes in, unless the account asks for a second proof. */
export async function enterOrChallenge(
  db: Db,
  user: User,
  entrance: Entrance,
): Promise<SignedInAnswer | SecondFactorWanted> {
  refuseBanned(user)
  const token = await challenge(db, user.id, entrance.now)
  return token ? { mfa_required: true, mfa_token: token } : enter(db, user, entrance)
}
