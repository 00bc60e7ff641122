/*
 * Shows people where they are signed in and lets them end those sessions. Listing loads the living
 * sessions of the person, orders them by last use, groups them by device label and address, and
 * only then cuts out the page. The three endings differ just in the condition they hand to
 * `signOut`, always together with the person's own id, and each records the same act.
 */
import { and, desc, eq, inArray, isNull, ne, or } from 'drizzle-orm'
import { type DeviceSessionGroup, devicesApi } from '#domain/account/api.ts'
import { isAlive } from '../core/access/sessions.ts'
import { sessions } from '../core/access/tables.ts'
import type { Act } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { serve } from '../core/http/serve.ts'
import { isId } from '../core/ids.ts'
import { hashOf } from '../core/secrets.ts'
import { deviceLabel } from './device-label.ts'
import { signOut } from './sign-in.ts'

type Session = typeof sessions.$inferSelect

/**
 * Two times are kept for a session, and the later one counts.
 */
const lastUse = ({ activeAt, usedAt }: Session): Date => (activeAt > usedAt ? activeAt : usedAt)

const toSession = (session: Session, present: string) => ({
  id: session.id,
  user_agent: session.device || null,
  last_used_at: lastUse(session).toISOString(),
  created_at: session.createdAt.toISOString(),
  is_current: session.id === present,
})

/** Newest first, as the sessions come. */
function groupByDevice(rows: Session[], present: string): DeviceSessionGroup[] {
  // A Map keeps the order of insertion, so groups stand in the order of their most recently used
  // session.
  const groups = new Map<string, Session[]>()
  for (const row of rows) {
    const key = `${deviceLabel(row)}\n${row.address}`
    groups.set(key, [...(groups.get(key) ?? []), row])
  }
  return [...groups.values()].flatMap((members) => {
    // Rows come sorted, so the first member is the newest and speaks for the group.
    const [newest] = members
    if (!newest) return []
    return {
      device_label: deviceLabel(newest),
      ip_address: newest.address || null,
      session_count: members.length,
      last_used_at: lastUse(newest).toISOString(),
      session_ids: members.map(({ id }) => id),
      sessions: members.map((session) => toSession(session, present)),
    }
  })
}

export const deviceRoutes = serve(devicesApi, {
  list: async ({ db, user, query, now }) => {
    const own = and(eq(sessions.userId, user.id), isAlive(now))
    // Sorting by last use below is stable, so sessions with equal times keep this order and pages
    // don't shuffle between requests.
    const rows = await db.select().from(sessions).where(own).orderBy(desc(sessions.createdAt), desc(sessions.id))
    const groups = groupByDevice(
      rows.sort((one, other) => lastUse(other).getTime() - lastUse(one).getTime()),
      user.sessionId,
    )
    const { page, limit } = query
    const total = groups.length
    // Pages count groups, not sessions: page 2 with limit 1 is slice(1, 2). An empty list still
    // has one page.
    return {
      groups: groups.slice((page - 1) * limit, page * limit),
      pagination: { page, limit, total, total_pages: Math.max(1, Math.ceil(total / limit)) },
    }
  },

  endOthers: async ({ db, user, body, now, record }) => {
    // A token that fits no open session of this person leaves `kept` undefined, and the asking
    // session stays instead.
    const kept = await sessionBy(db, user.id, body?.refresh_token ?? '')
    await signOut(db, user.id, now, ne(sessions.id, kept ?? user.sessionId))
    record(endingOf(user))
    return { success: true }
  },

  endSeveral: async ({ db, user, body, now, record }) => {
    await signOut(db, user.id, now, inArray(sessions.id, body.ids))
    record(endingOf(user))
    return { success: true }
  },

  endOne: async ({ db, user, params, now, record }) => {
    // A parameter that isn't an id is dropped before it can reach the query.
    await signOut(db, user.id, now, inArray(sessions.id, [params.id].filter(isId)))
    record(endingOf(user))
    return { success: true }
  },
})

const endingOf = ({ id }: { id: string }): Act => ({ action: 'end_session', entityType: 'user', entityId: id })

async function sessionBy(db: Db, userId: string, refreshToken: string): Promise<string | undefined> {
  const hash = hashOf(refreshToken)
  // The previous hash counts too, so a page whose token has just been renewed elsewhere still
  // finds its session.
  const holds = or(eq(sessions.refreshHash, hash), eq(sessions.previousHash, hash))
  const [session] = await db
    .select({ id: sessions.id })
    .from(sessions)
    .where(and(eq(sessions.userId, userId), isNull(sessions.endedAt), holds))
  return session?.id
}
