import { createHmac } from 'node:crypto'
import { and, eq, gt, isNull, or } from 'drizzle-orm'
import type { SessionTokens } from '#domain/account/api.ts'
import { sessionEnded } from './access.ts'
import type { Db } from './database.ts'
import { newId } from './ids.ts'
import type { Origin } from './serve.ts'
import type { Settings } from './settings.ts'
import { sessions } from './tables.ts'
import { hashOf, newSecret, signAccessToken } from './tokens.ts'

const day = 86_400_000
const sessionDays = 30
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

export async function openSession(
  db: Db,
  userId: string,
  origin: Origin,
  settings: Settings,
  now: Date,
): Promise<OpenedSession> {
  const id = newId(now.getTime())
  const refreshToken = `${id}.${newSecret()}`
  const cookie = newSecret()
  const expiresAt = new Date(now.getTime() + sessionDays * day)
  await db.insert(sessions).values({
    id,
    userId,
    refreshHash: hashOf(refreshToken),
    cookieHash: hashOf(cookie),
    device: origin.device,
    address: origin.address,
    createdAt: now,
    usedAt: now,
    expiresAt,
  })
  const accessToken = await signAccessToken({ userId, sessionId: id }, settings.TOKEN_SECRET, now)
  return { accessToken, refreshToken, cookie, expiresAt }
}

const alive = (now: Date) => and(isNull(sessions.endedAt), gt(sessions.expiresAt, now))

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
    .where(and(eq(sessions.refreshHash, hash), alive(now)))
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
        alive(now),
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
        .where(and(eq(sessions.cookieHash, hashOf(cookie)), alive(now)))
    : []
  if (!session) throw sessionEnded()
  return signAccessToken({ userId: session.userId, sessionId: session.id }, settings.TOKEN_SECRET, now)
}

export async function endSession(db: Db, id: string, now: Date): Promise<void> {
  if (!/^[\da-f-]{36}$/.test(id)) return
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
