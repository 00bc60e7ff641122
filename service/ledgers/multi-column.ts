/*
 * Spreads the movement of one account over a column for each account directly below it. One query
 * in read fetches the account, its children and their sums by day and column; the ledger then
 * groups those sums by day and the summary by column. Both turn amounts to the parent's side only
 * at the very end, so that all adding happens on plain debit minus credit.
 */
import { sql } from 'drizzle-orm'
import type { BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import type { Day } from '#domain/dates.ts'
import type { MultiColumnLedgerResult, MultiColumnSummaryResult } from '#domain/ledgers/multi-column.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { firstDay, lastDay, onOwnSide, type Range } from './balances.ts'
import { family, missingAccount } from './lines.ts'

interface Account extends Record<string, unknown> {
  code: string
  name: string
  direction: BalanceDirection
}

/**
 * One day of one column. The amount is debit minus credit, so it is negative where credits
 * prevail.
 */
interface Moved {
  day: Day
  column: string
  amount: Cents
  lines: number
}

/** Transfers of profit would take every month's costs back on its last day. */
const withoutTransfers = sql`kind = 'normal'`

/**
 * Answers undefined when no account matches. The pattern '.__' takes only codes with a dot and two
 * more characters, so grandchildren get no column of their own.
 */
async function read(db: Db, code: string, { start = firstDay, end = lastDay }: Range) {
  const { rows: accounts } = await db.execute<Account>(sql`
    select code, name, balance_direction as direction from accounts
    where code = ${code} or code like ${code} || '.__' order by code`)
  // A code sorts before the longer codes that begin with it, so the parent comes first.
  const [parent, ...children] = accounts
  if (!parent) return undefined
  // Cutting to the code's length plus three folds deeper accounts into their child: for 5602, a
  // line on 5602.01.03 counts under 5602.01, while one on 5602 itself stays 5602. Days whose
  // debits and credits cancel out are kept, since the filter looks at the number of lines.
  const { rows } = await db.execute<{ day: Day; column: string; amount: string; lines: number }>(sql`
    select day, left(account.code, ${code.length + 3}::int) as column, sum(debit - credit) as amount, sum(lines)::int as lines
    from account_day_sums moved join accounts account on account.id = moved.account_id
    where ${withoutTransfers} and day between ${start} and ${end} and moved.account_id = ${family(code)}
    group by 1, 2 having sum(lines) > 0 order by 1`)
  const moved: Moved[] = rows.map((row) => ({ ...row, amount: BigInt(row.amount) }))
  // The parent gets a column, the last one, if it has no children or was itself posted to in the
  // range.
  const hasOwnLines = children.length === 0 || moved.some(({ column }) => column === code)
  return { parent, columns: [...children, ...(hasOwnLines ? [parent] : [])], moved }
}

const totalOf = (moved: readonly Moved[]): Cents => sumOf(moved.map(({ amount }) => amount))

export async function multiColumnLedger(db: Db, code: string, range: Range): Promise<MultiColumnLedgerResult> {
  const found = await read(db, code, range)
  if (!found) return missingAccount(code)
  const { parent, columns, moved } = found
  const days = new Map<Day, Moved[]>()
  // The rows come ordered by day and a Map keeps the order of insertion, so the days stay
  // ascending.
  for (const one of moved) days.set(one.day, [...(days.get(one.day) ?? []), one])
  return {
    success: true,
    parent_account: { code: parent.code, name: parent.name },
    sub_accounts: columns.map(({ code, name }) => ({ code, name })),
    data: [...days].map(([date, ofDay]) => ({
      date,
      columns: Object.fromEntries(
        ofDay.map(({ column, amount }) => [column, { amount: onOwnSide(amount, parent.direction) }]),
      ),
      total: onOwnSide(totalOf(ofDay), parent.direction),
    })),
  }
}

export async function multiColumnSummary(db: Db, code: string, range: Range): Promise<MultiColumnSummaryResult> {
  const found = await read(db, code, range)
  if (!found) return missingAccount(code)
  const { parent, columns, moved } = found
  return {
    success: true,
    summary: columns.map(({ code, name }) => {
      // A column without movement stays in the summary with a count of 0, whereas the ledger
      // leaves it out of the day.
      const own = moved.filter(({ column }) => column === code)
      return {
        code,
        name,
        total_amount: onOwnSide(totalOf(own), parent.direction),
        transaction_count: own.reduce((count, { lines }) => count + lines, 0),
      }
    }),
    grand_total: onOwnSide(totalOf(moved), parent.direction),
  }
}
