import { sql } from 'drizzle-orm'
import { boolean, index, integer, jsonb, pgTable, primaryKey, real, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { ReviewClauseType, ReviewContractType, ReviewPerspective } from '#domain/legal/review/catalogues.ts'
import type {
  MissingClause,
  ReviewStatus,
  ReviewSuggestion,
  ReviewTurn,
  RiskItem,
} from '#domain/legal/review/records.ts'
import { createdAt, instant, person, reference, workspaceId } from '../../core/tables.ts'
import { contracts } from '../contracts/tables.ts'

export const contractReviews = pgTable(
  'contract_reviews',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** Whose original was read by itself; what people hand in for a review belongs to no contract. */
    contractId: uuid(),
    fileUrl: text().notNull(),
    fileName: text().notNull(),
    /** By which the clauses of the file are found. */
    digest: text().notNull(),
    perspective: text().$type<ReviewPerspective>().notNull(),
    focus: text(),
    playbookId: text(),
    status: text().$type<ReviewStatus>().notNull().default('pending'),
    contractType: text().$type<ReviewContractType>(),
    /** Until it is known to be no labour contract, only its reader and those who may see wages get to see it. */
    mayHoldWages: boolean().notNull().default(true),
    summary: text(),
    riskItems: jsonb().$type<RiskItem[]>().notNull().default([]),
    missingClauses: jsonb().$type<MissingClause[]>().notNull().default([]),
    suggestions: jsonb().$type<ReviewSuggestion[]>().notNull().default([]),
    riskCount: integer(),
    aiConfidence: real(),
    provider: text(),
    errorMsg: text(),
    conversation: jsonb().$type<ReviewTurn[]>().notNull().default([]),
    confirmedAt: instant(),
    confirmedBy: person(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('contract_reviews_newest').on(table.workspaceId, table.createdAt, table.id).where(sql`contract_id is null`),
    index('contract_reviews_digest').on(table.workspaceId, table.digest),
    uniqueIndex('contract_reviews_contract').on(table.workspaceId, table.contractId),
    reference('contract_reviews_contract', [table.workspaceId, table.contractId], contracts).onDelete('cascade'),
  ],
)

/** What a file agrees on, whoever had it read, and for what. */
export const contractClauses = pgTable(
  'contract_clauses',
  {
    workspaceId: workspaceId(),
    digest: text().notNull(),
    position: integer().notNull(),
    place: text(),
    clauseType: text().$type<ReviewClauseType>().notNull(),
    content: text().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.digest, table.position] })],
)
