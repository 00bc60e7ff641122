/*
 * Gathers the dashboard's key figures into one answer. A period id is first turned into a single
 * day, and that day steers the money figures, the voucher counts and the period that is reported.
 * The review backlog, the unmatched bank transactions and the period to close don't follow the
 * asked period: they stand as of now. Amounts become decimal text only when the answer is put
 * together.
 */
import { and, between, eq, inArray, ne, sql } from 'drizzle-orm'
import { isAiSourcedEntry } from '#domain/ai/labels.ts'
import { VoucherSources } from '#domain/bookkeeping/vouchers.ts'
import type { DashboardKpis, DashboardPeriod } from '#domain/dashboard/api.ts'
import { addMonths, type Day, firstOfMonth, lastOfMonth, monthOf } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { bankAccounts, bankTransactions } from '../banking/tables.ts'
import { voucherCounts, vouchers } from '../bookkeeping/tables.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import type { Db } from '../core/database/database.ts'
import { notFound } from '../core/refusal.ts'
import { type Calendar, type PeriodRow, periodToClose, readCalendar } from '../period/index.ts'
import { monthFigures, percentOf } from './figures.ts'
import { waitingAtEndOf, waitingVouchers } from './review-backlog.ts'

/** Of a period that has passed, or is to come, its last day. */
function dayOfFigures({ today, periods, smallest }: Calendar, periodId: string | null) {
  const asked = periods.find(({ id }) => id === periodId)
  // Without an id nothing is refused and today counts. An id that the calendar doesn't hold is
  // refused, so that today's figures never pass for those of another period.
  if (periodId && !asked) throw notFound('会计期间')
  const covers = ({ startDate, endDate }: PeriodRow, day: Day) => startDate <= day && day <= endDate
  // On 2026-05-12, the quarter from April to June keeps today, while the one from January to March
  // gives 2026-03-31.
  const day = asked && !covers(asked, today) ? asked.endDate : today
  // The smallest period around that day is reported, which may be shorter than the one asked for;
  // it is undefined if none covers the day.
  return { day, period: smallest.find((period) => covers(period, day)) }
}

const toPeriod = ({ id, year, month, quarter, startDate, endDate, status }: PeriodRow): DashboardPeriod => ({
  ...{ id, year, month, quarter, status },
  start_date: startDate,
  end_date: endDate,
})

const aiSources = VoucherSources.filter(isAiSourcedEntry)

/**
 * The total is summed from the kept counts, the AI part is counted voucher by voucher. Both take
 * the same days and leave out voided vouchers, so that one can be given as a share of the other.
 */
async function vouchersOfMonth(db: Db, day: Day): Promise<{ total: number; byAi: number }> {
  const days = [firstOfMonth(day), lastOfMonth(day)] as const
  // A sum over no rows is null in SQL, hence the coalesce; the casts to int make the counts arrive
  // as numbers.
  const [[all], [byAi]] = await Promise.all([
    db
      .select({ count: sql<number>`coalesce(sum(${voucherCounts.count}), 0)::int` })
      .from(voucherCounts)
      .where(and(between(voucherCounts.entryDate, ...days), ne(voucherCounts.status, 'voided'))),
    db
      .select({ count: sql<number>`count(*)::int` })
      .from(vouchers)
      .where(
        and(
          inArray(vouchers.sourceType, aiSources),
          between(vouchers.entryDate, ...days),
          ne(vouchers.status, 'voided'),
        ),
      ),
  ])
  return { total: all?.count ?? 0, byAi: byAi?.count ?? 0 }
}

/** The one on which all the money stands, so that its reconciliation speaks for the whole. */
async function accountWithAll(db: Db, purses: readonly { id: string }[]): Promise<string | null> {
  // `every` holds for an empty list, so without this the first bank account would be named
  // although there is no money.
  if (purses.length === 0) return null
  const [currency, accounts] = await Promise.all([bookCurrencyOf(db), db.select().from(bankAccounts)])
  const holder = accounts.find(({ ledgerAccountId, earlierLedgerAccountIds }) =>
    purses.every(({ id }) => id === ledgerAccountId || earlierLedgerAccountIds.includes(id)),
  )
  // An account in another currency than the books isn't named, nor is any if the money is spread
  // over several.
  return holder?.currency === currency ? holder.id : null
}

export async function dashboardKpis(db: Db, periodId: string | null, now: Date): Promise<DashboardKpis> {
  const calendar = await readCalendar(db, now)
  const { today } = calendar
  const { day, period } = dayOfFigures(calendar, periodId)
  const [figures, counts, pending, pendingBefore, unmatched, waiting] = await Promise.all([
    monthFigures(db, day),
    vouchersOfMonth(db, day),
    waitingVouchers(db),
    waitingAtEndOf(db, monthOf(addMonths(today, -1))),
    db.$count(bankTransactions, eq(bankTransactions.status, 'unmatched')),
    periodToClose(db, now, calendar),
  ])
  const { revenue, gross, receivables, payables } = figures
  // Receivables stand on the debit side and payables on the credit side, so what lies on the other
  // side is given as the reverse balance. With no backlog kept for last month the change is null;
  // with 10 then and 12 now it is 2 measured against 10. A period to close is named only once its
  // last day is over.
  return {
    cash: {
      balance: toDecimal(figures.cash),
      change_percent: figures.cashChange,
      bank_account_id: await accountWithAll(db, figures.purses),
      last_entry_date: figures.lastPayment,
    },
    revenue: { current: toDecimal(revenue), change_percent: figures.revenueChange },
    expenses: { current: toDecimal(figures.expenses) },
    profit: { gross: toDecimal(gross), net: toDecimal(figures.net), margin_percent: percentOf(gross, revenue) },
    journal_entries: {
      pending,
      pending_change_percent: pendingBefore === undefined ? null : percentOf(pending - pendingBefore, pendingBefore),
      total_this_month: counts.total,
      ai_generated: counts.byAi,
      ai_percent: percentOf(counts.byAi, counts.total) ?? 0,
    },
    bank_reconciliation: { unmatched_count: unmatched },
    receivables: { balance: toDecimal(receivables.debit), reverse_balance: toDecimal(receivables.credit) },
    payables: { balance: toDecimal(payables.credit), reverse_balance: toDecimal(payables.debit) },
    period: period ? toPeriod(period) : null,
    period_to_close: waiting && waiting.endDate < today ? toPeriod(waiting) : null,
  }
}
