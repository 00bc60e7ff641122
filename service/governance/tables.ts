/*
 * Defines the table of appeals that members file and operators decide, keyed by company and id
 * together. A new appeal is pending, and the columns about its decision stay null until there is
 * one.
 */
import { index, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { AppealCategory, AppealPriority, AppealStatus } from '#domain/governance/appeals.ts'
import { createdAt, instant, person, workspaceId } from '../core/tables.ts'

/**
 * The types given to category, status and priority bind only the TypeScript code; to the database
 * these columns are plain text. The two related ids are not foreign keys, so they may point to
 * something that is gone.
 */
export const algorithmAppeals = pgTable(
  'algorithm_appeals',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** Who filed it. */
    userId: person(),
    appealType: text().$type<AppealCategory>().notNull(),
    subject: text().notNull(),
    description: text().notNull(),
    expectedResult: text(),
    actualResult: text(),
    /** These may be deleted while the appeal stays. */
    conversationId: uuid(),
    entryId: uuid(),
    status: text().$type<AppealStatus>().notNull().default('pending'),
    priority: text().$type<AppealPriority>().notNull(),
    resolution: text(),
    /** Never leaves the console. */
    adminNotes: text(),
    resolvedBy: person(),
    resolvedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('algorithm_appeals_queue').on(table.status, table.createdAt),
  ],
)
