import { sql } from 'drizzle-orm'
import { bigint, boolean, date, foreignKey, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import { accounts } from '../bookkeeping/tables.ts'
import { createdAt, instant, workspaces } from '../core/tables.ts'

export const bankAccounts = pgTable(
  'bank_accounts',
  {
    workspaceId: uuid()
      .notNull()
      .references(() => workspaces.id, { onDelete: 'cascade' }),
    id: uuid().notNull(),
    accountName: text().notNull(),
    bankName: text().notNull(),
    /** Without blanks. */
    accountNumber: text().notNull(),
    accountType: text().$type<'basic' | 'general' | 'special' | 'temporary'>().notNull(),
    currency: text().notNull(),
    /** A leaf of its own below 1002. */
    ledgerAccountId: uuid().notNull(),
    currentBalance: bigint({ mode: 'bigint' }).notNull().default(sql`0`),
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
    foreignKey({
      name: 'bank_accounts_account',
      columns: [table.workspaceId, table.ledgerAccountId],
      foreignColumns: [accounts.workspaceId, accounts.id],
    }),
  ],
)
