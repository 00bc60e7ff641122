/*
 * Defines the tables for claims, their items and decisions, the categories and the numbering by
 * month. The workspace leads every primary key and is part of the references between these tables,
 * so an item or a decision belongs to a claim of its own workspace. Deleting a claim takes its
 * items and decisions along. A payment is recorded from both sides: the claim points to the
 * voucher that counts now, and the voucher's origin is the decision that caused it.
 */
import { sql } from 'drizzle-orm'
import {
  check,
  date,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  real,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { Day } from '#domain/dates.ts'
import type { NewExpenseItem } from '#domain/expenses/inputs.ts'
import type { ApprovalAction, ExpenseClaimStatus } from '#domain/expenses/statuses.ts'
import type { AccountRole } from '../bookkeeping/index.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { cents, createdAt, instant, reference, users, workspaceId } from '../core/tables.ts'

/**
 * A name occurs once in a workspace, while display names may repeat. The account column holds a
 * role and not an account's id. Its type binds only TypeScript; the database would take any text.
 */
export const expenseCategories = pgTable(
  'expense_categories',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    name: text().notNull(),
    displayName: text().notNull(),
    /** Where such expenses are booked: on that account, or on the one below it that has the category's name. */
    account: text().$type<AccountRole>().notNull(),
    position: integer().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('expense_categories_name').on(table.workspaceId, table.name),
  ],
)

/**
 * Where a claim stands is told by its status, with a time for each step that was reached.
 * Reopening after a reversal clears reimbursedAt and journalEntryId but keeps approvedAt. The
 * total must be above zero even for a draft, so a claim can't be stored before its amount is
 * known. The indexes on status and applicant end with the id, which is how listClaims sorts, so a
 * filtered page can be read in order.
 */
export const expenseClaims = pgTable(
  'expense_claims',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    claimNumber: text().notNull(),
    title: text().notNull(),
    description: text(),
    department: text(),
    totalAmount: cents().notNull(),
    currency: text().notNull(),
    status: text().$type<ExpenseClaimStatus>().notNull().default('draft'),
    rejectReason: text(),
    /** Whose money it was. */
    createdBy: uuid()
      .notNull()
      .references(() => users.id),
    createdAt: createdAt(),
    submittedAt: instant(),
    approvedAt: instant(),
    reimbursedAt: instant(),
    /** The voucher that paid it, until that is reversed. */
    journalEntryId: uuid(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('expense_claims_number').on(table.workspaceId, table.claimNumber),
    index('expense_claims_status').on(table.workspaceId, table.status, table.id),
    index('expense_claims_applicant').on(table.workspaceId, table.createdBy, table.id),
    reference('expense_claims_voucher', [table.workspaceId, table.journalEntryId], vouchers),
    check('expense_claims_total', sql`${table.totalAmount} > 0`),
  ],
)

/**
 * Positions are unique within a claim, and a unique index is checked at once, so two items can't
 * trade places by one update after the other. The index on invoice numbers serves lookups, demands
 * no uniqueness and leaves out items without a number. The suggested category and its confidence
 * stand beside the chosen category, so a correction doesn't erase what was suggested. habitOf
 * reads the seller from the invoice's metadata.
 */
export const expenseItems = pgTable(
  'expense_items',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    claimId: uuid().notNull(),
    position: integer().notNull(),
    categoryId: uuid().notNull(),
    expenseDate: date().$type<Day>().notNull(),
    amount: cents().notNull(),
    description: text(),
    invoiceNumber: text(),
    attachmentUrls: text().array().notNull().default([]),
    /** What was read from the invoice, before anybody corrected it. */
    invoiceMetadata: jsonb().$type<NewExpenseItem['invoice_metadata']>(),
    aiSuggestedCategoryId: uuid(),
    aiConfidence: real(),
    aiReasoning: text(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('expense_items_position').on(table.workspaceId, table.claimId, table.position),
    index('expense_items_invoice').on(table.workspaceId, table.invoiceNumber).where(sql`invoice_number is not null`),
    reference('expense_items_claim', [table.workspaceId, table.claimId], expenseClaims).onDelete('cascade'),
    reference('expense_items_category', [table.workspaceId, table.categoryId], expenseCategories),
  ],
)

/** What was decided on a claim, and by whom. A payment's row is the origin of its voucher. */
export const expenseApprovals = pgTable(
  'expense_approvals',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    claimId: uuid().notNull(),
    action: text().$type<ApprovalAction>().notNull(),
    comment: text(),
    userId: uuid()
      .notNull()
      .references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('expense_approvals_claim').on(table.workspaceId, table.claimId, table.id),
    reference('expense_approvals_claim_fk', [table.workspaceId, table.claimId], expenseClaims).onDelete('cascade'),
  ],
)

/** The last number of a month. Taking one locks the row, so that nobody else gets the same. */
export const expenseClaimNumbers = pgTable(
  'expense_claim_numbers',
  { workspaceId: workspaceId(), month: text().notNull(), last: integer().notNull() },
  (table) => [primaryKey({ columns: [table.workspaceId, table.month] })],
)
