import { sql } from 'drizzle-orm'
import {
  boolean,
  date,
  index,
  integer,
  jsonb,
  numeric,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { BankAccountType } from '#domain/banking/accounts/account.ts'
import type { InvoiceDirection, InvoiceFormat, InvoiceStatus, InvoiceType } from '#domain/banking/invoices/invoice.ts'
import type { BankTransactionStatus, BankTransactionType } from '#domain/banking/lines/api.ts'
import type { OutstandingEntries, ReconciliationStatus } from '#domain/banking/reconciliation/api.ts'
import { accounts, vouchers } from '../bookkeeping/tables.ts'
import { cents, createdAt, instant, reference, users, workspaceId } from '../core/tables.ts'
import { partners } from '../dimensions/tables.ts'

export const bankAccounts = pgTable(
  'bank_accounts',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    accountName: text().notNull(),
    bankName: text().notNull(),
    /** Without blanks. */
    accountNumber: text().notNull(),
    accountType: text().$type<BankAccountType>().notNull(),
    currency: text().notNull(),
    /** A leaf of its own below 1002. */
    ledgerAccountId: uuid().notNull(),
    /** Those on which its money was booked before; what stands on them is still its own. */
    earlierLedgerAccountIds: uuid().array().notNull().default([]),
    /** As somebody typed it at the end of `balanceDay`. */
    currentBalance: cents().notNull().default(sql`0`),
    balanceDay: date(),
    accountHolder: text(),
    openingDate: date(),
    description: text(),
    lastSyncAt: instant(),
    isActive: boolean().notNull().default(true),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('bank_accounts_number').on(table.workspaceId, table.accountNumber, table.currency),
    uniqueIndex('bank_accounts_ledger_account').on(table.workspaceId, table.ledgerAccountId),
    reference('bank_accounts_account', [table.workspaceId, table.ledgerAccountId], accounts),
  ],
)

export type MatchWay = 'manual' | 'voucher' | 'exact' | 'fuzzy'

/** The lines of imported bank statements. */
export const bankTransactions = pgTable(
  'bank_transactions',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    bankAccountId: uuid().notNull(),
    transactionDate: date().notNull(),
    /** As the bank sees it: `debit` is money paid out. */
    transactionType: text().$type<BankTransactionType>().notNull(),
    amount: cents().notNull(),
    currency: text().notNull(),
    description: text().notNull().default(''),
    counterparty: text(),
    referenceNumber: text(),
    status: text().$type<BankTransactionStatus>().notNull().default('unmatched'),
    matchedJournalEntryId: uuid(),
    /** Those that it was matched with until they were taken back: on earlier days they still were what it paid. */
    earlierJournalEntryIds: uuid().array().notNull().default([]),
    /** By hand, through a voucher made for the line, or automatically, on the same day or near it. */
    matchedHow: text().$type<MatchWay>(),
    matchedBy: uuid().references(() => users.id),
    matchedAt: instant(),
    notes: text(),
    /** What the bank says that the account held after it. */
    balance: cents(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('bank_transactions_newest').on(table.workspaceId, table.transactionDate, table.id),
    index('bank_transactions_status').on(
      table.workspaceId,
      table.bankAccountId,
      table.status,
      table.transactionDate,
      table.id,
    ),
    index('bank_transactions_amount').on(table.workspaceId, table.bankAccountId, table.amount),
    index('bank_transactions_of_voucher')
      .on(table.workspaceId, table.matchedJournalEntryId)
      .where(sql`matched_journal_entry_id is not null`),
    reference('bank_transactions_bank_account', [table.workspaceId, table.bankAccountId], bankAccounts).onDelete(
      'cascade',
    ),
    reference('bank_transactions_voucher', [table.workspaceId, table.matchedJournalEntryId], vouchers),
  ],
)

export interface RateShare {
  /** In percent. */
  rate: string
  amount: string
  tax: string
}

/** The company's own mainland VAT invoices, issued and received. */
export const businessVatInvoices = pgTable(
  'business_vat_invoices',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    direction: text().$type<InvoiceDirection>().notNull(),
    invoiceType: text().$type<InvoiceType>().notNull(),
    invoiceFormat: text().$type<InvoiceFormat>().notNull(),
    /** Empty for a fully digital invoice, which its number alone identifies. */
    invoiceCode: text().notNull().default(''),
    invoiceNumber: text().notNull(),
    issueDate: date().notNull(),
    buyerName: text().notNull(),
    buyerTaxNumber: text(),
    buyerAddress: text(),
    buyerBank: text(),
    sellerName: text().notNull(),
    sellerTaxNumber: text(),
    sellerAddress: text(),
    sellerBank: text(),
    amountExclTax: cents().notNull(),
    /** In percent. */
    taxRate: numeric({ precision: 5, scale: 2 }).notNull(),
    taxAmount: cents().notNull(),
    amountInclTax: cents().notNull(),
    /** Where its lines have several rates; amounts are decimal text. */
    rates: jsonb().$type<RateShare[]>(),
    remarks: text(),
    status: text().$type<InvoiceStatus>().notNull().default('normal'),
    /** Of a red invoice: code and number of the one that it takes back, and that one, if it stands here. */
    reversesCode: text().notNull().default(''),
    reversesNumber: text(),
    reversesInvoiceId: uuid(),
    /** Whom it was issued to, or who issued it. */
    partnerId: uuid(),
    /** Somebody has said that no voucher up to this day books it, or none but those that are linked with it. */
    unbookedOn: date(),
    /** When they said so: what is posted later may book it all the same. */
    unbookedAt: instant(),
    attachmentUrl: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    // A voided one leaves its number to the right one.
    uniqueIndex('business_vat_invoices_number')
      .on(table.workspaceId, table.invoiceCode, table.invoiceNumber)
      .where(sql`status <> 'void'`),
    index('business_vat_invoices_newest').on(table.workspaceId, table.issueDate, table.id),
    index('business_vat_invoices_reversed')
      .on(table.workspaceId, table.reversesNumber)
      .where(sql`reverses_number is not null`),
    index('business_vat_invoices_of_partner').on(table.workspaceId, table.partnerId),
    reference('business_vat_invoices_reverses', [table.workspaceId, table.reversesInvoiceId], table),
    reference('business_vat_invoices_partner', [table.workspaceId, table.partnerId], partners),
  ],
)

export const invoiceVoucherLinks = pgTable(
  'invoice_entry_links',
  {
    workspaceId: workspaceId(),
    invoiceId: uuid().notNull(),
    entryId: uuid().notNull(),
    /** Who has said so afterwards; empty where the voucher was made with the invoice. */
    toldBy: uuid().references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.invoiceId, table.entryId] }),
    index('invoice_entry_links_entry').on(table.workspaceId, table.entryId),
    reference('invoice_entry_links_invoice', [table.workspaceId, table.invoiceId], businessVatInvoices).onDelete(
      'cascade',
    ),
    reference('invoice_entry_links_voucher', [table.workspaceId, table.entryId], vouchers).onDelete('cascade'),
  ],
)

/** Which bank lines pay a purchase invoice, as somebody has confirmed. A line without a voucher is still missing in the books. */
export const invoicePayments = pgTable(
  'invoice_payments',
  {
    workspaceId: workspaceId(),
    invoiceId: uuid().notNull(),
    bankTransactionId: uuid().notNull(),
    /** In the currency of the books. */
    amount: cents().notNull(),
    score: integer().notNull(),
    createdBy: uuid().references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.invoiceId, table.bankTransactionId] }),
    index('invoice_payments_line').on(table.workspaceId, table.bankTransactionId),
    reference('invoice_payments_invoice', [table.workspaceId, table.invoiceId], businessVatInvoices).onDelete(
      'cascade',
    ),
    reference('invoice_payments_bank_line', [table.workspaceId, table.bankTransactionId], bankTransactions).onDelete(
      'cascade',
    ),
  ],
)

/** Reconciliation statements as they were when somebody kept them. */
export const reconciliationRecords = pgTable(
  'reconciliation_records',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    bankAccountId: uuid().notNull(),
    periodStart: date().notNull(),
    periodEnd: date().notNull(),
    currency: text().notNull(),
    bankStatementBalance: cents().notNull(),
    bookBalance: cents().notNull(),
    adjustedBookBalance: cents().notNull(),
    adjustedBankBalance: cents().notNull(),
    difference: cents().notNull(),
    status: text().$type<ReconciliationStatus>().notNull(),
    outstandingEntries: jsonb().$type<OutstandingEntries>().notNull(),
    matchedTransactions: integer().notNull(),
    unmatchedTransactions: integer().notNull(),
    notes: text(),
    createdBy: uuid().references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('reconciliation_records_latest').on(table.workspaceId, table.periodEnd, table.createdAt),
    reference('reconciliation_records_bank_account', [table.workspaceId, table.bankAccountId], bankAccounts).onDelete(
      'cascade',
    ),
  ],
)
