import { sql } from 'drizzle-orm'
import { date, index, jsonb, numeric, pgTable, primaryKey, text, unique, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { EvidenceType, PartyPlace, TransactionDirection } from '#domain/tax/related-parties/labels.ts'
import { cents, createdAt, instant, person, reference, workspaceId } from '../../core/tables.ts'

export const relatedParties = pgTable(
  'related_parties',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    legalName: text().notNull(),
    registrationIdentifier: text(),
    jurisdictionCode: text().$type<PartyPlace>().notNull(),
    relationshipType: text().notNull(),
    /** In percent. */
    ownershipPercentage: numeric({ precision: 7, scale: 4 }),
    effectiveFrom: date(),
    status: text().$type<'active' | 'retired'>().notNull().default('active'),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.id] })],
)

export const controlledTransactions = pgTable(
  'controlled_transactions',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    partyId: uuid().notNull(),
    transactionCategory: text().notNull(),
    direction: text().$type<TransactionDirection>().notNull(),
    accountingPeriod: date().notNull(),
    currency: text().notNull(),
    amount: cents().notNull(),
    pricingMethod: text(),
    pricingBasis: jsonb().$type<{ professional_review_note: string }>().notNull(),
    reviewStatus: text().notNull().default('draft'),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('controlled_transactions_newest').on(table.workspaceId, table.accountingPeriod, table.id),
    reference('controlled_transactions_party', [table.workspaceId, table.partyId], relatedParties),
  ],
)

export const transactionEvidence = pgTable(
  'transaction_evidence',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    transactionId: uuid().notNull(),
    sourceType: text().$type<EvidenceType>().notNull(),
    sourceId: uuid().notNull(),
    retentionUntil: date().notNull(),
    contentSha256: text().notNull(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    unique('transaction_evidence_source').on(table.workspaceId, table.transactionId, table.sourceType, table.sourceId),
    reference('transaction_evidence_transaction', [table.workspaceId, table.transactionId], controlledTransactions),
  ],
)

/**
 * Two companies of this product that know each other as related parties. Each has a row of its own with the same id,
 * since no row may belong to both.
 */
export const partyLinks = pgTable(
  'party_links',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** Who the other company is here; whoever accepts an invitation says so then, or by the first statement of balances. */
    partyId: uuid(),
    /** Null while the invitation waits. No reference, since the other company may go at any time. */
    counterpartId: uuid(),
    linkedAt: instant(),
    /** Only where the invitation came from. */
    tokenHash: text().unique('party_links_token'),
    expiresAt: instant(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('party_links_invitation').on(table.workspaceId, table.partyId).where(sql`counterpart_id is null`),
    reference('party_links_party', [table.workspaceId, table.partyId], relatedParties),
  ],
)

/** What this company says it owes the other one, or the other one it. */
export const balanceStatements = pgTable(
  'balance_statements',
  {
    workspaceId: workspaceId(),
    linkId: uuid().notNull(),
    statementPeriod: date().notNull(),
    currency: text().notNull(),
    closingAmount: cents().notNull(),
    fingerprint: text().notNull(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({
      name: 'balance_statements_of_a_day',
      columns: [table.workspaceId, table.linkId, table.statementPeriod, table.currency],
    }),
    reference('balance_statements_link', [table.workspaceId, table.linkId], partyLinks),
  ],
)
