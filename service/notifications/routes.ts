/*
 * Answers the requests about a person's notifications and the phones they are pushed to. Listing,
 * counting and marking all as read look through the same reader, made from the session and a
 * header, so they agree on what is visible. Every way of marking ends in one update that tells the
 * person's open pages.
 */
import { and, count, eq, inArray, isNull, type SQL } from 'drizzle-orm'
import { notificationsApi, pushTokensApi } from '#domain/notifications/api.ts'
import type { SignedIn } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { signal } from '../core/database/signals.ts'
import { serve } from '../core/http/serve.ts'
import { isId } from '../core/ids.ts'
import { newsFor } from '../core/news/notify.ts'
import { notifications, pushTokens } from '../core/news/tables.ts'
import { listGroups, listNotifications, type Reader, visibleTo } from './list.ts'

interface Call {
  user: SignedIn
  http: { req: { header: (name: string) => string | undefined } }
}

/**
 * A header that is missing or isn't an id means no open company. It is only a wish: membership is
 * checked in the query.
 */
const readerOf = ({ user, http }: Call): Reader => {
  const named = http.req.header('x-workspace-id') ?? ''
  return { userId: user.id, companyId: isId(named) ? named : undefined }
}

/** The person's other open pages hear of it too. */
export async function markRead(db: Db, userId: string, which: SQL | undefined, now: Date): Promise<{ success: true }> {
  // The user's id is always part of the condition, so foreign ids match nothing. What was read
  // before keeps its first time, and repeating the call sends no signal.
  const marked = await db
    .update(notifications)
    .set({ readAt: now })
    .where(and(eq(notifications.userId, userId), isNull(notifications.readAt), which))
  if (marked.rowCount) await signal(db, newsFor(userId))
  return { success: true }
}

export const notificationRoutes = serve(notificationsApi, {
  list: async (call) => {
    const { db, query } = call
    const read = query.grouped ? listGroups : listNotifications
    return { notifications: await read(db, readerOf(call), query) }
  },
  unreadCount: async (call) => {
    const unread = and(visibleTo(readerOf(call)), isNull(notifications.readAt))
    const [row] = await call.db.select({ count: count() }).from(notifications).where(unread)
    return { count: row?.count ?? 0 }
  },
  // A malformed id is filtered out, and the empty list then matches no row.
  markRead: ({ db, user, params, now }) =>
    markRead(db, user.id, inArray(notifications.id, [params.id].filter(isId)), now),
  markBatchRead: ({ db, user, body, now }) =>
    markRead(db, user.id, inArray(notifications.id, body.ids.filter(isId)), now),
  // Leaves unread what waits in the person's other companies.
  markAllRead: (call) => markRead(call.db, call.user.id, visibleTo(readerOf(call)), call.now),
})

export const pushTokenRoutes = serve(pushTokensApi, {
  register: async ({ db, user, body, now }) => {
    const { token, platform, device_info: deviceInfo } = body
    const owned = { userId: user.id, sessionId: user.sessionId, platform, deviceInfo, seenAt: now }
    // There is one row for a token: whoever registers it last takes it over, along with their
    // session.
    await db
      .insert(pushTokens)
      .values({ token, ...owned })
      .onConflictDoUpdate({ target: pushTokens.token, set: owned })
    return { success: true }
  },
  remove: async ({ db, user, body }) => {
    await db.delete(pushTokens).where(and(eq(pushTokens.token, body.token), eq(pushTokens.userId, user.id)))
    return { success: true }
  },
})
