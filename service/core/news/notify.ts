import { and, eq, inArray, isNull, sql } from 'drizzle-orm'
import type { NotificationMetadata, NotificationType } from '#domain/notifications/notification.ts'
import type { Db } from '../database/database.ts'
import { signal } from '../database/signals.ts'
import { newId } from '../ids.ts'
import { mailNews, type News } from './mail-wishes.ts'
import { pushLater } from './push.ts'
import { notifications } from './tables.ts'

export interface Notice {
  type: NotificationType
  /** Left out for what concerns the person in no company: an announcement, an invitation. */
  workspaceId?: string
  title: string
  content?: string
  metadata?: NotificationMetadata
  /** Of notices with the same key a person gets the first, however often a job repeats itself. */
  key?: string
}

/** What people hear of by mail too, if they wish. */
const mailedAs: Partial<Record<NotificationType, News['event']>> = {
  journal_entry_created: 'journal_entry_created',
  journal_entry_approved: 'journal_entry_approved',
  journal_entry_rejected: 'journal_entry_approved',
  period_closed: 'period_closed',
}

/** Heard by all windows in which somebody talks to the assistant. */
export const conversationsOf = (userId: string): string => `conversations ${userId}`

export const newsFor = (userId: string): string => `news ${userId}`

/**
 * Tells people something, on open pages within a second. Nothing leaves before the caller's transaction commits. Answers
 * whom it has told: not those who knew.
 */
export async function notify(db: Db, people: string[], notice: Notice, now: Date): Promise<string[]> {
  if (people.length === 0) return []
  const ids = people.map(() => newId(now.getTime()))
  const { type, workspaceId = null, title, content = null, metadata, key = null } = notice
  const { rows } = await db.execute<{ user_id: string }>(sql`
    insert into ${notifications} (id, user_id, company_id, type, title, content, metadata, dedupe_key, created_at)
    select id, user_id, ${workspaceId}, ${type}, ${title}, ${content}, ${metadata ? JSON.stringify(metadata) : null}::jsonb, ${key}, ${now}
    from unnest(${sql.param(ids)}::uuid[], ${sql.param(people)}::uuid[]) as person (id, user_id)
    on conflict (user_id, dedupe_key) do nothing returning user_id`)
  const told = rows.map((row) => row.user_id)
  if (told.length === 0) return []
  const event = mailedAs[type]
  await Promise.all([
    signal(db, ...told.map(newsFor)),
    pushLater(db, told, notice, now),
    ...(event ? told.map((userId) => mailNews(db, { userId, event, title, text: content ?? '' }, now)) : []),
  ])
  return told
}

/** What has been done needs no reading any more, whoever of these people has done it. */
export async function settleNotice(db: Db, people: string[], key: string, now: Date): Promise<void> {
  const { userId, dedupeKey, readAt } = notifications
  const settled = await db
    .update(notifications)
    .set({ readAt: now })
    .where(and(inArray(userId, people), eq(dedupeKey, key), isNull(readAt)))
    .returning({ userId })
  if (settled.length > 0) await signal(db, ...settled.map((reader) => newsFor(reader.userId)))
}
