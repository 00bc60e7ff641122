import { sql } from 'drizzle-orm'
import type { AccountType, BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import { codePattern, MoneyRoles } from '#domain/bookkeeping/chart-roles.ts'
import { addDays, type Day } from '#domain/dates.ts'
import type { AccountBalance, ReportAccountType } from '#domain/ledgers/api.ts'
import { type AccountSums, type Books, type BranchSums, branchesOf, sumsIn } from '#domain/ledgers/books.ts'
import { evaluateFormula, type StatementAmounts, type StatementFormula } from '#domain/ledgers/statement-lines.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'

export interface Range {
  start?: Day | undefined
  end?: Day | undefined
}

export const firstDay = '0001-01-01'
export const lastDay = '9999-12-31'

interface Row extends Record<string, unknown> {
  id: string
  code: string
  name: string
  type: AccountType
  direction: BalanceDirection
  entered: string | null
  yearDebit: string | null
  yearCredit: string | null
  openingDay: Day | null
  day: Day | null
  debit: string
  credit: string
  transferred: string
  lines: number
}

/** Of the accounts themselves, or of the cash that moved for them. */
const sources = {
  accounts: {
    sums: sql`select account_id, day, kind, debit, credit, lines from account_day_sums`,
    entered: sql`true`,
  },
  cash: {
    sums: sql`select account_id, day, 'normal' as kind, received as debit, paid as credit, 0 as lines from cash_day_sums`,
    entered: sql`a.code ~ ${codePattern(...MoneyRoles)}`,
  },
}

/** The books as far as these ranges need them, read at once: what is posted meanwhile stands in all of them or in none. */
export async function readBooks(
  db: Db,
  ranges: readonly Required<Range>[],
  source: keyof typeof sources = 'accounts',
): Promise<Books> {
  const last =
    ranges
      .map(({ end }) => end)
      .sort()
      .at(-1) ?? lastDay
  const cuts = [...new Set([firstDay, ...ranges.flatMap(({ start, end }) => [start, dayAfter(end)])])].sort()
  const days = sql`${`{${cuts.join()}}`}::date[]`
  const { sums, entered } = sources[source]
  const { rows } = await db.execute<Row>(sql`
    select a.id, a.code, a.name, a.account_type as type, a.balance_direction as direction,
      case when ${entered} then o.debit - o.credit end as entered, books.opening_date as "openingDay",
      o.year_debit as "yearDebit", o.year_credit as "yearCredit",
      (${days})[m.part] as day, m.debit, m.credit, m.transferred, m.lines
    from accounts a
    left join books on true
    left join opening_balances o on o.account_id = a.id
    left join (
      select account_id, width_bucket(day, ${days}) as part, sum(debit) as debit, sum(credit) as credit,
        coalesce(sum(debit - credit) filter (where kind = 'closing'), 0) as transferred, sum(lines)::int as lines
      from (${sums}) sums where day <= ${last} group by 1, 2
    ) m on m.account_id = a.id
    order by a.code`)
  const accounts = new Map(
    rows.map(({ id, code, name, type, direction, entered: held, yearDebit, yearCredit }) => [
      id,
      {
        ...{ id, code, name, type, direction },
        entered: held === null ? undefined : BigInt(held),
        movedBefore: yearDebit && yearCredit ? { debit: BigInt(yearDebit), credit: BigInt(yearCredit) } : undefined,
      },
    ]),
  )
  const movements = rows.flatMap(({ id, day, debit, credit, transferred, lines }) =>
    day
      ? { accountId: id, day, debit: BigInt(debit), credit: BigInt(credit), transferred: BigInt(transferred), lines }
      : [],
  )
  return { openingDay: rows[0]?.openingDay ?? undefined, accounts: [...accounts.values()], movements }
}

const dayAfter = (day: Day): Day => (day === lastDay ? lastDay : addDays(day, 1))

/** Every account that ever held or moved anything up to the end of the range, by code. Parents without their children. */
export async function accountSums(db: Db, { start = firstDay, end = lastDay }: Range): Promise<AccountSums[]> {
  const range = { start, end }
  return sumsIn(await readBooks(db, [range]), range)
}

/** The accounts as ledgers show them, each with those below it. `pick` takes some, and may change them before. */
export async function branchSums(
  db: Db,
  { start = firstDay, end = lastDay }: Range,
  pick: (sums: AccountSums[]) => BranchSums[] = (sums) => sums,
): Promise<BranchSums[]> {
  const range = { start, end }
  const books = await readBooks(db, [range])
  return branchesOf(pick(sumsIn(books, range)), books.accounts)
}

/** Reports know revenue and expense where the chart knows profit and loss accounts and cost accounts. */
export const reportTypeOf = ({ type, direction }: Pick<AccountSums, 'type' | 'direction'>): ReportAccountType => {
  if (type === 'cost') return 'expense'
  if (type !== 'profit_loss') return type
  return direction === 'credit' ? 'revenue' : 'expense'
}

/** As people read it: positive on the account's own side. */
export const onOwnSide = (amount: Cents, direction: BalanceDirection): string =>
  toDecimal(direction === 'debit' ? amount : -amount)

export async function accountBalances(db: Db, range: Range, type?: ReportAccountType): Promise<AccountBalance[]> {
  const sums = await branchSums(db, range)
  return sums
    .map((account) => ({
      account_id: account.id,
      account_code: account.code,
      account_name: account.name,
      account_type: reportTypeOf(account),
      balance_direction: account.direction,
      opening_balance: onOwnSide(account.opening, account.direction),
      total_debit: toDecimal(account.debit),
      total_credit: toDecimal(account.credit),
      balance: onOwnSide(account.closing, account.direction),
    }))
    .filter(({ account_type }) => !type || account_type === type)
}

/** The lines of a statement, and what each is made of, from a table of formulas. */
export async function statementLines<Key extends string>(
  db: Db,
  formulas: Record<Key, StatementFormula>,
  range: Range,
): Promise<Record<Key, StatementAmounts>> {
  const sums = await accountSums(db, range)
  const lines = Object.entries<StatementFormula>(formulas).map(([key, formula]) => [
    key,
    evaluateFormula(formula, sums),
  ])
  return Object.fromEntries(lines) as Record<Key, StatementAmounts>
}
