import { sql } from 'drizzle-orm'
import { date, foreignKey, integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { CustomLedgerStatus } from '#domain/ledgers/custom/api.ts'
import type { CustomLedgerDefinition } from '#domain/ledgers/custom/definition.ts'
import { accounts } from '../bookkeeping/tables.ts'
import { cents, createdAt, person, reference, workspaceId } from '../core/tables.ts'
import { books } from '../period/tables.ts'

export const openingBalances = pgTable(
  'opening_balances',
  {
    workspaceId: uuid().notNull(),
    accountId: uuid().notNull(),
    debit: cents().notNull(),
    credit: cents().notNull(),
    /** What the old books had moved in their last year. */
    yearDebit: cents().notNull().default(sql`0`),
    yearCredit: cents().notNull().default(sql`0`),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.accountId] }),
    foreignKey({
      name: 'opening_balances_books',
      columns: [table.workspaceId],
      foreignColumns: [books.workspaceId],
    }).onDelete('cascade'),
    reference('opening_balances_account', [table.workspaceId, table.accountId], accounts),
  ],
)

/** What the old books received and paid in their last year, by line of the cash flow statement that has this code. */
export const openingCashFlows = pgTable(
  'opening_cash_flows',
  {
    workspaceId: uuid().notNull(),
    form: text().notNull(),
    lineNo: integer().notNull(),
    amount: cents().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.form, table.lineNo] }),
    foreignKey({
      name: 'opening_cash_flows_books',
      columns: [table.workspaceId],
      foreignColumns: [books.workspaceId],
    }).onDelete('cascade'),
  ],
)

/**
 * What posted vouchers moved on each account and day, kept by triggers in the transaction that posts or unposts, so
 * that no balance has to add up lines. Transfers of profit stand apart: statements of income leave them out.
 */
export const accountDaySums = pgTable(
  'account_day_sums',
  {
    workspaceId: workspaceId(),
    day: date().notNull(),
    accountId: uuid().notNull(),
    kind: text().$type<'normal' | 'closing'>().notNull(),
    debit: cents().notNull(),
    credit: cents().notNull(),
    /** How many lines these are, which tells on what day a page of a ledger begins. */
    lines: integer().notNull().default(0),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.day, table.accountId, table.kind] })],
)

/**
 * Which cash came in and went out on a day, by the account that says what for: what was sold, not its tax. Kept by the
 * same triggers, so that no cash flow statement has to read vouchers. Their sum is the change of all cash.
 */
export const cashDaySums = pgTable(
  'cash_day_sums',
  {
    workspaceId: workspaceId(),
    day: date().notNull(),
    accountId: uuid().notNull(),
    received: cents().notNull(),
    paid: cents().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.day, table.accountId] })],
)

export const customLedgerViews = pgTable(
  'custom_ledger_views',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    name: text().notNull(),
    createdAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.id] })],
)

/** Each save is a version of its own. Of two that follow the same one, the key refuses the second. */
export const customLedgerVersions = pgTable(
  'custom_ledger_versions',
  {
    workspaceId: workspaceId(),
    viewId: uuid().notNull(),
    version: integer().notNull(),
    status: text().$type<CustomLedgerStatus>().notNull(),
    definition: jsonb().$type<CustomLedgerDefinition>().notNull(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.viewId, table.version] }),
    reference('custom_ledger_versions_view', [table.workspaceId, table.viewId], customLedgerViews),
  ],
)
