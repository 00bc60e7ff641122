import { sql } from 'drizzle-orm'
import { index, integer, jsonb, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { NotificationMetadata, NotificationType } from '#domain/notifications/notification.ts'
import { sessions } from '../access/tables.ts'
import { createdAt, instant, users, workspaces } from '../tables.ts'
import type { MailSubject } from './mail.ts'

export const outbox = pgTable(
  'outbox',
  {
    id: uuid().primaryKey(),
    recipient: text().notNull(),
    subject: text().$type<MailSubject>().notNull(),
    text: text().notNull(),
    createdAt: createdAt(),
    sentAt: instant(),
    tries: integer().notNull().default(0),
    /** Null once it has been sent or given up. */
    dueAt: instant().defaultNow(),
  },
  (table) => [
    index('outbox_created').on(table.createdAt),
    index('outbox_due').on(table.dueAt).where(sql`due_at is not null`),
  ],
)

/** News that waits to be mailed together with other news of the hour, day or week. */
export const mailDigests = pgTable(
  'mail_digests',
  {
    id: uuid().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    subject: text().notNull(),
    text: text().notNull(),
    dueAt: instant().notNull(),
    createdAt: createdAt(),
  },
  (table) => [index('mail_digests_due').on(table.dueAt), index('mail_digests_user').on(table.userId)],
)

/** News for one person. Not `workspace_id`: people read it wherever they are, and some of it is of no company. */
export const notifications = pgTable(
  'notifications',
  {
    id: uuid().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    companyId: uuid().references(() => workspaces.id, { onDelete: 'cascade' }),
    type: text().$type<NotificationType>().notNull(),
    title: text().notNull(),
    content: text(),
    metadata: jsonb().$type<NotificationMetadata>(),
    /** Whatever has the same key is the same news, and told once. */
    dedupeKey: text(),
    createdAt: createdAt(),
    readAt: instant(),
    /** Taken back before it was read; shown again, it counts as told. */
    withdrawnAt: instant(),
  },
  (table) => [
    uniqueIndex('notifications_once').on(table.userId, table.dedupeKey),
    index('notifications_newest').on(table.userId, table.createdAt),
    index('notifications_unread').on(table.userId).where(sql`read_at is null`),
    index('notifications_company').on(table.companyId),
  ],
)

export const pushTokens = pgTable(
  'push_tokens',
  {
    token: text().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    /** Nothing is pushed to a phone whose session has ended. */
    sessionId: uuid()
      .notNull()
      .references(() => sessions.id, { onDelete: 'cascade' }),
    platform: text().$type<'ios' | 'android'>().notNull(),
    deviceInfo: jsonb().$type<Record<string, string>>(),
    seenAt: createdAt(),
  },
  (table) => [index('push_tokens_user').on(table.userId), index('push_tokens_session').on(table.sessionId)],
)

/** What operators haven't been mailed of yet. */
export const operatorArrivals = pgTable('operator_arrivals', {
  id: uuid().primaryKey(),
  type: text().$type<NotificationType>().notNull(),
})

/** Of what each operator has been reminded by mail, so that nobody hears it twice. */
export const operatorReminders = pgTable(
  'operator_reminders',
  {
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    about: text().notNull(),
    createdAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.userId, table.about] })],
)
