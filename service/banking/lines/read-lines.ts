/*
 * Reads stored bank lines, one by its id or a filtered page of many, and turns rows into the two
 * shapes others work with: the payload of the API and the plain statement line used for
 * comparison. The readers return raw rows, and callers convert them when they need to.
 */
import { and, desc, eq, gte, lte, type SQL } from 'drizzle-orm'
import type { BankTransaction, BankTransactionStatus, BankTransactionType } from '#domain/banking/lines/api.ts'
import type { BankStatementLine } from '#domain/banking/lines/read-bank-statement.ts'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../../core/database/database.ts'
import { holdsWords } from '../../core/database/matching.ts'
import { fields } from '../../core/fields.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { bankTransactions } from '../tables.ts'

export type BankLineRow = typeof bankTransactions.$inferSelect

/**
 * Names are separated by spaces, so the last name of one string and the first of the next must
 * stay in separate strings or have a space between them.
 */
const bankLineFields = fields(
  'id bank_account_id transaction_date transaction_type amount currency description counterparty reference_number',
  'status matched_journal_entry_id notes',
)

export const toBankLine = (row: BankLineRow): BankTransaction => bankLineFields.toPayload(row)

/** As the bank told it, to be compared with others. */
export const toStatementLine = (row: BankLineRow): BankStatementLine => ({
  day: row.transactionDate,
  type: row.transactionType,
  amount: row.amount,
  description: row.description,
  counterparty: row.counterparty,
  reference: row.referenceNumber,
})

interface Wanted {
  bank_account_id?: string | undefined
  status?: BankTransactionStatus | undefined
  transaction_type?: BankTransactionType | undefined
  start_date?: Day | undefined
  end_date?: Day | undefined
  search?: string | undefined
  limit: number
  offset?: number
}

/** By what the bank says of a line, and by its amount. */
export const linesWith = (text: string): SQL | undefined => {
  // The three texts and the amount go to holdsWords as separate lists because an amount is not a
  // text column.
  const { description, counterparty, referenceNumber, amount } = bankTransactions
  return holdsWords(text, [description, counterparty, referenceNumber], [amount])
}

/** The newest first, and how many there are in all. */
export async function listLines(
  db: Db,
  { limit, offset = 0, ...wanted }: Wanted,
): Promise<{ lines: BankLineRow[]; total: number }> {
  const { transactionDate } = bankTransactions
  const { search } = wanted
  // Drizzle's and() skips undefined conditions, so a filter that is not given does not narrow the
  // result. With none given the condition itself is undefined and the whole table is read. Both
  // end days are included.
  const isWanted = and(
    wanted.bank_account_id ? eq(bankTransactions.bankAccountId, wanted.bank_account_id) : undefined,
    wanted.status && eq(bankTransactions.status, wanted.status),
    wanted.transaction_type && eq(bankTransactions.transactionType, wanted.transaction_type),
    wanted.start_date ? gte(transactionDate, wanted.start_date) : undefined,
    wanted.end_date ? lte(transactionDate, wanted.end_date) : undefined,
    search ? linesWith(search) : undefined,
  )
  // Many lines share a day, and the id settles their order. Without it the database could order
  // them differently from one page to the next, and a line might show up twice or be missed.
  const lines = await db
    .select()
    .from(bankTransactions)
    .where(isWanted)
    .orderBy(desc(transactionDate), desc(bankTransactions.id))
    .limit(limit)
    .offset(offset)
  // Counts under the same condition but without limit and offset: 45 fitting lines with a limit of
  // 20 give 20 rows and a total of 45.
  return { lines, total: await db.$count(bankTransactions, isWanted) }
}

/**
 * Throws when no row has the id, so callers can use the result without checking it.
 */
export async function lineOf(db: Db, lineId: string): Promise<BankLineRow> {
  const id = existingId(lineId, '银行流水')
  const [row] = await db.select().from(bankTransactions).where(eq(bankTransactions.id, id))
  if (!row) throw notFound('银行流水')
  return row
}
