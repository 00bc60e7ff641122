import { doublePrecision, index, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core'
import { createdAt, users, workspaceId } from '../core/tables.ts'

/** Not `workspace_id`: operators count over all companies, and old rows of all go at once. */
export const analyticsEvents = pgTable(
  'analytics_events',
  {
    id: uuid().primaryKey(),
    companyId: workspaceId(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    name: text().notNull(),
    metadata: jsonb().$type<Record<string, string | number | boolean>>().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    index('analytics_events_created').on(table.createdAt),
    index('analytics_events_company').on(table.companyId),
    index('analytics_events_user').on(table.userId),
  ],
)

export const webVitals = pgTable(
  'web_vitals',
  {
    id: uuid().primaryKey(),
    name: text().notNull(),
    value: doublePrecision().notNull(),
    delta: doublePrecision().notNull(),
    rating: text().notNull(),
    /** The same for all reports of one measure in one page load. */
    measureId: text().notNull(),
    navigationType: text().notNull(),
    url: text().notNull(),
    referrer: text(),
    createdAt: createdAt(),
  },
  (table) => [index('web_vitals_created').on(table.createdAt)],
)
