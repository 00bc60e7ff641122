import { and, desc, eq, lte, sql } from 'drizzle-orm'
import type { BankTransactionStatus } from '#domain/banking/lines/api.ts'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../core/database.ts'
import { bankTransactions } from './tables.ts'

/** How many lines of bank statements stand in each status up to a day. */
export async function bankLineCounts(db: Db, end: Day): Promise<Partial<Record<BankTransactionStatus, number>>> {
  const rows = await db
    .select({ status: bankTransactions.status, count: sql<number>`count(*)::int` })
    .from(bankTransactions)
    .where(lte(bankTransactions.transactionDate, end))
    .groupBy(bankTransactions.status)
  return Object.fromEntries(rows.map(({ status, count }) => [status, count]))
}

export const latestIgnoredLines = (db: Db, end: Day, most: number) =>
  db
    .select()
    .from(bankTransactions)
    .where(and(eq(bankTransactions.status, 'ignored'), lte(bankTransactions.transactionDate, end)))
    .orderBy(desc(bankTransactions.transactionDate), desc(bankTransactions.id))
    .limit(most)

export interface AlikeBankLines extends Record<string, unknown> {
  date: Day
  amount: string
  bankAccountId: string
  bankAccountName: string
  ids: string[]
  statuses: BankTransactionStatus[]
  counterparties: (string | null)[]
  descriptions: (string | null)[]
  references: (string | null)[]
}

/**
 * Lines that a bank statement seems to have brought twice, newest first. Where the file has no reference numbers, the
 * name and the text have to be the same. One that was marked as a duplicate counts no more.
 */
export async function duplicateBankLines(db: Db, start: Day, end: Day): Promise<AlikeBankLines[]> {
  const { rows } = await db.execute<AlikeBankLines>(sql`
    select line.transaction_date as date, line.amount::text as amount, line.bank_account_id as "bankAccountId",
      account.account_name as "bankAccountName", array_agg(line.id order by line.id) as ids,
      array_agg(line.status order by line.id) as statuses,
      array_agg(line.counterparty order by line.id) as counterparties,
      array_agg(nullif(line.description, '') order by line.id) as descriptions,
      array_agg(line.reference_number order by line.id) as references
    from bank_transactions line
    join bank_accounts account on account.workspace_id = line.workspace_id and account.id = line.bank_account_id
    where line.status <> 'ignored' and line.transaction_date between ${start} and ${end}
    group by line.transaction_date, line.bank_account_id, account.account_name, line.transaction_type, line.amount,
      nullif(line.reference_number, ''),
      case when coalesce(line.reference_number, '') = '' then array[coalesce(line.counterparty, ''), line.description] end
    having count(*) > 1
    order by line.transaction_date desc, min(line.id::text)`)
  return rows
}
