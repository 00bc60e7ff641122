/*
 * Splits what one account moved by a dimension, either into totals for each item or into single
 * lines with a running net. Both ways begin by finding the account by its code and answer with
 * missingAccount when there is none. The ledger asks for at most mostAuxiliaryLines lines but
 * takes its totals from sums over the whole range, so the totals can be larger than the lines
 * shown add up to.
 */
import { type SQL, sql } from 'drizzle-orm'
import type { AccountType, BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import type { Day } from '#domain/dates.ts'
import type { Dimension } from '#domain/dimensions/api.ts'
import {
  type AuxiliaryLedgerResult,
  type AuxiliarySummaryResult,
  mostAuxiliaryLines,
} from '#domain/ledgers/auxiliary.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { firstDay, lastDay, onOwnSide, type Range } from './balances.ts'
import { dimensionColumns, movementsOf, sumsByDimension } from './dimension-sums.ts'
import { family, linesOf, missingAccount, withBalances } from './lines.ts'

interface Account extends Record<string, unknown> {
  id: string
  code: string
  name: string
  type: AccountType
  direction: BalanceDirection
}

async function accountOf(db: Db, code: string): Promise<Account | undefined> {
  const { rows } = await db.execute<Account>(
    sql`select id, code, name, account_type as type, balance_direction as direction from accounts where code = ${code}`,
  )
  return rows[0]
}

/** What each department, project or partner moved, and at the end what names none. */
export async function auxiliarySummary(
  db: Db,
  code: string,
  dimension: Dimension,
  range: Range,
): Promise<AuxiliarySummaryResult> {
  const account = await accountOf(db, code)
  if (!account) return missingAccount(code)
  const sums = await sumsByDimension(db, account, dimension, range)
  // On a credit account a debit of 3000n and a credit of 10000n differ by -7000n, which onOwnSide
  // turns round, so the net reads as positive.
  return {
    success: true,
    items: sums.map(({ id, name, debit, credit, lines }) => ({
      auxiliary_id: id,
      auxiliary_name: name ?? '未指定',
      total_debit: toDecimal(debit),
      total_credit: toDecimal(credit),
      total_net: onOwnSide(debit - credit, account.direction),
      transaction_count: lines,
    })),
  }
}

interface Asked {
  dimension: Dimension
  /** Of all items without it. */
  itemId?: string | null | undefined
}

/** The first lines with their running net, and the totals of all. */
export async function auxiliaryLedger(
  db: Db,
  code: string,
  { dimension, itemId }: Asked,
  range: Range,
): Promise<AuxiliaryLedgerResult> {
  const account = await accountOf(db, code)
  if (!account) return missingAccount(code)
  const ofItem: SQL = itemId ? sql`and ${dimensionColumns[dimension].column} = ${itemId}` : sql``
  const where = sql`${movementsOf(account)} ${ofItem}`
  // The day sums count the lines of all items together. For a single item they could name a day
  // before enough of its own lines have passed, so its range keeps its end.
  const end = itemId ? range.end : await dayOfLastShown(db, code, range)
  const [lines, sums] = await Promise.all([
    linesOf(db, where, { ...range, end }, mostAuxiliaryLines),
    sumsByDimension(db, account, dimension, range),
  ])
  // An item without sums leaves an empty list, and the totals below are then zero.
  const counted = itemId ? sums.filter(({ id }) => id === itemId) : sums
  // The running net starts at 0n, so it tells what moved within the range, without an opening
  // balance.
  return {
    success: true,
    account: { code: account.code, name: account.name },
    data: withBalances(lines, 0n, account.direction).map(({ entry_date, balance, ...line }) => ({
      ...line,
      date: entry_date,
      net_amount: balance,
    })),
    summary: {
      total_debit: toDecimal(counted.reduce((sum, { debit }) => sum + debit, 0n)),
      total_credit: toDecimal(counted.reduce((sum, { credit }) => sum + credit, 0n)),
      count: counted.reduce((count, { lines }) => count + lines, 0),
    },
  }
}

/** The sums of each day tell by when there are as many lines as are shown, so that later ones needn't be read. */
async function dayOfLastShown(db: Db, code: string, { start = firstDay, end = lastDay }: Range): Promise<Day> {
  // With a limit of 500 and days of 300, 150 and 100 lines, passed is 300, 450 and 550, so the
  // third day is the answer.
  const { rows } = await db.execute<{ day: Day | null }>(sql`
    select min(day) as day from (
      select day, sum(sum(lines)) over (order by day) as passed from account_day_sums
      where kind = 'normal' and account_id = ${family(code)} and day between ${start} and ${end} group by day
    ) days where passed >= ${mostAuxiliaryLines}`)
  // When the limit is not reached, min gives null and the end of the range stands.
  return rows[0]?.day ?? end
}
