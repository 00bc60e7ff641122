import { and, asc, between, desc, eq, gt, isNull, lte, sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import { type Left, leftToTransfer } from '#domain/period-end/transfer.ts'
import { type Author, accountFor, type OwnLine, postAtOnce } from '../bookkeeping/index.ts'
import { accounts, voucherLines, vouchers } from '../bookkeeping/tables.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { readBooks } from '../ledgers/index.ts'
import { assertOpen, findPeriod, holdYear, nameOfPeriod, type PeriodRow, periodToClose } from '../period/index.ts'

/** Those of profit; what ends a year has the year for its origin. */
const isTransfer = and(eq(vouchers.voucherType, 'closing'), eq(vouchers.status, 'posted'), isNull(vouchers.originId))

/** What income and costs still hold at the end of a period. */
export async function leftOn(db: Db, end: Day): Promise<Left[]> {
  const year = end.slice(0, 4)
  const later = await db
    .selectDistinct({ day: vouchers.entryDate })
    .from(vouchers)
    .where(and(isTransfer, gt(vouchers.entryDate, end), lte(vouchers.entryDate, `${year}-12-31`)))
  const days = later.map(({ day }) => day)
  const ranges = [end, ...days].map((day) => ({ start: `${year}-01-01`, end: day }))
  return leftToTransfer(await readBooks(db, ranges), end, days)
}

/** A voucher that took income and costs over to the year's profit. */
interface Moved {
  id: string
  entryNumber: string
  /** Names the period. */
  description: string
  /** A loss below zero. */
  profit: Cents
}

/** The one that took along what the period had, or the last before it. */
async function lastTransfer(db: Db, end: Day): Promise<Moved | undefined> {
  const year = end.slice(0, 4)
  const { id, entryDate, createdAt } = vouchers
  const [found] = await db
    .select({ id: vouchers.id, entryNumber: vouchers.entryNumber, description: vouchers.description })
    .from(vouchers)
    .where(and(isTransfer, between(entryDate, `${year}-01-01`, `${year}-12-31`)))
    .orderBy(asc(sql`${entryDate} < ${end}`), asc(sql`abs(${entryDate} - ${end}::date)`), desc(createdAt), desc(id))
    .limit(1)
  return found && { ...found, profit: await profitMovedBy(db, found.id) }
}

async function profitMovedBy(db: Db, entryId: string): Promise<Cents> {
  const [moved] = await db
    .select({ profit: sql<string>`coalesce(sum(${voucherLines.debit} - ${voucherLines.credit}), 0)` })
    .from(voucherLines)
    .innerJoin(accounts, eq(accounts.id, voucherLines.accountId))
    .where(and(eq(voucherLines.entryId, entryId), eq(accounts.accountType, 'profit_loss')))
  return BigInt(moved?.profit ?? 0)
}

async function periodOf(db: Db, id: string | undefined, now: Date): Promise<PeriodRow> {
  if (!id) {
    const next = await periodToClose(db, now)
    if (next) return next
    throw refuse(409, 'PERIOD_MISSING', '没有可结转的开放期间，请先重新开启需要更正的期间')
  }
  const period = await findPeriod(db, id)
  if (period.startDate <= (await companyDay(db, now))) return period
  throw refuse(409, 'PERIOD_IN_FUTURE', `${nameOfPeriod(period)}尚未开始，没有可结转的损益`)
}

export interface Transfer {
  period: PeriodRow
  /** The one that did it, now or earlier; undefined where the year has never had anything to transfer. */
  moved: Moved | undefined
  isNew: boolean
}

/**
 * Moves what the period's income and costs still hold to the year's profit. Of two who ask at the same time, also for
 * two months, the second finds what the first has left.
 */
export async function transferProfit(
  db: Db,
  author: Author,
  periodId: string | undefined,
  now: Date,
): Promise<Transfer> {
  const period = await periodOf(db, periodId, now)
  await holdYear(db, period.year)
  const { endDate: date } = period
  const left = await leftOn(db, date)
  if (left.length === 0) return { period, moved: await lastTransfer(db, date), isNew: false }
  await assertOpen(db, date, now)
  const sumFor = (isOfEarlierYears: boolean) =>
    sumOf(left.filter(({ account }) => account.isOfEarlierYears === isOfEarlierYears).map(({ amount }) => amount))
  const lines: OwnLine[] = left.map(({ account, amount }) => ({ accountId: account.id, amount: -amount }))
  const [profit, correction] = [sumFor(false), sumFor(true)]
  if (profit !== 0n) lines.push({ accountId: (await accountFor(db, 'yearProfit')).id, amount: profit })
  if (correction !== 0n) lines.push({ accountId: (await accountFor(db, 'undistributedProfit')).id, amount: correction })
  const description = `结转${nameOfPeriod(period)}损益`
  const voucher = await postAtOnce(db, author, { date, description, lines, voucherType: 'closing' }, now)
  const { id, entry_number: entryNumber } = voucher
  return { period, moved: { id, entryNumber, description, profit: -profit - correction }, isNew: true }
}
