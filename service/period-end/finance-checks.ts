/*
 * Gathers what makes the figures of a period doubtful into one answer of counts, lists, links and
 * readiness to close. A first transaction settles which days are looked at; four pieces of work
 * then run side by side on those days, and the rest is arithmetic on what they bring. Balances and
 * waiting vouchers count from the beginning to the last day, while twins are sought only after the
 * last period that was shut before the span.
 */
import { eq, lte, min, sql } from 'drizzle-orm'
import { AccountCodes, type ChartRole, plays } from '#domain/bookkeeping/chart-roles.ts'
import { addDays, type Day, firstOfMonth, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { type AccountSums, heldBySide, standsOnWrongSide } from '#domain/ledgers/books.ts'
import { sumOf, toDecimal } from '#domain/money.ts'
import { isShut, periodName } from '#domain/period/periods.ts'
import type { CounterpartyReceivables, FinanceDataQuality } from '#domain/period-end/api.ts'
import { bankLineCounts, duplicateBankLines, latestIgnoredLines } from '../banking/index.ts'
import { accounts, voucherCounts, vouchers } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import { notFound } from '../core/refusal.ts'
import { accountSums, sumsByCounterparty } from '../ledgers/index.ts'
import { nameOfPeriod, type PeriodRow, readCalendar, runCloseChecks } from '../period/index.ts'
import { duplicateVouchers } from './duplicates.ts'
import { readinessOf, toBankTwins, toIgnored, toWrongSided } from './findings.ts'

/**
 * How many are listed at most. The counts of duplicate vouchers and bank lines are taken before
 * this cut.
 */
const shown = { counterparties: 100, groups: 100, ignored: 10 }

interface Span {
  period?: PeriodRow
  startDate: Day
  endDate: Day
  /** Who closed a period has seen what was doubtful in it, so only what came since is told again. */
  unjudgedSince: Day
}

/** The period asked for, else the smallest one around today, else the month of the calendar. */
async function spanOf(db: Db, id: string | undefined, now: Date): Promise<Span> {
  const { today, periods, smallest } = await readCalendar(db, now)
  // Days compare as text with the year first, so the order of strings is that of the calendar.
  const period = id
    ? periods.find((one) => one.id === id)
    : smallest.find(({ startDate, endDate }) => startDate <= today && today <= endDate)
  // An id that isn't among the periods is refused. Without an id, a missing period just means
  // falling back to the calendar month.
  if (id && !period) throw notFound('会计期间')
  const { startDate, endDate } = period ?? { startDate: firstOfMonth(today), endDate: lastOfMonth(today) }
  // Strictly before the start, so the period looked at doesn't count as judged itself, even when
  // it is shut.
  const judged = periods.filter((one) => isShut(one) && one.endDate < startDate)
  const lastJudged = judged
    .map((one) => one.endDate)
    .sort()
    .at(-1)
  // With periods shut up to 2026-09-30 and a span from 2026-12-01, twins are sought from
  // 2026-10-01, the open months in between included. If nothing was shut, the search goes back to
  // the earliest day.
  const unjudgedSince = lastJudged ? addDays(lastJudged, 1) : '0001-01-01'
  return { startDate, endDate, unjudgedSince, ...(period && { period }) }
}

async function waitingVouchers(db: Db, end: Day): Promise<{ unposted: number; approved: number }> {
  const rows = await db
    .select({ status: voucherCounts.status, count: sql<number>`sum(${voucherCounts.count})::int` })
    .from(voucherCounts)
    .where(lte(voucherCounts.entryDate, end))
    .groupBy(voucherCounts.status)
  // A status that no voucher has brings no row, so it is zero here.
  const of = (wanted: string) => rows.find(({ status }) => status === wanted)?.count ?? 0
  // Drafts and those in review are told as one number; approved ones lack nothing but the posting
  // and are told apart.
  return { unposted: of('draft') + of('pending_review'), approved: of('approved') }
}

const familyOf = (sums: readonly AccountSums[], role: ChartRole) => sums.filter((sum) => plays(sum, role))

/**
 * The first hundred by name and one row for the others, so that the rows still add up to the
 * whole: 130 counterparties give 100 rows and one for the other 30. That last row carries no
 * voucher ids.
 */
async function receivablesByCounterparty(db: Db, end: Day): Promise<CounterpartyReceivables[]> {
  const sums = await sumsByCounterparty(db, AccountCodes.receivables, end)
  const others = sums.slice(shown.counterparties)
  const rest = {
    name: `其他 ${others.length} 个往来单位`,
    debit: sumOf(others.map(({ debit }) => debit)),
    credit: sumOf(others.map(({ credit }) => credit)),
    vouchers: others.reduce((count, { vouchers }) => count + vouchers, 0),
    entryIds: [],
  }
  return [...sums.slice(0, shown.counterparties), ...(others.length > 0 ? [rest] : [])].map((row) => ({
    counterparty: row.name,
    debit: toDecimal(row.debit),
    credit: toDecimal(row.credit),
    net: toDecimal(row.debit - row.credit),
    entry_count: row.vouchers,
    entry_ids: row.entryIds,
  }))
}

/** Those that look through whole books get room for it, or they would sort on the disk. */
const withRoom =
  (transact: Transact) =>
  <T>(work: (db: Db) => Promise<T>): Promise<T> =>
    transact(async (db) => {
      // Holds until the transaction ends and doesn't stay with the connection for whoever uses it
      // next. It must run before the work and in the same transaction, or the work wouldn't have
      // it.
      await db.execute(sql`set local work_mem = '32MB'`)
      return work(db)
    })

/**
 * Why the figures of the books can't be trusted yet. Balances count from the beginning to the end of the period. What
 * takes long is asked at the same time, on connections of its own.
 */
export async function financeChecks(
  transact: Transact,
  periodId: string | undefined,
  now: Date,
): Promise<FinanceDataQuality> {
  // Has to finish first, as the questions below need its days.
  const { span, first, ledger } = await transact(async (db) => {
    const span = await spanOf(db, periodId, now)
    const [first] = await db.select({ day: min(vouchers.entryDate) }).from(vouchers)
    const [ledger] = await db
      .select({ id: accounts.id })
      .from(accounts)
      .where(eq(accounts.code, AccountCodes.receivables))
    return { span, first, ledger }
  })
  const { period, endDate: end, unjudgedSince: since } = span
  const look = withRoom(transact)
  // If one of these fails, the whole answer fails. The last transaction is shared by five
  // questions. Without a period there are no close checks to run, and the answer then leaves out
  // the readiness to close.
  const [twins, byCounterparty, checks, [sums, waiting, bankLines, bankTwins, ignored]] = await Promise.all([
    look((db) => duplicateVouchers(db, since, end, shown.groups)),
    look((db) => receivablesByCounterparty(db, end)),
    period && look((db) => runCloseChecks(db, period, now)),
    transact((db) =>
      Promise.all([
        accountSums(db, { end }),
        waitingVouchers(db, end),
        bankLineCounts(db, end),
        duplicateBankLines(db, since, end),
        latestIgnoredLines(db, end, shown.ignored),
      ]),
    ),
  ])
  const claims = familyOf(sums, 'receivables')
  const wrong = sums.filter(standsOnWrongSide)
  const { unmatched = 0, ignored: ignoredCount = 0 } = bankLines
  // An entry here is a kind of issue, so adding one also changes issue_count and has_issues.
  // Ignored bank lines are told further down but raise no issue.
  const found = {
    unposted_entries: waiting.unposted,
    approved_entries: waiting.approved,
    unmatched_bank_transactions: unmatched,
    reverse_balance_accounts: wrong.length,
    duplicate_posted_voucher_groups: twins.groups,
    duplicate_bank_transaction_groups: bankTwins.length,
  }
  // Counts kinds, not records: 3 unposted vouchers and 2 wrong balances make 2 issues.
  const issues = Object.values(found).filter((count) => count > 0).length
  const [claimed, owed] = [heldBySide(sums, 'receivables'), heldBySide(sums, 'payables')]
  // Starts at the oldest voucher, so that the ledger covers all the days behind the balance. With
  // no voucher at all, or none before the last day, it starts with the span.
  const ledgerDays = `start_date=${first?.day && first.day < end ? first.day : span.startDate}&end_date=${end}`
  // The link to waiting vouchers leads to those ready to post only when approved ones are all that
  // waits. Advances received are turned in sign: closings that sum to -50.00 are told as 50.00.
  return {
    receivables: {
      normal_balance: toDecimal(claimed.debit),
      reverse_balance: toDecimal(claimed.credit),
      account_count: claims.length,
      entry_count: byCounterparty.reduce((sum, { entry_count }) => sum + entry_count, 0),
    },
    payables: { normal_balance: toDecimal(owed.credit) },
    prepayments: { net: toDecimal(-sumOf(familyOf(sums, 'advancesReceived').map(({ closing }) => closing))) },
    period: {
      ...(period && { status: period.status }),
      source: period ? 'accounting_period' : 'calendar_month',
      name: period ? nameOfPeriod(period) : periodName({ year: yearOf(end), month: monthNumberOf(end) }),
      start_date: span.startDate,
      end_date: end,
    },
    quality: {
      ...found,
      has_issues: issues > 0,
      issue_count: issues,
      duplicate_posted_voucher_rows: twins.vouchers,
      duplicate_bank_transaction_rows: bankTwins.reduce((sum, { length }) => sum + length, 0),
      ignored_bank_transactions: ignoredCount,
    },
    links: {
      checks_page: '/finance-checks',
      journal_entries_pending: `/journal-entries?status=${waiting.unposted > 0 || waiting.approved === 0 ? 'pending' : 'to_post'}&end_date=${end}`,
      bank_reconciliation: `/reconciliation?status=unmatched&end_date=${end}`,
      period_end: period ? `/period-end?periodId=${period.id}` : '/period-end',
      receivables_ledger: `/ledger?tab=detail&accountId=${ledger?.id ?? ''}&${ledgerDays}`,
    },
    ...(checks && { close_readiness: readinessOf(checks) }),
    issues: {
      reverse_balance_accounts: wrong.map(toWrongSided),
      duplicate_bank_transactions: bankTwins.slice(0, shown.groups).map(toBankTwins),
      ignored_bank_transactions: ignored.map(toIgnored),
      duplicate_posted_vouchers: twins.shown,
    },
    receivables_by_counterparty: byCounterparty,
  }
}
