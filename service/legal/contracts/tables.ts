import { sql } from 'drizzle-orm'
import {
  boolean,
  check,
  date,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { Day } from '#domain/dates.ts'
import type { ContractStatus, ContractType, ContractVersionType } from '#domain/legal/contracts/catalogues.ts'
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import { cents, createdAt, person, reference, workspaceId } from '../../core/tables.ts'

/** That one has expired follows from its end, so an extended contract is in force again by itself. */
export type StoredContractStatus = Exclude<ContractStatus, 'expired'>

export const contracts = pgTable(
  'contracts',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** Of the form that it was written in: saved again, it is the same contract. */
    draftId: uuid().notNull(),
    title: text().notNull(),
    contractNumber: text(),
    contractType: text().$type<ContractType>().notNull(),
    partyA: text().notNull(),
    partyB: text().notNull(),
    counterpartyPartnerId: uuid(),
    counterpartyCreditCode: text(),
    counterpartyContact: text(),
    counterpartyPhone: text(),
    contractSubject: text(),
    amount: cents(),
    currency: text().notNull(),
    signedDate: date().$type<Day>(),
    effectiveDate: date().$type<Day>(),
    expiryDate: date().$type<Day>(),
    autoRenewal: boolean().notNull(),
    renewalNoticeDays: integer().notNull(),
    alertDays: integer().array().notNull(),
    status: text().$type<StoredContractStatus>().notNull(),
    /** What fell due before is still owed. */
    terminatedOn: date().$type<Day>(),
    remark: text(),
    /** Of the original that is in force. */
    fileUrl: text(),
    fileName: text(),
    extraction: jsonb().$type<{ sourceKind: 'file' | 'text'; confidence: number; warnings: string[] }>().notNull(),
    createdBy: person(),
    createdAt: createdAt(),
    /** Of the last change by a person; work in the background leaves it alone. */
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('contracts_draft').on(table.workspaceId, table.draftId),
    index('contracts_newest').on(table.workspaceId, table.createdAt, table.id),
    index('contracts_end').on(table.workspaceId, table.expiryDate).where(sql`status = 'active'`),
    index('contracts_number').on(table.workspaceId, table.contractNumber),
    check('contracts_amount', sql`${table.amount} >= 0`),
  ],
)

/** The last number of a year. Taking one locks the row, so that nobody else gets the same. */
export const contractNumbers = pgTable(
  'contract_numbers',
  { workspaceId: workspaceId(), year: integer().notNull(), last: integer().notNull() },
  (table) => [primaryKey({ columns: [table.workspaceId, table.year] })],
)

export const contractVersions = pgTable(
  'contract_versions',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    contractId: uuid().notNull(),
    versionNo: integer().notNull(),
    versionType: text().$type<ContractVersionType>().notNull(),
    fileUrl: text(),
    fileName: text(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('contract_versions_number').on(table.workspaceId, table.contractId, table.versionNo),
    reference('contract_versions_contract', [table.workspaceId, table.contractId], contracts).onDelete('cascade'),
  ],
)

/** Files of a contract beside its original. */
export const contractAttachments = pgTable(
  'contract_attachments',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    contractId: uuid().notNull(),
    fileUrl: text().notNull(),
    fileName: text().notNull(),
    mimeType: text(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('contract_attachments_file').on(table.workspaceId, table.contractId, table.fileUrl),
    reference('contract_attachments_contract', [table.workspaceId, table.contractId], contracts).onDelete('cascade'),
  ],
)

/** Files that were handed in together, each to become a contract. */
export const ingestionBatches = pgTable(
  'ingestion_batches',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** Whose plans they become. */
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('ingestion_batches_person').on(table.workspaceId, table.createdBy),
  ],
)

export const ingestionItems = pgTable(
  'ingestion_items',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    batchId: uuid().notNull(),
    position: integer().notNull(),
    fileUrl: text().notNull(),
    fileName: text().notNull(),
    mimeType: text(),
    status: text().$type<'pending' | 'success' | 'failed'>().notNull().default('pending'),
    planId: uuid(),
    /** What was read, also where it isn't enough for a plan. */
    draft: jsonb().$type<ContractDraft>(),
    warnings: text().array().notNull().default([]),
    /** For people to read. */
    errorCode: text(),
    isRetryable: boolean().notNull().default(false),
    tries: integer().notNull().default(0),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('ingestion_items_position').on(table.workspaceId, table.batchId, table.position),
    reference('ingestion_items_batch', [table.workspaceId, table.batchId], ingestionBatches).onDelete('cascade'),
  ],
)
