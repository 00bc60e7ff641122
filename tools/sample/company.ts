import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import { chanceFrom } from '#domain/chance.ts'
import { addDays, addMonths, type Day, firstOfMonth } from '#domain/dates.ts'
import { Books, type SampleVoucher } from './books.ts'
import { keepRoutine } from './routine.ts'
import { openShop, yuan } from './trade.ts'

export const fewestVouchers = 500
const routineVouchers = 200
/** Left for the last day, so that no duty of that day makes the books longer than wanted. */
const kept = 10

/** Spring festival is quiet; June and November bring the big sales of the year. */
const seasons = [0.95, 0.6, 0.95, 0.95, 1, 1.2, 0.9, 0.95, 1.05, 1, 1.45, 1.15]
const weekdays = [0.1, 1, 1, 1, 1, 1, 0.5]

/** The first year of a trading company up to today: the same books for the same count and day. */
export function yearOfBooks(count: number, today: Day): SampleVoucher[] {
  const days = daysUntil(today)
  const busyness = days.map((day, position) => {
    const date = new Date(`${day}T00:00:00Z`)
    const growth = 1 + (0.4 * position) / days.length
    return (seasons[date.getUTCMonth()] ?? 1) * (weekdays[date.getUTCDay()] ?? 1) * growth
  })
  const wholeYear = busyness.reduce((sum, busy) => sum + busy, 0)
  // A company with a hundred times the vouchers has smaller sales, not a hundred times the revenue.
  const revenue = 6_000_000 * Math.cbrt(count / 1000)

  const books = new Books()
  const shop = openShop(books, chanceFrom(count), { revenue, deals: count - routineVouchers })
  const routine = keepRoutine(books, shop, yuan(revenue))
  // Early enough to be posted, and nobody has noticed yet.
  const doublePayment = addDays(today, -25)
  let soFar = 0
  days.forEach((day, position) => {
    if (position === 0) routine.found(day)
    routine.morning(day)
    if (day === doublePayment) shop.collectTwice(day)
    soFar += busyness[position] ?? 0
    const wanted = day === today ? count : Math.round(((count - kept) * soFar) / wholeYear)
    while (books.vouchers.length < wanted) shop.doBusiness(day)
    if (day !== today) routine.evening(day)
  })
  return books.vouchers
}

/** Twelve calendar months, of which today's is the last. */
function daysUntil(today: Day): Day[] {
  const days: Day[] = []
  for (let day = firstOfMonth(addMonths(today, -11)); day <= today; day = addDays(day, 1)) days.push(day)
  return days
}

/** Of ten vouchers of the last weeks, and of four of the last days. */
const lately: VoucherStatus[] = [...Array<VoucherStatus>(8).fill('posted'), 'approved', 'pending_review']
const justNow: VoucherStatus[] = ['posted', 'draft', 'posted', 'pending_review']

/** What the company books by itself is posted at once, or costs would stand there without their sales. */
export function statusOf({ day, kind }: SampleVoucher, position: number, today: Day): VoucherStatus {
  const isClosedYear = day < `${today.slice(0, 4)}-01-01`
  if (isClosedYear || kind !== 'manual' || day < addDays(today, -20)) return 'posted'
  const ways = day < addDays(today, -3) ? lately : justNow
  return ways[position % ways.length] ?? 'draft'
}
