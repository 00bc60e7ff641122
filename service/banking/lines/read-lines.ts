import { eq } from 'drizzle-orm'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import type { StatementLine } from '#domain/banking/lines/read-statement.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../../core/database.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { bankTransactions } from '../tables.ts'

export const toBankLine = (row: typeof bankTransactions.$inferSelect): BankTransaction => ({
  id: row.id,
  bank_account_id: row.bankAccountId,
  transaction_date: row.transactionDate,
  transaction_type: row.transactionType,
  amount: toDecimal(row.amount),
  currency: row.currency,
  description: row.description,
  counterparty: row.counterparty,
  reference_number: row.referenceNumber,
  status: row.status,
  matched_journal_entry_id: row.matchedJournalEntryId,
  notes: row.notes,
})

/** As the bank told it, to be compared with others. */
export const toStatementLine = (row: typeof bankTransactions.$inferSelect): StatementLine => ({
  day: row.transactionDate,
  type: row.transactionType,
  amount: row.amount,
  description: row.description,
  counterparty: row.counterparty,
  reference: row.referenceNumber,
})

export async function lineOf(db: Db, lineId: string): Promise<typeof bankTransactions.$inferSelect> {
  const id = existingId(lineId, '银行流水')
  const [row] = await db.select().from(bankTransactions).where(eq(bankTransactions.id, id))
  if (!row) throw notFound('银行流水')
  return row
}
