import { date, index, jsonb, pgTable, primaryKey, text, unique, uuid } from 'drizzle-orm/pg-core'
import type { WorkpaperKind } from '#domain/tax/workpapers/kinds.ts'
import { createdAt, person, reference, workspaceId } from '../../core/tables.ts'

/** Figures that a year's tax is reviewed by. Once their review has begun, a correction is another workpaper. */
export const taxWorkpapers = pgTable(
  'tax_workpapers',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    kind: text().$type<WorkpaperKind>().notNull(),
    /** As the place names it: "2025-26" in Hong Kong, "2025" in Macau. */
    year: text().notNull(),
    accountsPeriodEnd: date().notNull(),
    figures: jsonb().$type<object>().notNull(),
    ruleVersion: text().notNull(),
    status: text().notNull().default('draft'),
    createdBy: person(),
    changedBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('tax_workpapers_newest').on(table.workspaceId, table.accountsPeriodEnd, table.id),
  ],
)

/** Documents that lie elsewhere, known here by their hash alone. */
export const taxWorkpaperEvidence = pgTable(
  'tax_workpaper_evidence',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    workpaperId: uuid().notNull(),
    role: text().notNull(),
    sourceType: text().$type<'manual_reference'>().notNull(),
    sourceReference: text().notNull(),
    contentSha256: text().notNull(),
    retentionUntil: date().notNull(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    unique('tax_workpaper_evidence_once').on(table.workspaceId, table.workpaperId, table.role, table.contentSha256),
    reference('tax_workpaper_evidence_workpaper', [table.workspaceId, table.workpaperId], taxWorkpapers).onDelete(
      'cascade',
    ),
  ],
)
