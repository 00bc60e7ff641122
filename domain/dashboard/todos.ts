import { OpenWork, type WaitingVouchers } from '../counts.ts'
import { addDays, type Day, daysBetween } from '../dates.ts'
import type { AccountingPeriod } from '../period/api.ts'
import { periodName } from '../period/periods.ts'
import type { FinanceDataQuality } from '../period-end/api.ts'
import { preCloseChecklist } from '../period-end/close-checklist.ts'
import type { ComplianceCalendarEvent } from '../tax/calendar/api.ts'
import { isComplianceItemDone } from '../tax/calendar/items.ts'
import type { DashboardKpis } from './api.ts'
import { isClosingUrgent, monthEnd } from './month-end.ts'

/** How far ahead the home page looks. */
const daysAhead = 7

export const dueSpan = (today: Day): { from: Day; to: Day } => ({ from: today, to: addDays(today, daysAhead) })

/** What the home page counts of the calendar, and names alike wherever it does: filings and legal reminders. */
export function dueItemsIn(events: readonly ComplianceCalendarEvent[]) {
  const open = events.filter((event) => !isComplianceItemDone(event))
  return {
    filings: open.filter(({ source_type }) => source_type === 'tax_filing_task'),
    legal: open.filter(({ source_type }) => source_type === 'legal_reminder'),
  }
}

/** "今天截止", "明天截止", "4 天后截止" */
export function dueText(due: Day, today: Day): string {
  const days = daysBetween(today, due)
  return days <= 0 ? '今天截止' : days === 1 ? '明天截止' : `${days} 天后截止`
}

export type TodoKind =
  'pending_entries' | 'historical_entries' | 'unmatched_bank' | 'finance_checks' | 'tax' | 'month_end'

export interface Todo {
  id: string
  kind: TodoKind
  label: string
  href: string
  urgent?: boolean
}

/** What is known of the company's work; what hasn't come yet, or couldn't be read, leads to no item. */
export interface WorkAtHand {
  today: Day
  /** The open period around today. */
  period: Pick<AccountingPeriod, 'year' | 'month' | 'start_date' | 'end_date'> | null
  /** In that period, or of all days where none is open. */
  waiting?: WaitingVouchers | undefined
  /** Those dated before that period. */
  earlier?: WaitingVouchers | undefined
  kpis?: Pick<DashboardKpis, 'bank_reconciliation' | 'period' | 'period_to_close'> | undefined
  quality?: FinanceDataQuality | undefined
  filings: readonly ComplianceCalendarEvent[]
}

const periodLabel = (period: WorkAtHand['period']): string => {
  if (!period) return '全部日期'
  return period.month ? `${period.year} 年 ${period.month} 月` : `${period.year} 年`
}

const pendingVouchersLink = (start: Day | undefined, end: Day | undefined): string =>
  ['/journal-entries?status=pending', start && `start_date=${start}`, end && `end_date=${end}`]
    .filter(Boolean)
    .join('&')

const countOf = (vouchers: WaitingVouchers | undefined): number => (vouchers ? OpenWork.vouchers(vouchers) : 0)

function voucherTodos({ period, waiting, earlier }: WorkAtHand): Todo[] {
  const todos: Todo[] = []
  const now = countOf(waiting)
  const before = countOf(earlier)
  if (waiting && now > 0) {
    const details = `${periodLabel(period)} · 待审核 ${waiting.pending_review} · 草稿 ${waiting.draft}`
    todos.push({
      id: 'pending_entries',
      kind: 'pending_entries',
      label: `${now} 张凭证待处理（${details}）`,
      href: pendingVouchersLink(period?.start_date, period?.end_date),
    })
  }
  if (period && before > 0)
    todos.push({
      id: 'historical_entries',
      kind: 'historical_entries',
      label: `历史期间还有 ${before} 张凭证未闭环`,
      href: pendingVouchersLink(undefined, addDays(period.start_date, -1)),
    })
  return todos
}

/** Stands there for findings that no other item names, and counts what its page lists. */
function checksTodo({ quality: answer }: WorkAtHand): Todo[] {
  if (!answer) return []
  const { quality, links } = answer
  const found = [
    quality.approved_entries,
    quality.reverse_balance_accounts,
    quality.duplicate_posted_voucher_groups,
    quality.duplicate_bank_transaction_groups,
  ]
  if (found.every((count) => count === 0)) return []
  return [
    {
      id: 'finance_checks',
      kind: 'finance_checks',
      label: `${OpenWork.checks(preCloseChecklist(answer))} 项账务数据需要核对`,
      href: links.checks_page,
      urgent: quality.reverse_balance_accounts > 0,
    },
  ]
}

/** A period that has ended is closed before anybody thinks of the end of this one. */
function closingTodo({ kpis, today }: WorkAtHand): Todo[] {
  const closing = { id: 'month_end', kind: 'month_end', href: '/period-end' } as const
  const waiting = kpis?.period_to_close
  if (waiting) return [{ ...closing, label: `${periodName(waiting)}待结账`, urgent: isClosingUrgent(waiting, today) }]
  const left = monthEnd(kpis?.period, today)
  if (left === null || left > 4 || kpis?.period?.status !== 'open') return []
  return [{ ...closing, label: `本月结账还剩 ${left + 1} 天`, urgent: left <= 1 }]
}

/** The work that is due now, in the order in which it is done. */
export function todosOf(work: WorkAtHand): Todo[] {
  const { today, kpis, filings } = work
  const unmatched = kpis ? OpenWork.bankLines(kpis) : 0
  return [
    ...voucherTodos(work),
    ...(unmatched > 0
      ? [
          {
            id: 'unmatched_bank',
            kind: 'unmatched_bank' as const,
            label: `${unmatched} 条银行流水未匹配`,
            href: '/reconciliation',
          },
        ]
      : []),
    ...checksTodo(work),
    ...filings.slice(0, 2).map(({ source_id, title, due_date }) => ({
      id: `tax_${source_id}`,
      kind: 'tax' as const,
      label: `${title} — ${dueText(due_date, today)}`,
      href: '/tax-calendar',
      urgent: daysBetween(today, due_date) <= 3,
    })),
    ...closingTodo(work),
  ]
}

/** What the month's vouchers tell. */
export function tipsOf(
  { journal_entries: vouchers, period }: Pick<DashboardKpis, 'journal_entries' | 'period'>,
  today: Day,
): string[] {
  const left = monthEnd(period, today)
  const reviews = OpenWork.reviews({ journal_entries: vouchers })
  return [
    vouchers.total_this_month > 0 && `本月已记账 ${Number(today.slice(8))} 天，共 ${vouchers.total_this_month} 笔凭证`,
    reviews > 0 && `还有 ${reviews} 笔凭证待审核`,
    left !== null && left <= 3 && '月末将至，记得完成本月结账',
  ].filter((tip) => tip !== false)
}
