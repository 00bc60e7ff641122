import { sql } from 'drizzle-orm'
import type { GeneralLedgerAccount } from '#domain/ledgers/api.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { accountSums, firstDay, lastDay, onOwnSide, type Range, reportTypeOf } from './balances.ts'
import { byAccount, type Line, ledgerOrder, lineColumns, withBalances } from './lines.ts'

const mostLinesOfAccount = 200
const mostLines = 20_000

/** Every account that held or moved something, with whole totals and the first of its lines. */
export async function generalLedger(db: Db, range: Range): Promise<GeneralLedgerAccount[]> {
  const accounts = (await accountSums(db, range)).filter(
    ({ opening, debit, credit }) => opening !== 0n || debit !== 0n || credit !== 0n,
  )
  const limit = Math.min(mostLinesOfAccount, Math.ceil(mostLines / Math.max(accounts.length, 1)))
  const lines = await firstLines(db, range, limit)
  return accounts.map((account) => ({
    account_id: account.id,
    account_code: account.code,
    account_name: account.name,
    account_type: reportTypeOf(account),
    opening_balance: onOwnSide(account.opening, account.direction),
    total_debit: toDecimal(account.debit),
    total_credit: toDecimal(account.credit),
    closing_balance: onOwnSide(account.closing, account.direction),
    line_count: account.lines,
    transactions: withBalances((lines.get(account.id) ?? []).slice(0, limit), account.opening, account.direction),
  }))
}

/** The day sums tell on which days an account's first lines lie, so that few more than those are read. */
async function firstLines(db: Db, { start = firstDay, end = lastDay }: Range, limit: number) {
  const { rows } = await db.execute<Line>(sql`
    with reach as materialized (
      select account_id, coalesce(min(day) filter (where passed >= ${limit}), max(day)) as complete_on
      from (
        select account_id, day, sum(sum(lines)) over (partition by account_id order by day) as passed
        from account_day_sums where day between ${start} and ${end} group by account_id, day
      ) days group by account_id having max(passed) > 0
    )
    select ${lineColumns}
    from posted_lines line join reach on reach.account_id = line.account_id and line.day <= reach.complete_on
    where day between ${start} and ${end} order by ${ledgerOrder}`)
  return byAccount(rows)
}
