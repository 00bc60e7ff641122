import { and, desc, eq, getTableColumns, lte, sql } from 'drizzle-orm'
import type { BankTransactionStatus } from '#domain/banking/lines/api.ts'
import { likenessOf } from '#domain/banking/lines/same-line.ts'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../core/database/database.ts'
import { toStatementLine } from './lines/read-lines.ts'
import { bankAccounts, bankTransactions } from './tables.ts'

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

type BankLine = typeof bankTransactions.$inferSelect & { accountName: string }

/**
 * Lines that a bank statement seems to have brought twice, in groups, newest first. One that was marked as a duplicate
 * counts no more.
 */
export async function duplicateBankLines(db: Db, start: Day, end: Day): Promise<[BankLine, ...BankLine[]][]> {
  // In one pass: an amount that comes every day must not be compared with itself all year long.
  const alike = sql`any(array(
    select id from (
      select id, count(*) over (
        partition by bank_account_id, transaction_date, transaction_type, amount, coalesce(reference_number, ''),
          case when coalesce(reference_number, '') = '' then array[coalesce(counterparty, ''), description] end
      ) as count
      from bank_transactions where status <> 'ignored' and transaction_date between ${start} and ${end}
    ) line where count > 1))`
  const lines = await db
    .select({ ...getTableColumns(bankTransactions), accountName: bankAccounts.accountName })
    .from(bankTransactions)
    .innerJoin(bankAccounts, eq(bankAccounts.id, bankTransactions.bankAccountId))
    .where(sql`${bankTransactions.id} = ${alike}`)
    .orderBy(desc(bankTransactions.transactionDate), bankTransactions.id)
  const groups = new Map<string, [BankLine, ...BankLine[]]>()
  for (const line of lines) {
    const likeness = line.bankAccountId + likenessOf(toStatementLine(line))
    const group = groups.get(likeness)
    if (group) group.push(line)
    else groups.set(likeness, [line])
  }
  return [...groups.values()].filter(({ length }) => length > 1)
}
