/*
 * Reads a person's notifications, either one by one or gathered into groups. The condition of what
 * a reader may see is kept in one place, which the routes also use for counting and for marking
 * all as read. Grouping works in memory on the flat list and relies on its order, newest first,
 * both to place a group and to pick the entry that speaks for it.
 */
import { and, desc, eq, getTableColumns, isNull, or, type SQL, sql } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import type { AppNotification } from '#domain/notifications/notification.ts'
import type { Db } from '../core/database/database.ts'
import { notifications } from '../core/news/tables.ts'
import { announcements } from './tables.ts'

export interface Reader {
  userId: string
  /** The company that the reader has open; what others have to tell waits there. */
  companyId: string | undefined
}

/**
 * Without an open company the second branch drops out, and only news of no company is left. With
 * one, the subquery gives null unless the reader is an active member, so a company id that
 * somebody merely names matches nothing.
 */
export const visibleTo = ({ userId, companyId }: Reader): SQL | undefined =>
  and(
    eq(notifications.userId, userId),
    isNull(notifications.withdrawnAt),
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
  // A left join, since most kinds of news have no announcement and a deleted one has no row; both
  // fall back to the text stored with the notification.
  const announced = sql`${announcements.id} = (${notifications.metadata} ->> 'announcement_id')::uuid`
  const rows = await db
    .select({ ...getTableColumns(notifications), wholeText: announcements.content })
    .from(notifications)
    .leftJoin(announcements, announced)
    .where(matching(reader, wanted))
    .orderBy(desc(notifications.createdAt), desc(notifications.id))
    .limit(wanted.limit)
  return rows.map(({ wholeText, ...row }) => toNotification({ ...row, content: wholeText ?? row.content }))
}

/** Groups are made of so many of the newest, however many a person has got over the years. */
const mostGrouped = 1000

/** What is of one kind, company and day stands together, at the place of its newest. Days begin at midnight on the mainland. */
export async function listGroups(db: Db, reader: Reader, wanted: Wanted): Promise<AppNotification[]> {
  const groups = new Map<string, AppNotification[]>()
  // The caller's limit counts groups, so it mustn't cut the entries here; the wish for unread ones
  // only is passed on.
  for (const entry of await listNotifications(db, reader, { ...wanted, limit: mostGrouped })) {
    const day = accountingDay(new Date(entry.created_at))
    const key = ['group', entry.type, day, entry.workspace_id].filter(Boolean).join(':')
    const group = groups.get(key)
    if (group) group.push(entry)
    else groups.set(key, [entry])
  }
  // A Map keeps the order of insertion, so each group stands where its newest entry came.
  return [...groups].slice(0, wanted.limit).flatMap(([key, entries]) => toGroup(key, entries))
}

function toGroup(key: string, details: AppNotification[]): AppNotification[] {
  const [newest] = details
  // A single entry goes out as it is, under its own id and without the group fields.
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
