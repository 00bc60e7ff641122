/*
 * Tells what accounts held and how they moved, as a ledger in pages or as balances at the end of a
 * day. Balances start from opening balances and day sums; single lines are read only for the days
 * that a page touches and for foreign currencies. Inside, amounts are bigint cents, debit minus
 * credit, and the ledger turns them to the account's own side only for its answer.
 */
import { sql } from 'drizzle-orm'
import type { BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import { addDays, type Day } from '#domain/dates.ts'
import type { AccountLedgerPage } from '#domain/ledgers/api.ts'
import { type Cents, sumOf, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { firstDay, lastDay, onOwnSide, type Range } from './balances.ts'
import { family, linesOf, withBalances } from './lines.ts'

interface Account extends Record<string, unknown> {
  id: string
  code: string
  name: string
  direction: BalanceDirection
  /** Before the day asked for. */
  held: string
}

/**
 * `held` is the opening balance plus all that moved before `day`, without the day itself. An id
 * that finds no account ends in a refusal.
 */
async function accountBefore(db: Db, id: string, day: Day): Promise<Account> {
  // Refers to the alias `account` in the query below, so the code need not be read beforehand.
  const all = family(sql`account.code`)
  const { rows } = await db.execute<Account>(sql`
    select id, code, name, balance_direction as direction,
      (select coalesce(sum(debit - credit), 0) from opening_balances where account_id = ${all})
      + (select coalesce(sum(debit - credit), 0) from account_day_sums where account_id = ${all} and day < ${day}) as held
    from accounts account where id = ${existingId(id, '科目')}`)
  const [account] = rows
  if (!account) throw notFound('科目')
  return account
}

/**
 * The sums arrive as strings and become bigint, so no cents are lost to rounding.
 */
interface DaySum extends Record<string, unknown> {
  day: Day
  debit: string
  credit: string
  lines: number
}

interface Wanted extends Range {
  page: number
  pageSize: number
}

/**
 * One account's lines with the balance after each. The day sums tell where a page begins and what stood before it. A
 * page beyond the end is the last one: an empty one would read as an empty account.
 */
export async function accountLedger(
  db: Db,
  accountId: string,
  { start = firstDay, end = lastDay, page: wantedPage, pageSize }: Wanted,
): Promise<AccountLedgerPage> {
  const account = await accountBefore(db, accountId, start)
  const { direction } = account
  const opening = BigInt(account.held)
  // Several accounts of the family may have moved on one day, so their sums are added up.
  // `daysOfPage` depends on the days being in order.
  const { rows } = await db.execute<DaySum>(sql`
    select day, sum(debit) as debit, sum(credit) as credit, sum(lines)::int as lines from account_day_sums
    where account_id = ${family(account.code)} and day between ${start} and ${end}
    group by day having sum(lines) > 0 order by day`)
  const days = rows.map(({ day, debit, credit, lines }) => ({
    day,
    debit: BigInt(debit),
    credit: BigInt(credit),
    lines,
  }))
  const total = days.reduce((sum, { lines }) => sum + lines, 0)
  const debit = sumOf(days.map((day) => day.debit))
  const credit = sumOf(days.map((day) => day.credit))
  const pages = Math.ceil(total / pageSize)
  // With 45 lines at 20 a page there are 3 pages, and asking for page 9 gives page 3. Without any
  // lines the page is 1 of 0.
  const page = Math.min(wantedPage, Math.max(pages, 1))
  const part = daysOfPage(days, (page - 1) * pageSize, pageSize)
  // Whole days are fetched, so lines of the neighbouring pages may come along at both ends.
  const lines = part
    ? await linesOf(db, sql`account_id = ${family(account.code)}`, { start: part.first, end: part.last })
    : []
  // Balances are worked out before the page is cut out: the lines passed over on the first day
  // still count towards those after them.
  const entries = withBalances(lines, opening + (part?.moved ?? 0n), direction)
  return {
    account: { id: account.id, code: account.code, name: account.name },
    summary: {
      opening_balance: onOwnSide(opening, direction),
      total_debit: toDecimal(debit),
      total_credit: toDecimal(credit),
      closing_balance: onOwnSide(opening + debit - credit, direction),
      balance_direction: direction,
    },
    entries: entries.slice(part?.skip, (part?.skip ?? 0) + pageSize),
    pagination: { total, page, total_pages: pages },
  }
}

interface DayTotal {
  day: Day
  debit: Cents
  credit: Cents
  lines: number
}

/** The days that hold the lines from `offset` on, what the days before them moved, and how many lines to pass over. */
function daysOfPage(days: DayTotal[], offset: number, pageSize: number) {
  let seen = 0
  let moved = 0n
  let first: { day: Day; skip: number; moved: Cents } | undefined
  for (const { day, debit, credit, lines } of days) {
    // Stands before the two additions, because `skip` and `moved` count earlier days only.
    if (!first && seen + lines > offset) first = { day, skip: offset - seen, moved }
    seen += lines
    moved += debit - credit
    if (first && seen >= offset + pageSize) return { ...first, first: first.day, last: day }
  }
  // Reached when the last page isn't full, which then runs to the last day, or when no day holds
  // the offset, which gives undefined.
  return first && { ...first, first: first.day, last: days.at(-1)?.day ?? first.day }
}

/** What one account held at the end of a day, debit above zero, and the same in each foreign currency booked on it. */
export async function balanceOn(
  db: Db,
  accountId: string,
  day: Day,
): Promise<{ balance: Cents; currencies: Record<string, Cents> }> {
  // `accountBefore` leaves out the day it is given, so the next day is passed to include this one.
  const { code, held } = await accountBefore(db, accountId, addDays(day, 1))
  const { rows } = await db.execute<{ currency: string; balance: string }>(sql`
    select transaction_currency as currency, sum(transaction_debit - transaction_credit) as balance from posted_lines
    where transaction_currency is not null and day <= ${day} and account_id = ${family(code)} group by 1`)
  return {
    balance: BigInt(held),
    currencies: Object.fromEntries(rows.map(({ currency, balance }) => [currency, BigInt(balance)])),
  }
}

export interface OwnBalance {
  balance: Cents
  currencies: Record<string, Cents>
}

/**
 * Like `balanceOn`, for several accounts and without those below them. Currencies stand on the single lines, so only
 * the accounts that are `foreign` are asked for theirs.
 */
export async function ownBalancesOn(
  db: Db,
  accountIds: readonly string[],
  foreign: readonly string[],
  day: Day,
): Promise<Map<string, OwnBalance>> {
  const ids = sql`any(${sql.param(accountIds)}::uuid[])`
  // Both kinds of balance come in one result: a row without a currency holds the balance in the
  // books, the others one currency each.
  const { rows } = await db.execute<{ account: string; currency: string | null; balance: string }>(sql`
    select account_id as account, null as currency, sum(debit - credit) as balance from (
      select account_id, debit, credit from opening_balances where account_id = ${ids}
      union all
      select account_id, debit, credit from account_day_sums where account_id = ${ids} and day <= ${day}
    ) held group by 1
    union all
    select account_id, transaction_currency, sum(transaction_debit - transaction_credit) from posted_lines
    where transaction_currency is not null and day <= ${day}
      and account_id = any(${sql.param(foreign)}::uuid[]) group by 1, 2`)
  // Accounts without any rows keep this zero, so the map has an entry for every id asked for.
  const balances = new Map(accountIds.map((id): [string, OwnBalance] => [id, { balance: 0n, currencies: {} }]))
  for (const { account, currency, balance } of rows) {
    // An id that stands only in `foreign` has no entry here, and its rows are passed over.
    const own = balances.get(account)
    if (own && currency) own.currencies[currency] = BigInt(balance)
    else if (own) own.balance = BigInt(balance)
  }
  return balances
}
