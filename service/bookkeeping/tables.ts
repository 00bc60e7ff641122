import { sql } from 'drizzle-orm'
import { boolean, check, date, index, integer, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { AccountType, BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import type { VoucherSource, VoucherStatus, VoucherType } from '#domain/bookkeeping/vouchers.ts'
import type { Day } from '#domain/dates.ts'
import { cents, createdAt, instant, reference, users, workspaceId } from '../core/tables.ts'
import { exchangeRates } from '../currency/tables.ts'
import { departments, partners, projects } from '../dimensions/tables.ts'

const person = () => uuid().references(() => users.id)

export const accounts = pgTable(
  'accounts',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    code: text().notNull(),
    name: text().notNull(),
    accountType: text().$type<AccountType>().notNull(),
    balanceDirection: text().$type<BalanceDirection>().notNull(),
    parentId: uuid(),
    isActive: boolean().notNull().default(true),
    isSystem: boolean().notNull().default(false),
    description: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('accounts_code').on(table.workspaceId, table.code),
    reference('accounts_parent', [table.workspaceId, table.parentId], table),
  ],
)

/** What people have answered where no account's name told which one plays a role for something. */
export const accountChoices = pgTable(
  'account_choices',
  {
    workspaceId: workspaceId(),
    role: text().notNull(),
    about: text().notNull(),
    accountId: uuid().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.role, table.about] }),
    reference('account_choices_account', [table.workspaceId, table.accountId], accounts).onDelete('cascade'),
  ],
)

/**
 * Whether an account has none below it; only such accounts take postings. The columns are written out because the query
 * builder drops the table's name where it reads one table only, and they would then be the child's.
 */
export const isLeaf = sql<boolean>`not exists (
  select from accounts child where child.workspace_id = accounts.workspace_id and child.parent_id = accounts.id)`

export const vouchers = pgTable(
  'journal_entries',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    entryNumber: text().notNull(),
    entryDate: date().notNull(),
    description: text().notNull(),
    status: text().$type<VoucherStatus>().notNull(),
    sourceType: text().$type<VoucherSource>().notNull(),
    voucherType: text().$type<VoucherType>().notNull(),
    attachmentCount: integer().notNull(),
    attachmentUrls: text().array().notNull().default([]),
    totalDebit: cents().notNull(),
    totalCredit: cents().notNull(),
    createdBy: person(),
    submittedBy: person(),
    submittedAt: instant(),
    /** When those who review were told that it waits; those of one batch at the same time. */
    reviewersToldAt: instant(),
    approvedBy: person(),
    approvedAt: instant(),
    rejectedBy: person(),
    rejectedAt: instant(),
    rejectReason: text(),
    postedBy: person(),
    postedAt: instant(),
    reversesEntryId: uuid(),
    /** The line of a bank statement that the voucher books. */
    bankTransactionId: uuid(),
    /** The record for which the service wrote the voucher, so that nothing is booked twice. */
    originType: text(),
    originId: uuid(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('journal_entries_number').on(table.workspaceId, table.entryNumber),
    uniqueIndex('journal_entries_reversal')
      .on(table.workspaceId, table.reversesEntryId)
      .where(sql`reverses_entry_id is not null`),
    uniqueIndex('journal_entries_bank_transaction')
      .on(table.workspaceId, table.bankTransactionId)
      .where(sql`bank_transaction_id is not null and status <> 'voided'`),
    uniqueIndex('journal_entries_origin')
      .on(table.workspaceId, table.originType, table.originId)
      .where(sql`origin_id is not null`),
    reference('journal_entries_reversed', [table.workspaceId, table.reversesEntryId], table),
    index('journal_entries_newest').on(table.workspaceId, table.entryDate, table.entryNumber),
    index('journal_entries_status').on(table.workspaceId, table.status, table.entryDate, table.entryNumber),
    index('journal_entries_source').on(table.workspaceId, table.sourceType, table.entryDate, table.entryNumber),
    index('journal_entries_total').on(table.workspaceId, table.totalDebit, table.entryDate, table.entryNumber),
    check('journal_entries_balanced', sql`${table.totalDebit} = ${table.totalCredit}`),
  ],
)

export const voucherLines = pgTable(
  'journal_entry_lines',
  {
    workspaceId: uuid().notNull(),
    entryId: uuid().notNull(),
    lineOrder: integer().notNull(),
    accountId: uuid().notNull(),
    debit: cents().notNull(),
    credit: cents().notNull(),
    description: text(),
    /** What was paid in another currency than that of the books, and the rate that converted it. */
    transactionCurrency: text(),
    transactionDebit: cents(),
    transactionCredit: cents(),
    exchangeRateId: uuid(),
    departmentId: uuid(),
    projectId: uuid(),
    partnerId: uuid(),
    /** Named after posting, by what the voucher was paired with. */
    partnerFromPair: boolean().notNull().default(false),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.entryId, table.lineOrder] }),
    index('journal_entry_lines_account').on(table.workspaceId, table.accountId),
    reference('journal_entry_lines_entry', [table.workspaceId, table.entryId], vouchers).onDelete('cascade'),
    reference('journal_entry_lines_account_fk', [table.workspaceId, table.accountId], accounts),
    reference('journal_entry_lines_rate', [table.workspaceId, table.exchangeRateId], exchangeRates),
    reference('journal_entry_lines_department', [table.workspaceId, table.departmentId], departments),
    reference('journal_entry_lines_project', [table.workspaceId, table.projectId], projects),
    reference('journal_entry_lines_partner', [table.workspaceId, table.partnerId], partners),
    index('journal_entry_lines_rate')
      .on(table.workspaceId, table.exchangeRateId)
      .where(sql`exchange_rate_id is not null`),
    check(
      'journal_entry_lines_one_side',
      sql`${table.debit} >= 0 and ${table.credit} >= 0 and (${table.debit} = 0 or ${table.credit} = 0)`,
    ),
  ],
)

/** Which vouchers the assistant's drafts have become, so that none is booked twice. Deleting a voucher frees its drafts. */
export const draftBookings = pgTable(
  'draft_bookings',
  {
    workspaceId: workspaceId(),
    draftSessionId: text().notNull(),
    draftEntryId: text().notNull(),
    entryId: uuid().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.draftSessionId, table.draftEntryId] }),
    reference('draft_bookings_entry', [table.workspaceId, table.entryId], vouchers).onDelete('cascade'),
    index('draft_bookings_of_entry').on(table.workspaceId, table.entryId),
  ],
)

/** The invoices among a voucher's papers, so that none is booked twice unnoticed. */
export const bookedInvoices = pgTable(
  'booked_invoices',
  {
    workspaceId: workspaceId(),
    entryId: uuid().notNull(),
    /** Of the paper, which the voucher may lose later. */
    address: text().notNull(),
    invoiceNumber: text().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.entryId, table.address] }),
    reference('booked_invoices_entry', [table.workspaceId, table.entryId], vouchers).onDelete('cascade'),
    index('booked_invoices_number').on(table.workspaceId, table.invoiceNumber),
  ],
)

/** The numbers of a month per voucher word. Taking one locks the row, so that nobody else gets the same. */
export const voucherNumbers = pgTable(
  'voucher_numbers',
  {
    workspaceId: workspaceId(),
    month: text().notNull(),
    word: text().notNull(),
    last: integer().notNull(),
    /** The one that was given out most recently. */
    taken: integer().notNull().default(0),
    /** Those that vouchers have left, in their order. They are given out first, so there are no gaps. */
    freed: integer().array().notNull().default(sql`'{}'`),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.month, table.word] })],
)

/**
 * Which pairs of letters the summaries of a day hold, kept by a trigger: a search reads only the days that can have what
 * it looks for. The last letter stands before a blank. What is deleted leaves its pairs behind.
 */
export const voucherPairs = pgTable(
  'voucher_pairs',
  { workspaceId: workspaceId(), pair: text().notNull(), day: date().$type<Day>().notNull() },
  (table) => [primaryKey({ columns: [table.workspaceId, table.pair, table.day] })],
)

/** How many vouchers stand on each day in each status, and their sum, kept by a trigger: no list counts its rows. */
export const voucherCounts = pgTable(
  'journal_entry_counts',
  {
    workspaceId: workspaceId(),
    entryDate: date().notNull(),
    status: text().$type<VoucherStatus>().notNull(),
    count: integer().notNull(),
    total: cents().notNull().default(sql`0`),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.entryDate, table.status] })],
)
