import { sql } from 'drizzle-orm'
import { boolean, date, index, numeric, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { BankTransactionStatus, InvoiceDirection, InvoiceStatus } from '#domain/banking/api.ts'
import { accounts, journalEntries } from '../bookkeeping/tables.ts'
import { cents, createdAt, instant, reference, workspaceId } from '../core/tables.ts'

export const bankAccounts = pgTable(
  'bank_accounts',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    accountName: text().notNull(),
    bankName: text().notNull(),
    /** Without blanks. */
    accountNumber: text().notNull(),
    accountType: text().$type<'basic' | 'general' | 'special' | 'temporary'>().notNull(),
    currency: text().notNull(),
    /** A leaf of its own below 1002. */
    ledgerAccountId: uuid().notNull(),
    currentBalance: cents().notNull().default(sql`0`),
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
    uniqueIndex('bank_accounts_number').on(table.workspaceId, table.accountNumber),
    uniqueIndex('bank_accounts_ledger_account').on(table.workspaceId, table.ledgerAccountId),
    reference('bank_accounts_account', [table.workspaceId, table.ledgerAccountId], accounts),
  ],
)

/** The lines of imported bank statements. */
export const bankTransactions = pgTable(
  'bank_transactions',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    bankAccountId: uuid().notNull(),
    transactionDate: date().notNull(),
    /** As the bank sees it: `debit` is money paid out. */
    transactionType: text().$type<'debit' | 'credit'>().notNull(),
    amount: cents().notNull(),
    currency: text().notNull(),
    description: text().notNull().default(''),
    counterparty: text(),
    referenceNumber: text(),
    status: text().$type<BankTransactionStatus>().notNull().default('unmatched'),
    matchedJournalEntryId: uuid(),
    notes: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('bank_transactions_newest').on(table.workspaceId, table.bankAccountId, table.transactionDate),
    reference('bank_transactions_bank_account', [table.workspaceId, table.bankAccountId], bankAccounts),
    reference('bank_transactions_voucher', [table.workspaceId, table.matchedJournalEntryId], journalEntries),
  ],
)

/** The company's own mainland VAT invoices, issued and received. */
export const businessVatInvoices = pgTable(
  'business_vat_invoices',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    direction: text().$type<InvoiceDirection>().notNull(),
    invoiceType: text().$type<'vat_special' | 'vat_common' | 'vat_electronic'>().notNull(),
    invoiceFormat: text().$type<'legacy' | 'fully_digital'>().notNull(),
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
    remarks: text(),
    status: text().$type<InvoiceStatus>().notNull().default('normal'),
    attachmentUrl: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('business_vat_invoices_number').on(
      table.workspaceId,
      table.direction,
      table.invoiceCode,
      table.invoiceNumber,
    ),
    index('business_vat_invoices_newest').on(table.workspaceId, table.issueDate, table.id),
  ],
)

export const invoiceEntryLinks = pgTable(
  'invoice_entry_links',
  {
    workspaceId: workspaceId(),
    invoiceId: uuid().notNull(),
    entryId: uuid().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.invoiceId, table.entryId] }),
    index('invoice_entry_links_entry').on(table.workspaceId, table.entryId),
    reference('invoice_entry_links_invoice', [table.workspaceId, table.invoiceId], businessVatInvoices).onDelete(
      'cascade',
    ),
    reference('invoice_entry_links_voucher', [table.workspaceId, table.entryId], journalEntries).onDelete('cascade'),
  ],
)
