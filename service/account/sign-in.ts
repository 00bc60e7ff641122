import { eq, type SQL } from 'drizzle-orm'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import type { SecondFactorWanted, SignedInAnswer } from '#domain/account/api.ts'
import { recordAct } from '../core/audit.ts'
import type { Db } from '../core/database.ts'
import { refuse } from '../core/refusal.ts'
import type { Origin, Service } from '../core/serve.ts'
import { cookieFor, endSessions, openSession } from '../core/sessions.ts'
import type { Settings } from '../core/settings.ts'
import { users } from '../core/tables.ts'
import { challenge } from './second-factor.ts'
import { mfaChallenges, oauthCodes, qrLogins } from './tables.ts'

type User = typeof users.$inferSelect
type Http = Parameters<typeof setCookie>[0]

const name = 'zelm_session'
const rulesFor = ({ COOKIE_DOMAIN }: Settings) =>
  ({ httpOnly: true, secure: true, sameSite: 'Lax', path: '/api/auth', domain: COOKIE_DOMAIN }) as const

export const sessionCookie = (http: Http): string | undefined => getCookie(http, name)
export const clearSessionCookie = (http: Http, settings: Settings) => deleteCookie(http, name, rulesFor(settings))
const keepSessionCookie = (
  http: Http,
  settings: Settings,
  { cookie, expiresAt }: { cookie: string; expiresAt: Date },
) => setCookie(http, name, cookie, { ...rulesFor(settings), expires: expiresAt })

export async function renewSessionCookie(db: Db, http: Http, settings: Settings, sessionId: string): Promise<void> {
  const renewed = await cookieFor(db, sessionId, sessionCookie(http))
  if (renewed) keepSessionCookie(http, settings, renewed)
}

/** What wrong passwords are counted under. */
export const signInAttempts = (email: string, address: string) => ({
  visitor: `login:${email} ${address}`,
  account: `login:${email}`,
})

interface Entrance {
  http: Http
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

function refuseBanned({ bannedAt }: User): void {
  if (bannedAt) throw refuse(403, 'ACCOUNT_BANNED', '该账户已被停用，请联系客服')
}

export async function enter(db: Db, user: User, { http, origin, service, now }: Entrance): Promise<SignedInAnswer> {
  refuseBanned(user)
  const opened = await openSession(db, user.id, origin, service.settings, now)
  const act = { action: 'login', entityType: 'user', entityId: user.id }
  await recordAct(db, { ...origin, userId: user.id, workspaceId: undefined }, act, now)
  keepSessionCookie(http, service.settings, opened)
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
