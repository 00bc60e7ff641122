import { sql } from 'drizzle-orm'
import { codesAbove } from '#domain/bookkeeping/accounts.ts'
import type { GeneralLedgerAccount } from '#domain/ledgers/api.ts'
import type { BranchSums } from '#domain/ledgers/books.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { plannedAnew } from '../core/database/query-plans.ts'
import { branchSums, firstDay, lastDay, onOwnSide, type Range, reportTypeOf } from './balances.ts'
import { type Line, ledgerOrder, lineColumns, withBalances } from './lines.ts'

const mostLinesOfAccount = 200
const mostLines = 20_000

/** Every account that held or moved something, each with those below it: whole totals and the first of its lines. */
export async function generalLedger(db: Db, range: Range): Promise<GeneralLedgerAccount[]> {
  const accounts = await branchSums(db, range, (sums) =>
    sums.filter(({ opening, debit, credit }) => opening !== 0n || debit !== 0n || credit !== 0n),
  )
  const limit = Math.min(mostLinesOfAccount, Math.ceil(mostLines / Math.max(accounts.length, 1)))
  const lines = byBranch(await firstLines(db, range, limit), accounts, limit)
  return accounts.map((account) => ({
    account_id: account.id,
    account_code: account.code,
    account_name: account.name,
    account_type: reportTypeOf(account),
    balance_direction: account.direction,
    opening_balance: onOwnSide(account.opening, account.direction),
    total_debit: toDecimal(account.debit),
    total_credit: toDecimal(account.credit),
    closing_balance: onOwnSide(account.closing, account.direction),
    line_count: account.lines,
    transactions: withBalances(lines.get(account.code) ?? [], account.opening, account.direction),
  }))
}

/** The first lines of each account and those below it, by code. */
function byBranch(lines: readonly Line[], accounts: readonly BranchSums[], limit: number): Map<string, Line[]> {
  const codes = new Map(accounts.map(({ id, code }) => [id, codesAbove(code)]))
  const branches = new Map(accounts.map(({ code }): [string, Line[]] => [code, []]))
  for (const line of lines) {
    for (const code of codes.get(line.account_id) ?? []) {
      const branch = branches.get(code)
      if (branch && branch.length < limit) branch.push(line)
    }
  }
  return branches
}

/**
 * The day sums tell on which days an account's first lines lie, so that few more than those are read: day by day for busy
 * accounts, account by account for the others.
 */
async function firstLines(db: Db, { start = firstDay, end = lastDay }: Range, limit: number) {
  const { rows } = await db.execute<Line>(sql`
    with ${plannedAnew} reach as materialized (
      select account_id, coalesce(min(day) filter (where passed >= ${limit}), max(day)) as complete_on,
        max(passed) * 365 > ${limit * 20} * max(span) as is_busy
      from (
        select account_id, day, sum(sum(lines)) over (partition by account_id order by day) as passed,
          max(day) over () - min(day) over () + 1 as span
        from account_day_sums where day between ${start} and ${end} group by account_id, day
      ) days group by account_id having max(passed) > 0
    )
    select ${lineColumns} from (
      select line.* from posted_lines line
      join reach on reach.account_id = line.account_id and line.day between ${start} and reach.complete_on
      where not is_busy
      union all
      select line.* from posted_lines line
      join reach on reach.account_id = line.account_id and line.day between ${start} and reach.complete_on
      where is_busy and entry_id = any(array(
        select id from journal_entries
        where entry_date between ${start} and (select max(complete_on) from reach where is_busy)
      ))
    ) line order by ${ledgerOrder}`)
  return rows
}
