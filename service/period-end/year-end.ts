/*
 * Closes a year for good: checks what is still undone, posts one voucher that carries the year's
 * profit to undistributed profit, locks the year and founds the next. closeYear holds the periods
 * first, so that what unmet and profitOf read stays true until the voucher is written. Nothing is
 * posted unless unmet comes back empty.
 */
import { and, eq, gt } from 'drizzle-orm'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { sumsIn } from '#domain/ledgers/books.ts'
import { formatAmount, sumOf } from '#domain/money.ts'
import { stillThereOf } from '#domain/period-end/transfer.ts'
import { beginningOf } from '#domain/text.ts'
import { type Author, accountFor, type OwnLine, postAtOnce } from '../bookkeeping/index.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { readBooks } from '../ledgers/index.ts'
import {
  assertNotLocked,
  failedBlockers,
  foundYears,
  holdPeriods,
  holdYear,
  lockYear,
  nameOfPeriod,
  type PeriodRow,
  periodsToClose,
  readCalendar,
} from '../period/index.ts'
import { leftOn } from './transfer.ts'

const longestMessage = 200
/**
 * Marks the vouchers written here. profitOf finds those of later years by it, and transfer.ts,
 * which looks for vouchers without an origin, leaves them out.
 */
const originType = 'accounting_period'

/** Everything that still has to be done before the year can be locked for good. */
async function unmet(db: Db, year: PeriodRow, now: Date): Promise<string[]> {
  const open = (await periodsToClose(db, now)).filter((period) => period.year === year.year)
  const [first] = open
  const left = await leftOn(db, year.endDate)
  // A transfer takes the period whose turn it is, which may be one of the next year by now.
  const last = first
    ? undefined
    : (await readCalendar(db, now)).smallest.findLast((period) => period.year === year.year)
  const remedy = last ? `请重新开启${nameOfPeriod(last)}，执行损益结转后再结账` : '请先执行损益结转'
  // The count includes the period named: with three open, the first is named and the message says
  // 3.
  return [
    ...(first ? [`${nameOfPeriod(first)}${open.length > 1 ? `等 ${open.length} 个期间` : ''}未结账`] : []),
    ...(left.length > 0 ? [`${left.length} 个损益科目尚未结转，${remedy}`] : []),
    ...(await failedBlockers(db, year, now)).map(({ message }) => message),
  ]
}

/** What the year's profit still holds on its last day. Ends of later years may have taken it along. */
async function profitOf(db: Db, { endDate }: PeriodRow): Promise<OwnLine[]> {
  const later = await db
    .select({ day: vouchers.entryDate })
    .from(vouchers)
    .where(and(eq(vouchers.originType, originType), gt(vouchers.entryDate, endDate)))
  // Each range is a single day because only closing balances are read. The year's own end comes
  // first, which puts its balance ahead of the later ones for stillThereOf.
  const ranges = [endDate, ...later.map(({ day }) => day)].map((end) => ({ start: end, end }))
  const books = await readBooks(db, ranges)
  const balances = ranges.map((range) => new Map(sumsIn(books, range).map(({ id, closing }) => [id, closing])))
  return books.accounts
    .filter((account) => plays(account, 'yearProfit'))
    .map(({ id }) => ({ accountId: id, amount: stillThereOf(balances.map((held) => held.get(id) ?? 0n)) }))
    .filter(({ amount }) => amount !== 0n)
}

/** Moves the year's profit to what is retained, locks the year for good and founds the next one. */
export async function closeYear(db: Db, author: Author, wanted: number, now: Date): Promise<string> {
  await holdPeriods(db)
  const year = await holdYear(db, wanted)
  // A repeated request is answered, not refused, and writes no second voucher.
  if (year.status === 'locked') return `${wanted}年度已完成结转并锁定，无需重复执行`
  const reasons = await unmet(db, year, now)
  if (reasons.length > 0) {
    const message = `暂不能结转${wanted}年度：${reasons.join('；')}`
    throw refuse(409, 'YEAR_NOT_READY', beginningOf(message, longestMessage))
  }
  const profit = await profitOf(db, year)
  const amount = -sumOf(profit.map((line) => line.amount))
  let told = '本年利润无余额，无需结转'
  if (profit.length > 0) {
    // unmet let nothing open through, so December is normally closed here and assertOpen would
    // refuse.
    await assertNotLocked(db, year.endDate, now)
    const retained = await accountFor(db, 'undistributedProfit')
    const lines = [
      ...profit.map((line) => ({ ...line, amount: -line.amount })),
      { accountId: retained.id, amount: -amount },
    ]
    const voucher = {
      date: year.endDate,
      description: `结转${wanted}年度本年利润`,
      lines,
      voucherType: 'closing' as const,
    }
    const written = await postAtOnce(db, author, { ...voucher, origin: { type: originType, id: year.id } }, now)
    told = `本年利润 ${formatAmount(amount, await bookCurrencyOf(db))} 已转入利润分配，凭证号 ${written.entry_number}`
  }
  // After the voucher, since a locked year takes none.
  await lockYear(db, wanted, author.userId, now)
  await foundYears(db, author.workspaceId, [wanted + 1], now)
  return `${wanted}年度结转完成：${told}`
}
