/*
 * Stores announcements with a type and a target; a new row is active and not pinned unless the
 * insert says otherwise, and an index on the creation time serves reading them by age.
 */
import { boolean, index, pgTable, text, uuid } from 'drizzle-orm/pg-core'
import type { AnnouncementTarget, AnnouncementType } from '#domain/notifications/api.ts'
import { createdAt } from '../core/tables.ts'

export const announcements = pgTable(
  'announcements',
  {
    id: uuid().primaryKey(),
    title: text().notNull(),
    content: text().notNull(),
    type: text().$type<AnnouncementType>().notNull(),
    target: text().$type<AnnouncementTarget>().notNull(),
    isActive: boolean().notNull().default(true),
    isPinned: boolean().notNull().default(false),
    createdAt: createdAt(),
  },
  (table) => [index('announcements_newest').on(table.createdAt)],
)
