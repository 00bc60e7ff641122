import { and, between, desc, eq, exists, getTableColumns, lte, ne, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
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
  const other = alias(bankTransactions, 'other')
  const isOfThem = (line: typeof bankTransactions | typeof other) =>
    and(ne(line.status, 'ignored'), between(line.transactionDate, start, end))
  const equal = db
    .select({ id: other.id })
    .from(other)
    .where(
      and(
        isOfThem(other),
        eq(other.bankAccountId, bankTransactions.bankAccountId),
        eq(other.transactionDate, bankTransactions.transactionDate),
        eq(other.amount, bankTransactions.amount),
        ne(other.id, bankTransactions.id),
      ),
    )
  const lines = await db
    .select({ ...getTableColumns(bankTransactions), accountName: bankAccounts.accountName })
    .from(bankTransactions)
    .innerJoin(bankAccounts, eq(bankAccounts.id, bankTransactions.bankAccountId))
    .where(and(isOfThem(bankTransactions), exists(equal)))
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
