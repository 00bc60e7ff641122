import { index, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { DataTransferStatus } from '#domain/tax/data-transfers/api.ts'
import type { PartyPlace } from '#domain/tax/related-parties/labels.ts'
import { createdAt, instant, person, workspaceId } from '../../core/tables.ts'

/** Data that leaves the company's jurisdiction, from its draft to the approval by somebody else. */
export const dataTransfers = pgTable(
  'data_transfers',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    originJurisdiction: text().$type<PartyPlace>().notNull(),
    destinationJurisdiction: text().$type<PartyPlace>().notNull(),
    recipientName: text().notNull(),
    purpose: text().notNull(),
    dataCategories: text().array().notNull(),
    legalBasisReference: text().notNull(),
    minimizationNote: text().notNull(),
    status: text().$type<DataTransferStatus>().notNull().default('draft'),
    createdBy: person(),
    createdAt: createdAt(),
    reviewedBy: person(),
    reviewedAt: instant(),
    approvedBy: person(),
    approvedAt: instant(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('data_transfers_newest').on(table.workspaceId, table.createdAt, table.id),
  ],
)
