import { OpenWork } from '../counts.ts'
import { addMonths, type Day, daysBetween } from '../dates.ts'
import { periodName } from '../period/periods.ts'
import type { DashboardKpis } from './api.ts'
import { isClosingUrgent, monthEnd } from './month-end.ts'

const greetings = [
  [6, '凌晨好'],
  [12, '早上好'],
  [14, '中午好'],
  [18, '下午好'],
] as const

export const greetingForHour = (hour: number): string => greetings.find(([before]) => hour < before)?.[1] ?? '晚上好'

/** The days from which a phone's first page names what is due. */
export const phoneDueSpan = (today: Day): { from: Day; to: Day } => ({
  from: addMonths(today, -1),
  to: addMonths(today, 3),
})

/** A filing or somebody's own to-do. */
export interface Deadline {
  title: string
  /** Of a filing. */
  period?: string
  due_date: Day
}

/** What waits for the reader, with the page where it gets done. */
export interface Duty {
  kind: 'vouchers' | 'bank' | 'day'
  label: string
  /** The period that it concerns. */
  period?: string | undefined
  href: string
  /** As "6笔" or "2天". */
  count?: string
  due?: Day
  isUrgent?: boolean
  isOverdue?: boolean
}

const mostDeadlines = 3
const urgentWithin = 3

type Kpis = Pick<DashboardKpis, 'journal_entries' | 'bank_reconciliation' | 'period' | 'period_to_close'>

/** A period that has ended is closed before anybody thinks of the end of this one. */
function closingDuty({ period, period_to_close: waiting }: Kpis, today: Day): Duty[] {
  const closing = { kind: 'day', href: '/period-end' } as const
  if (waiting) return [{ ...closing, label: `${periodName(waiting)}待结账`, isUrgent: isClosingUrgent(waiting, today) }]
  const left = monthEnd(period, today)
  if (left === null || left > 4 || period?.status !== 'open') return []
  const isUrgent = left <= 1
  return [{ ...closing, label: isUrgent ? '月末结转截止' : '月末结转提醒', count: `${left}天`, isUrgent }]
}

function deadlineDuty({ title, period, due_date }: Deadline, today: Day): Duty {
  const left = daysBetween(today, due_date)
  return {
    kind: 'day',
    label: title,
    period,
    href: '/tax-calendar',
    count: `${Math.abs(left)}天`,
    due: due_date,
    isUrgent: left <= urgentWithin,
    isOverdue: left < 0,
  }
}

const counted = (count: number, duty: Omit<Duty, 'count'>): Duty[] =>
  count > 0 ? [{ ...duty, count: `${count}笔` }] : []

/** The work at hand in the order in which it is done. */
export function dutiesOf(kpis: Kpis | undefined, deadlines: readonly Deadline[], today: Day): Duty[] {
  const pending = kpis ? OpenWork.reviews(kpis) : 0
  const unmatched = kpis ? OpenWork.bankLines(kpis) : 0
  const next = deadlines
    .toSorted((one, other) => one.due_date.localeCompare(other.due_date))
    .slice(0, mostDeadlines)
    .map((deadline) => deadlineDuty(deadline, today))
  return [
    ...counted(pending, { kind: 'vouchers', label: '待审核凭证', href: '/journal-entries?status=pending_review' }),
    ...counted(unmatched, { kind: 'bank', label: '未匹配银行流水', href: '/reconciliation' }),
    ...(kpis ? closingDuty(kpis, today) : []),
    ...next,
  ]
}
