import { type SQL, sql } from 'drizzle-orm'
import type { BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import type { Day } from '#domain/dates.ts'
import type { LedgerLine } from '#domain/ledgers/api.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { firstDay, lastDay, onOwnSide, type Range } from './balances.ts'

export interface Line extends Record<string, unknown> {
  account_id: string
  entry_id: string
  day: Day
  entry_number: string
  description: string
  debit: string
  credit: string
}

/** Is one of an account and those below it. As an array, which leads the database to their lines by the index. */
export const family = (code: SQL | string): SQL =>
  sql`any(array(select member.id from accounts member where member.code = ${code} or member.code like ${code} || '.%'))`

export const missingAccount = (code: string) =>
  ({ success: false, error: `科目 ${code} 不存在，请先在科目管理中创建` }) as const

export const lineColumns = sql`line.account_id, entry_id, day, entry_number, description, debit, credit`
/** Of every ledger. Numbers that have outgrown their zeros come after the shorter ones. */
export const ledgerOrder = sql`day, length(entry_number), entry_number, line_order`

/** Posted lines, in the order of the ledgers. */
export async function linesOf(
  db: Db,
  where: SQL,
  { start = firstDay, end = lastDay }: Range,
  limit?: number,
): Promise<Line[]> {
  const { rows } = await db.execute<Line>(sql`
    select ${lineColumns} from posted_lines line where day between ${start} and ${end} and ${where}
    order by ${ledgerOrder} limit ${limit ?? null}`)
  return rows
}

/** The lines as people read them, each with what the account held after it. */
export function withBalances(lines: readonly Line[], before: Cents, direction: BalanceDirection): LedgerLine[] {
  let balance = before
  return lines.map((line) => {
    const [debit, credit] = [BigInt(line.debit), BigInt(line.credit)]
    balance += debit - credit
    return {
      id: line.entry_id,
      entry_date: line.day,
      entry_number: line.entry_number,
      description: line.description,
      debit_amount: toDecimal(debit),
      credit_amount: toDecimal(credit),
      balance: onOwnSide(balance, direction),
    }
  })
}

export function byAccount<Row extends Line>(lines: readonly Row[]): Map<string, Row[]> {
  const groups = new Map<string, Row[]>()
  for (const line of lines) {
    const group = groups.get(line.account_id)
    if (group) group.push(line)
    else groups.set(line.account_id, [line])
  }
  return groups
}
