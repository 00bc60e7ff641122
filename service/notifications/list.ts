import { and, desc, eq, gte, isNull, or, type SQL, sql } from 'drizzle-orm'
import type { AppNotification } from '#domain/notifications/notification.ts'
import type { Db } from '../core/database.ts'
import { notifications } from '../core/tables.ts'

export interface Reader {
  userId: string
  /** The company that the reader has open; what others have to tell waits there. */
  companyId: string | undefined
}

export const visibleTo = ({ userId, companyId }: Reader): SQL | undefined =>
  and(
    eq(notifications.userId, userId),
    or(
      isNull(notifications.companyId),
      companyId
        ? sql`${notifications.companyId} = (select workspace_id from workspace_members
            where workspace_id = ${companyId} and user_id = ${userId} and is_active)`
        : undefined,
    ),
  )

type Row = typeof notifications.$inferSelect

const toNotification = (row: Row): AppNotification => ({
  id: row.id,
  type: row.type,
  title: row.title,
  created_at: row.createdAt.toISOString(),
  is_read: row.readAt !== null,
  ...(row.content === null ? {} : { content: row.content }),
  ...(row.companyId === null ? {} : { workspace_id: row.companyId }),
  ...(row.metadata === null ? {} : { metadata: row.metadata }),
})

interface Wanted {
  limit: number
  unread?: boolean | undefined
}

const matching = (reader: Reader, { unread }: Wanted) =>
  and(visibleTo(reader), unread ? isNull(notifications.readAt) : undefined)

export async function listNotifications(db: Db, reader: Reader, wanted: Wanted): Promise<AppNotification[]> {
  const rows = await db
    .select()
    .from(notifications)
    .where(matching(reader, wanted))
    .orderBy(desc(notifications.createdAt), desc(notifications.id))
    .limit(wanted.limit)
  return rows.map(toNotification)
}

/** Days begin at midnight on the mainland. */
const day = sql<string>`((${notifications.createdAt} + interval '8 hours') at time zone 'UTC')::date::text`
const groupKey = sql<string>`concat_ws(':', 'group', ${notifications.type}, ${day}, ${notifications.companyId})`

/** What is of one kind, company and day stands together, at the place of its newest. */
export async function listGroups(db: Db, reader: Reader, wanted: Wanted): Promise<AppNotification[]> {
  const latest = await db
    .select({ key: groupKey, oldest: sql`min(${notifications.createdAt})`.mapWith(notifications.createdAt) })
    .from(notifications)
    .where(matching(reader, wanted))
    .groupBy(notifications.type, day, notifications.companyId)
    .orderBy(sql`max(${notifications.createdAt}) desc`, sql`max(${notifications.id}::text) desc`)
    .limit(wanted.limit)
  if (latest.length === 0) return []
  const groups = new Map<string, Row[]>(latest.map(({ key }) => [key, []]))
  const since = new Date(Math.min(...latest.map(({ oldest }) => oldest.getTime())))
  const members = await db
    .select({ key: groupKey, row: notifications })
    .from(notifications)
    .where(
      and(
        matching(reader, wanted),
        gte(notifications.createdAt, since),
        sql`${groupKey} = any(${sql.param([...groups.keys()])})`,
      ),
    )
    .orderBy(desc(notifications.createdAt), desc(notifications.id))
  for (const { key, row } of members) groups.get(key)?.push(row)
  return [...groups].flatMap(([key, rows]) => toGroup(key, rows.map(toNotification)))
}

function toGroup(key: string, details: AppNotification[]): AppNotification[] {
  const [newest] = details
  if (!newest || details.length === 1) return details
  const { type, title, created_at, workspace_id } = newest
  const unread = details.filter(({ is_read }) => !is_read).length
  return [
    {
      id: key,
      type,
      title,
      created_at,
      is_read: unread === 0,
      is_group: true,
      group_count: details.length,
      unread_count: unread,
      details,
      notification_ids: details.map(({ id }) => id),
      ...(workspace_id ? { workspace_id } : {}),
    },
  ]
}
