import { sql } from 'drizzle-orm'
import { MoneyRoles, plays } from '#domain/bookkeeping/chart-roles.ts'
import type { DailyTrendPoint } from '#domain/dashboard/api.ts'
import {
  addDays,
  addMonths,
  type Day,
  firstOfMonth,
  firstOfYear,
  lastOfMonth,
  monthOf,
  monthsBetween,
  monthsIn,
} from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import { type AccountSums, heldBySide, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { knowIncomeOf, knowStartOf } from '#domain/ledgers/old-books.ts'
import { incomeAccounts, incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { type Cents, sumOf, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { accountSums, readBooks } from '../ledgers/index.ts'
import { books } from '../period/tables.ts'
import { salesIn } from '../tax/index.ts'

/** What a stretch of days has brought. Everything that the home page tells of income comes from here. */
function incomeOf(sums: readonly AccountSums[]) {
  const { revenue, costOfSales, sellingExpenses, adminExpenses, financialExpenses, netProfit } = incomeFigures(sums)
  return {
    revenue,
    expenses: costOfSales + sellingExpenses + adminExpenses + financialExpenses,
    gross: revenue - costOfSales,
    net: netProfit,
  }
}

/** A month up to a day, and as much of the month before; a whole month is compared with a whole one. */
function stretchesTo(day: Day): { current: Range; before: Range } {
  const sameDay = addMonths(day, -1)
  return {
    current: { start: firstOfMonth(day), end: day },
    before: { start: firstOfMonth(sameDay), end: day === lastOfMonth(day) ? lastOfMonth(sameDay) : sameDay },
  }
}

/** One decimal, as people read it; null where there is nothing to compare with. */
export const percentOf = (part: Cents | number, whole: Cents | number): number | null =>
  Number(whole) === 0 ? null : Math.round((Number(part) / Math.abs(Number(whole))) * 1000) / 10

const changeFrom = (before: Cents, now: Cents): number | null => percentOf(now - before, before)

/**
 * A month as its last day or today shows it. Its income is that of the whole month, as the income statement tells it:
 * wages and depreciation may be booked ahead, with its last day.
 */
export async function monthFigures(db: Db, day: Day) {
  const month = { start: firstOfMonth(day), end: lastOfMonth(day) }
  const { current, before } = stretchesTo(day)
  const found = await readBooks(db, [before, current, month])
  const sums = sumsIn(found, current)
  const money = sums.filter((account) => plays(account, ...MoneyRoles))
  const cash = sumOf(money.map(({ closing }) => closing))
  const cashBefore = sumOf(money.map(({ opening }) => opening))
  // Else every company would have lost all its sales on the first of a month.
  const hasBegun = sums.some(({ lines }) => lines > 0)
  return {
    ...incomeOf(sumsIn(found, month)),
    revenueChange:
      hasBegun && knowIncomeOf(found, before)
        ? changeFrom(incomeOf(sumsIn(found, before)).revenue, incomeOf(sums).revenue)
        : null,
    cash,
    cashChange: hasBegun && knowStartOf(found, current) ? changeFrom(cashBefore, cash) : null,
    lastPayment: await lastPaymentOn(db, money, day),
    /** The accounts on which there is money. */
    purses: money.filter(({ closing }) => closing !== 0n),
    receivables: heldBySide(sums, 'receivables'),
    payables: heldBySide(sums, 'payables'),
  }
}

async function lastPaymentOn(db: Db, money: readonly AccountSums[], day: Day): Promise<Day | null> {
  const ids = money.map(({ id }) => id)
  const { rows } = await db.execute<{ last: Day | null }>(sql`select max(day) as last from account_day_sums
    where account_id = any(${sql.param(ids)}::uuid[]) and lines > 0 and day <= ${day}`)
  return rows[0]?.last ?? null
}

/** Each of the last days by itself, the oldest first. */
export async function dailyFigures(db: Db, count: number, today: Day): Promise<DailyTrendPoint[]> {
  const days = Array.from({ length: count }, (_, place) => addDays(today, place + 1 - count))
  const found = await readBooks(
    db,
    days.map((day) => ({ start: day, end: day })),
  )
  const movements = groupBy(found.movements, ({ day }) => day)
  return days.map((date) => {
    const ofDay = { ...found, movements: movements.get(date) ?? [] }
    const { revenue, expenses } = incomeOf(sumsIn(ofDay, { start: date, end: date }))
    return { date, revenue: toDecimal(revenue), expenses: toDecimal(expenses) }
  })
}

/** What books that began within a year brought along of its sales: one amount for all the months since January. */
async function salesBroughtAlong(db: Db): Promise<(Range & { sales: Cents }) | undefined> {
  const [begun] = await db.select().from(books)
  if (!begun) return undefined
  const days = { start: firstOfYear(begun.openingDate), end: begun.openingDate }
  const sales = incomeOf(sumsIn(await readBooks(db, [days]), days)).revenue
  return sales === 0n ? undefined : { ...days, sales }
}

const shareOf = ({ start, end, sales }: Range & { sales: Cents }, months: number): Cents =>
  (sales * BigInt(months)) / BigInt(monthsIn(start, end))

/**
 * What was sold in the twelve calendar months up to that of a day. What the books brought along counts by itself only as
 * long as the twelve months hold all of it: later on, as many of its months count as still lie in them.
 */
export async function salesOfTwelveMonths(db: Db, day: Day): Promise<Cents> {
  const months = { start: firstOfMonth(addMonths(firstOfMonth(day), -11)), end: lastOfMonth(day) }
  const old = await salesBroughtAlong(db)
  const isDivided = old && old.start < months.start && months.start <= old.end
  if (!isDivided) return (await salesIn(db, months)).total
  const since = await salesIn(db, { start: addDays(old.end, 1), end: months.end })
  return since.total + shareOf(old, monthsIn(months.start, old.end))
}

interface TwelveMonths {
  /** The last of them. */
  month: string
  sales: Cents
}

/** What the books tell of every twelve calendar months up to a day, the earliest first; old books by the month on average. */
export async function everyTwelveMonths(db: Db, day: Day): Promise<TwelveMonths[]> {
  const old = await salesBroughtAlong(db)
  const known = await revenueByMonth(db, day)
  const first = old ? monthOf(old.start) : [...known.keys()].sort()[0]
  const months = first ? monthsBetween(first, monthOf(day)) : []
  return months.map((month, place) => {
    const twelve = months.slice(Math.max(0, place - 11), place + 1)
    const sinceBegin = sumOf(twelve.map((one) => known.get(one) ?? 0n))
    const before = old ? shareOf(old, twelve.filter((one) => one <= monthOf(old.end)).length) : 0n
    return { month, sales: sinceBegin + before }
  })
}

async function revenueByMonth(db: Db, day: Day): Promise<Map<string, Cents>> {
  const accounts = incomeAccounts(await accountSums(db, { end: day }))('revenue').map(({ id }) => id)
  const { rows } = await db.execute<{ month: string; sold: string }>(sql`
    select to_char(day, 'YYYY-MM') as month, sum(credit - debit)::text as sold from account_day_sums
    where account_id = any(${sql.param(accounts)}::uuid[]) and kind = 'normal' and day <= ${day} group by 1`)
  return new Map(rows.map(({ month, sold }) => [month, BigInt(sold)]))
}
