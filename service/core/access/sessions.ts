import { createHmac } from 'node:crypto'
import { and, eq, gt, inArray, isNull, lt, ne, or, type SQL, sql } from 'drizzle-orm'
import type { SessionTokens, TokenLifetime } from '#domain/account/api.ts'
import { DEFAULT_TOKEN_LIFETIME, TOKEN_LIFETIME_RANGE } from '#domain/account/sign-in-lifetime.ts'
import { type Db, within } from '../database/database.ts'
import { isId, newId } from '../ids.ts'
import { hashOf, newSecret } from '../secrets.ts'
import type { Origin } from '../service.ts'
import type { Settings } from '../settings.ts'
import { noWorkspace, users, workspaces } from '../tables.ts'
import { type SignedIn, sessionEnded } from './access.ts'
import { readSystemSettings } from './system-settings.ts'
import { sessions, workspaceMembers } from './tables.ts'
import { signAccessToken } from './tokens.ts'

const day = 86_400_000
/** How long the token just replaced still leads to its successor: for a lost answer, and for two tabs at once. */
const overlap = 60_000

export interface OpenedSession extends SessionTokens {
  cookie: string
  expiresAt: Date
}

/** A refresh token names its session, so that an old one betrays itself. */
const successorOf = (token: string, settings: Settings): string => {
  const [sessionId] = token.split('.')
  return `${sessionId}.${createHmac('sha256', settings.TOKEN_SECRET).update(`refresh ${token}`).digest('base64url')}`
}

/** Their own value, else the platform's, else thirty days. */
export async function signInLifetime(db: Db, userId: string): Promise<TokenLifetime> {
  const [user] = await db.select({ days: users.signInDays }).from(users).where(eq(users.id, userId))
  const { token_expires_days: set } = await readSystemSettings(db, 'token_expires_days')
  const globalDefault = Number.isInteger(set) ? Number(set) : null
  const override = user?.days ?? null
  return {
    override,
    effective: override ?? globalDefault ?? DEFAULT_TOKEN_LIFETIME,
    globalDefault,
    range: TOKEN_LIFETIME_RANGE,
  }
}

/** What a local tool's session may reach. */
export interface ToolGrant {
  workspaceId: string
  scopes: string[]
}

export async function openSession(
  db: Db,
  userId: string,
  origin: Pick<Origin, 'address' | 'device'>,
  settings: Settings,
  now: Date,
  tool?: ToolGrant,
): Promise<OpenedSession> {
  const id = newId(now.getTime())
  const refreshToken = `${id}.${newSecret()}`
  const cookie = newSecret()
  const { effective } = await signInLifetime(db, userId)
  const expiresAt = new Date(now.getTime() + effective * day)
  await db.insert(sessions).values({
    id,
    userId,
    refreshHash: hashOf(refreshToken),
    cookieHash: hashOf(cookie),
    device: origin.device,
    address: origin.address,
    toolWorkspaceId: tool?.workspaceId,
    toolScopes: tool?.scopes,
    createdAt: now,
    usedAt: now,
    activeAt: now,
    expiresAt,
  })
  const accessToken = await signAccessToken({ userId, sessionId: id }, settings.TOKEN_SECRET, now)
  return { accessToken, refreshToken, cookie, expiresAt }
}

export const isAlive = (now: Date) => and(isNull(sessions.endedAt), gt(sessions.expiresAt, now))

/**
 * Trades a refresh token for the next pair. A token that was spent longer ago has been copied by somebody: the whole
 * session ends, for the thief and the owner alike.
 */
export async function renewSession(
  db: Db,
  token: string,
  settings: Settings,
  now: Date,
): Promise<SessionTokens | undefined> {
  const hash = hashOf(token)
  const next = successorOf(token, settings)
  const [rotated] = await db
    .update(sessions)
    .set({
      refreshHash: hashOf(next),
      previousHash: hash,
      previousUntil: new Date(now.getTime() + overlap),
      usedAt: now,
    })
    .where(and(eq(sessions.refreshHash, hash), isAlive(now)))
    .returning()
  const session = rotated ?? (await justReplaced(db, hash, hashOf(next), now))
  if (!session) {
    await endSession(db, token.split('.')[0] ?? '', now)
    return undefined
  }
  const claims = { userId: session.userId, sessionId: session.id }
  return { accessToken: await signAccessToken(claims, settings.TOKEN_SECRET, now), refreshToken: next }
}

async function justReplaced(db: Db, hash: string, nextHash: string, now: Date) {
  const [session] = await db
    .select()
    .from(sessions)
    .where(
      and(
        eq(sessions.previousHash, hash),
        eq(sessions.refreshHash, nextHash),
        gt(sessions.previousUntil, now),
        isAlive(now),
      ),
    )
  return session
}

/** The session that the browser's cookie stands for; it serves to renew and to sign out, nothing else. */
export async function accessByCookie(
  db: Db,
  cookie: string | undefined,
  settings: Settings,
  now: Date,
): Promise<string> {
  const [session] = cookie
    ? await db
        .select()
        .from(sessions)
        .where(and(eq(sessions.cookieHash, hashOf(cookie)), isAlive(now)))
    : []
  if (!session) throw sessionEnded()
  return signAccessToken({ userId: session.userId, sessionId: session.id }, settings.TOKEN_SECRET, now)
}

/**
 * Somebody else may have signed in here since the cookie was set; it must stand for the session that the page works
 * with. Gives a new cookie when it doesn't.
 */
export async function cookieFor(
  db: Db,
  sessionId: string,
  present: string | undefined,
): Promise<{ cookie: string; expiresAt: Date } | undefined> {
  const cookie = newSecret()
  const [session] = await db
    .update(sessions)
    .set({ cookieHash: hashOf(cookie) })
    .where(
      and(eq(sessions.id, sessionId), or(isNull(sessions.cookieHash), ne(sessions.cookieHash, hashOf(present ?? '')))),
    )
    .returning()
  return session && { cookie, expiresAt: session.expiresAt }
}

const minute = 60_000

/** Notes at most once a minute that somebody is at work, and waits for nobody who notes the same. */
export async function markActive(db: Db, { id: userId, sessionId, activeAt }: SignedIn, now: Date): Promise<void> {
  const aMinuteAgo = new Date(now.getTime() - minute)
  if (activeAt > aMinuteAgo) return
  const free = db
    .select({ id: sessions.id })
    .from(sessions)
    .where(and(eq(sessions.id, sessionId), lt(sessions.activeAt, aMinuteAgo)))
    .for('update', { skipLocked: true })
  const left = await companiesLeft(db, userId, (now.getTime() - activeAt.getTime()) / minute)
  const idleFor = left.length > 0 ? sql`${sessions.idleFor} || ${sql.param(left)}::uuid[]` : undefined
  await db.update(sessions).set({ activeAt: now, idleFor }).where(inArray(sessions.id, free))
}

/** Those of a person's companies whose sessions may not be idle for so many minutes. */
async function companiesLeft(db: Db, userId: string, minutes: number): Promise<string[]> {
  const isTooLong = sql`jsonb_path_exists(${workspaces.settings},
    '$.security.session_timeout_minutes ? (@ < $minutes)', ${JSON.stringify({ minutes })}::jsonb)`
  const found = await within(db, noWorkspace, () =>
    db
      .select({ id: workspaces.id })
      .from(workspaceMembers)
      .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
      .where(and(eq(workspaceMembers.userId, userId), isTooLong)),
  )
  return found.map(({ id }) => id)
}

/** Ends a person's sessions, all or some of them; each notices at its next request. */
export async function endSessions(db: Db, userId: string, now: Date, which?: SQL): Promise<void> {
  await db
    .update(sessions)
    .set({ endedAt: now })
    .where(and(eq(sessions.userId, userId), isNull(sessions.endedAt), which))
}

export async function endSession(db: Db, id: string, now: Date): Promise<void> {
  if (!isId(id)) return
  await db
    .update(sessions)
    .set({ endedAt: now })
    .where(and(eq(sessions.id, id), isNull(sessions.endedAt)))
}

export async function endSessionOf(db: Db, secrets: { token?: string; cookie?: string }, now: Date): Promise<void> {
  const { token = '', cookie = '' } = secrets
  const owns = or(
    eq(sessions.refreshHash, hashOf(token)),
    eq(sessions.previousHash, hashOf(token)),
    eq(sessions.cookieHash, hashOf(cookie)),
  )
  await db
    .update(sessions)
    .set({ endedAt: now })
    .where(and(owns, isNull(sessions.endedAt)))
}
