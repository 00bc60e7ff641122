import { sql } from 'drizzle-orm'
import {
  check,
  date,
  index,
  integer,
  numeric,
  pgTable,
  primaryKey,
  real,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { Day } from '#domain/dates.ts'
import type { EvidenceType, PaymentDirection } from '#domain/legal/contracts/obligations.ts'
import { cents, createdAt, instant, person, reference, workspaceId } from '../../core/tables.ts'
import { contracts } from '../contracts/tables.ts'

/** The payments that contracts agree on, in the contract's currency. How far each is proved follows from its links. */
export const contractObligations = pgTable(
  'contract_obligations',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    contractId: uuid().notNull(),
    sequenceNo: integer().notNull(),
    title: text().notNull(),
    direction: text().$type<PaymentDirection>().notNull(),
    plannedAmount: cents().notNull(),
    percentage: numeric({ precision: 7, scale: 4, mode: 'number' }),
    dueDate: date().$type<Day>().notNull(),
    terms: text(),
    /** What a person has decided, whatever is proved. */
    resolution: text().$type<'fulfilled' | 'waived'>(),
    resolutionReason: text(),
    resolvedBy: person(),
    resolvedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('contract_obligations_sequence').on(table.workspaceId, table.contractId, table.sequenceNo),
    index('contract_obligations_due').on(table.workspaceId, table.dueDate),
    reference('contract_obligations_contract', [table.workspaceId, table.contractId], contracts).onDelete('cascade'),
    check('contract_obligations_amount', sql`${table.plannedAmount} >= 0`),
  ],
)

/** Which documents prove a duty, and with how much of their amount. Revoked ones stay as its history. */
export const contractEvidenceLinks = pgTable(
  'contract_evidence_links',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    obligationId: uuid().notNull(),
    evidenceType: text().$type<EvidenceType>().notNull(),
    evidenceId: uuid().notNull(),
    allocatedAmount: cents(),
    currency: text().notNull(),
    status: text().$type<'confirmed' | 'revoked'>().notNull().default('confirmed'),
    reason: text(),
    matchMethod: text(),
    confidence: real(),
    createdBy: person(),
    createdAt: createdAt(),
    revokedBy: person(),
    revokedAt: instant(),
    revokeReason: text(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('contract_evidence_links_once')
      .on(table.workspaceId, table.obligationId, table.evidenceType, table.evidenceId)
      .where(sql`status = 'confirmed'`),
    index('contract_evidence_links_evidence')
      .on(table.workspaceId, table.evidenceType, table.evidenceId)
      .where(sql`status = 'confirmed'`),
    reference(
      'contract_evidence_links_obligation',
      [table.workspaceId, table.obligationId],
      contractObligations,
    ).onDelete('cascade'),
    check('contract_evidence_links_amount', sql`${table.allocatedAmount} >= 0`),
  ],
)
