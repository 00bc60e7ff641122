import { type AnyPgColumn, boolean, index, integer, pgTable, text, unique, uuid } from 'drizzle-orm/pg-core'
import type { ChangeStatus } from '#domain/legal/regulations/changes.ts'
import type { DiscoveryMode } from '#domain/legal/regulations/sources.ts'
import { createdAt, instant, person } from '../../core/tables.ts'
import { taxRuleVersions } from '../../tax/tables.ts'
import { knowledgeItems } from '../questions/tables.ts'

/* These belong to the platform, not to a company. */

/** Pages of authorities from which changes of law are learnt. */
export const regulationSources = pgTable('regulation_sources', {
  id: uuid().primaryKey(),
  name: text().notNull(),
  sourceOwner: text().notNull(),
  jurisdiction: text().notNull(),
  coverageCategories: text().array().notNull().default([]),
  sourceUrl: text().notNull(),
  /** The address as it is compared. */
  plainUrl: text().notNull().unique('regulation_sources_address'),
  discoveryMode: text().$type<DiscoveryMode>().notNull(),
  isEnabled: boolean().notNull().default(true),
  hoursBetween: integer().notNull().default(24),
  dueAt: instant().notNull(),
  /** Until then one check is under way; a crash frees the source by itself. */
  leasedUntil: instant(),
  lastCheckedAt: instant(),
  lastArticleSuccessAt: instant(),
  lastDiscovered: integer().notNull().default(0),
  lastAccepted: integer().notNull().default(0),
  consecutiveFailures: integer().notNull().default(0),
  /** What went wrong last: nothing came, or nothing in it was a text. */
  lastFailure: text().$type<'fetching' | 'parsing'>(),
  createdAt: createdAt(),
})

/** Texts as they stood on official pages. They are never changed. */
export const regulationSnapshots = pgTable(
  'regulation_snapshots',
  {
    id: uuid().primaryKey(),
    sourceId: uuid()
      .notNull()
      .references(() => regulationSources.id, { onDelete: 'cascade' }),
    url: text().notNull(),
    title: text().notNull(),
    body: text().notNull(),
    hash: text().notNull(),
    statusCode: integer().notNull(),
    /** Some numbers out of the text by which like texts are found. */
    sketch: integer().array().notNull(),
    capturedAt: instant().notNull(),
    /** A page may go back to an earlier text. */
    lastSeenAt: instant().notNull(),
  },
  (table) => [
    unique('regulation_snapshots_text').on(table.sourceId, table.url, table.hash),
    index('regulation_snapshots_sketch').using('gin', table.sketch),
  ],
)

/** A new text, and what was made of it. */
export const regulationChanges = pgTable(
  'regulation_changes',
  {
    id: uuid().primaryKey(),
    snapshotId: uuid()
      .notNull()
      .unique('regulation_changes_snapshot')
      .references((): AnyPgColumn => regulationSnapshots.id, { onDelete: 'cascade' }),
    status: text().$type<ChangeStatus>().notNull().default('pending_review'),
    bodyPreview: text().notNull(),
    previousBodyPreview: text(),
    addedLines: integer().notNull(),
    removedLines: integer().notNull(),
    suggestedQuestion: text().notNull(),
    suggestedAnswer: text().notNull(),
    knowledgeItemId: uuid().references(() => knowledgeItems.id, { onDelete: 'set null' }),
    convertedAt: instant(),
    ruleVersionId: uuid().references(() => taxRuleVersions.id),
    ruleConvertedAt: instant(),
    decidedBy: person(),
    createdAt: createdAt(),
  },
  (table) => [index('regulation_changes_listed').on(table.status, table.createdAt, table.id)],
)
