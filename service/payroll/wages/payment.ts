import { and, desc, eq, isNotNull } from 'drizzle-orm'
import { accountingDay, addMonths, type Day, lastOfMonth, monthOf, monthsIn, yearOf } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import type { WageCost } from '#domain/payroll/wages/api.ts'
import { accountFor } from '../../bookkeeping/index.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { balanceOn } from '../../ledgers/index.ts'
import { isOpen } from '../../period/index.ts'
import { books } from '../../period/tables.ts'
import { mayBePaidIn } from '../pay-month.ts'
import { incomePostings, payrollRecords } from '../tables.ts'

/** The last wages that were paid: of which month, and on which day. */
async function lastPaid(db: Db): Promise<{ period: string; day: Day } | undefined> {
  const [last] = await db
    .select({ period: payrollRecords.period, day: vouchers.entryDate })
    .from(payrollRecords)
    .innerJoin(incomePostings, eq(incomePostings.id, payrollRecords.postingId))
    .innerJoin(vouchers, eq(vouchers.id, incomePostings.entryId))
    .where(and(eq(payrollRecords.status, 'posted'), isNotNull(payrollRecords.postingId)))
    .orderBy(desc(payrollRecords.period), desc(vouchers.entryDate))
    .limit(1)
  return last
}

/** How many months after their own the last wages were paid; drafts expect the same. */
export async function usualDelay(db: Db): Promise<number> {
  const last = await lastPaid(db)
  return last ? monthsIn(`${last.period}-01`, last.day) - 1 : 0
}

export const monthAfter = (period: string, delay: number): string => monthOf(addMonths(`${period}-01`, delay))

/** On which day the wages of a month are paid: as usual, or today where that day is closed by now. */
export async function usualPaymentDay(db: Db, period: string, now: Date): Promise<Day> {
  const day = await dayAsBefore(db, period, now)
  const today = accountingDay(now)
  return day < today && !(await isOpen(db, day, now)) ? today : day
}

/** As they were paid last; without any before, on the month's last day or today. */
async function dayAsBefore(db: Db, period: string, now: Date): Promise<Day> {
  const last = await lastPaid(db)
  const end = lastOfMonth(`${period}-01`)
  const today = accountingDay(now)
  if (!last) return monthOf(today) === period ? today : end
  const same = addMonths(last.day, monthsIn(`${last.period}-01`, `${period}-01`) - 1)
  const day = last.day === lastOfMonth(last.day) ? lastOfMonth(same) : same
  // Wages that were paid long after their month say nothing of the next ones.
  return mayBePaidIn(monthOf(day), now) ? day : end
}

/** Where the cost of a month's wages stands when they are paid on this day. */
export async function costOfWages(
  db: Db,
  { period, gross }: { period: string; gross: Cents },
  day: Day,
  now: Date,
): Promise<WageCost> {
  if (monthOf(day) === period) return 'with payment'
  const end = lastOfMonth(`${period}-01`)
  // A year to come is opened with the voucher.
  if (yearOf(end) > yearOf(accountingDay(now)) || (await isOpen(db, end, now))) return 'in its month'
  const [begun] = await db.select().from(books)
  if (!begun || end > begun.openingDate) return 'month closed'
  // Former books have counted it, where they left the company owing it.
  const owed = await balanceOn(db, (await accountFor(db, 'staffWages')).id, day)
  return -owed.balance >= gross ? 'in former books' : 'month closed'
}
