import { addDays, addMonths, type Day, daysBetween, lastOfMonth } from '../../dates.ts'
import { formatAmount } from '../../money.ts'
import type { CalendarSourceType, ComplianceCalendarEvent } from './api.ts'

type Item = ComplianceCalendarEvent

export const SourceLabels: Readonly<Record<CalendarSourceType, string>> = {
  tax_filing_task: '税务',
  legal_reminder: '法务',
  contract_obligation: '合同',
  user_custom_task: '自定义',
}

const doneStatuses = ['done', 'fulfilled', 'waived', 'cancelled', 'skipped']

export const isComplianceItemDone = ({ status, risk }: Pick<Item, 'status' | 'risk'>): boolean =>
  doneStatuses.includes(status) || risk?.resolved === true

/** Taxes are filed, everything else is done. */
export const doneWordOf = ({ source_type }: Pick<Item, 'source_type'>): string =>
  source_type === 'tax_filing_task' ? '已申报' : '已完成'

/** Of a filing it is what the return asks for, in the return's words; nothing where none is known. */
export const amountTextOf = ({ amount, currency, source_type }: Item): string | undefined =>
  amount && `${source_type === 'tax_filing_task' ? '应补(退)税额 ' : ''}${formatAmount(amount, currency)}`

/** Duties of a contract are settled there, with their evidence. */
export const canMarkDone = (item: Pick<Item, 'status' | 'risk' | 'source_type'>): boolean =>
  !isComplianceItemDone(item) && item.source_type !== 'contract_obligation'

export const ItemFilters = [
  { value: 'all', label: '全部', keeps: () => true },
  { value: 'tax', label: '税务申报', keeps: ({ category }: Item) => category === 'tax' },
  { value: 'compliance', label: '工商合规', keeps: ({ category }: Item) => category !== 'tax' },
  { value: 'contract', label: '合同义务', keeps: ({ category }: Item) => category === 'contract' },
  { value: 'risk', label: '高风险', keeps: ({ risk }: Item) => risk !== undefined },
] as const
export type ItemFilter = (typeof ItemFilters)[number]['value']

/** The days of a month in whole weeks that begin on Sunday, with gaps before the first and after the last. */
export function weeksOf(month: string): (Day | null)[][] {
  const first = `${month}-01`
  const length = Number(lastOfMonth(first).slice(8))
  const before = new Date(first).getUTCDay()
  const weeks = Math.ceil((before + length) / 7)
  return Array.from({ length: weeks }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => {
      const place = week * 7 + weekday - before
      return place >= 0 && place < length ? addDays(first, place) : null
    }),
  )
}

/** What a calendar that shows this month asks for: the month before it, and all of a year. */
export const spanAround = (month: string): { from: Day; to: Day } => ({
  from: addMonths(`${month}-01`, -1),
  to: lastOfMonth(addMonths(`${month}-01`, 11)),
})

interface TimelineItem {
  item: Item
  /** In percent of the whole range. */
  left: number
  width: number
}

/** The items on one line of days, from the first to the last of them. What was due before has no column. */
export function timelineOf(items: readonly Item[], from: Day): { days: Day[]; rows: TimelineItem[] } {
  const sorted = items
    .filter(({ due_date }) => due_date >= from)
    .sort((one, other) => one.due_date.localeCompare(other.due_date) || one.title.localeCompare(other.title, 'zh-CN'))
  const [first, last] = [sorted[0]?.due_date, sorted.at(-1)?.due_date]
  if (!first || !last) return { days: [], rows: [] }
  const daysIn = (day: Day) => daysBetween(first, day)
  const length = daysIn(last) + 1
  return {
    days: Array.from({ length }, (_, place) => addDays(first, place)),
    rows: sorted.map((item) => ({ item, left: (daysIn(item.due_date) / length) * 100, width: 100 / length })),
  }
}
