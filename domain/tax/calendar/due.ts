import {
  addDays,
  addMonths,
  type Day,
  firstDayOf,
  firstOfMonth,
  lastOfMonth,
  monthNumberOf,
  monthOf,
  monthsBetween,
  yearOf,
} from '../../dates.ts'
import { periodName, quarterOf } from '../../period/periods.ts'
import type { Filing } from '../filings.ts'
import type { TaxFilingPeriodType } from '../returns/forms.ts'
import { returnKinds, returnTypes } from '../returns/kinds.ts'
import type { ReturnPeriod } from '../returns/periods.ts'

/** "2026-12". */
type Month = string

/** What a filing covers, as it is stored: "2026-12", "2026-Q4" or "2026". */
export type FilingPeriod = string

export function filingPeriodLabel(period: FilingPeriod): string {
  const [year = '', part = ''] = period.split('-')
  return periodName({
    year: Number(year),
    ...(part.startsWith('Q') ? { quarter: Number(part.slice(1)) } : { month: Number(part) }),
  })
}

/** The period of the returns that a filing consists of. */
export function returnPeriodOf(period: FilingPeriod): { year: number; kind: TaxFilingPeriodType; number: number } {
  const [year, part] = period.split('-')
  const kind = part === undefined ? 'annual' : part.startsWith('Q') ? 'quarterly' : 'monthly'
  return { year: Number(year), kind, number: Number((part ?? '12').replace('Q', '')) }
}

/** The returns that a filing consists of. */
export const returnsOf = (filing: string, period: FilingPeriod): ReturnPeriod[] => {
  const { year, kind, number } = returnPeriodOf(period)
  return returnTypes
    .filter((type) => returnKinds[type].filing === filing && returnKinds[type].period === kind)
    .map((form_type) => ({ form_type, fiscal_year: year, period_number: number }))
}

export function lastDayOf(period: FilingPeriod): Day {
  const { year, kind, number } = returnPeriodOf(period)
  return lastOfMonth(firstDayOf(year, kind === 'quarterly' ? 3 * number : number))
}

/** The days that have been announced. */
export interface AnnouncedDays {
  periods: readonly { year: number; month: number; due_date: Day; is_quarterly: boolean }[]
  events: readonly { year: number; event_key: string; end_date: Day }[]
}

const laterMonth = (month: Month, months: number): Month => monthOf(addMonths(`${month}-01`, months))

const announcedFor = ({ periods }: AnnouncedDays, month: Month) =>
  periods.find((period) => monthOf(firstDayOf(period.year, period.month)) === month)

/** What is filed in a month is due on the announced day, else on the 15th or the Monday after. */
export function dueIn(days: AnnouncedDays, month: Month): Day {
  const fifteenth = `${month}-15`
  const daysToMonday: Readonly<Record<number, number>> = { 6: 2, 0: 1 }
  return announcedFor(days, month)?.due_date ?? addDays(fifteenth, daysToMonday[new Date(fifteenth).getUTCDay()] ?? 0)
}

/** Quarters are filed in the month after them, unless a later one of the next quarter was announced for it. */
function quarterDue(days: AnnouncedDays, lastMonth: Month): Day {
  const [next = '', ...later] = [1, 2, 3].map((months) => laterMonth(lastMonth, months))
  const announced = [next, ...later].find((month) => announcedFor(days, month)?.is_quarterly)
  return dueIn(days, announced ?? next)
}

interface DueFiling {
  filing: Filing
  period: FilingPeriod
  dueDate: Day
}

interface Span {
  from: Day
  to: Day
}

/** What people plan with: from the present month on, thirteen months; and all before it since a day that is named. */
export const filingSpan = (today: Day, since: Day = today): Span => ({
  from: firstOfMonth(since < today ? since : today),
  to: lastOfMonth(addMonths(today, 12)),
})

/** `isGeneral` tells whether the company was, or is, a general taxpayer in a month. */
export function filingsDue(
  filings: readonly Filing[],
  { from, to }: Span,
  days: AnnouncedDays,
  isGeneral: (month: Month) => boolean,
): DueFiling[] {
  // A quarter may be due up to three months after it.
  const months = monthsBetween(laterMonth(monthOf(from), -4), monthOf(to))
  const byMonth = (covered: readonly Month[]) =>
    covered.map((month) => ({ period: month, dueDate: dueIn(days, laterMonth(month, 1)) }))
  const quarterEnds = months.filter((month) => monthNumberOf(month) % 3 === 0)
  const byQuarter = (ends: readonly Month[]) =>
    ends.map((month) => ({
      period: `${yearOf(month)}-Q${quarterOf(monthNumberOf(month))}`,
      dueDate: quarterDue(days, month),
    }))
  const years = [...new Set(months.map(yearOf))]

  function periodsOf(filing: Filing): Omit<DueFiling, 'filing'>[] {
    switch (filing.every) {
      case 'month':
        return byMonth(months)
      case 'quarter':
        return byQuarter(quarterEnds)
      case 'vat period': {
        const hasOtherMonth = (end: Month) => !monthsBetween(laterMonth(end, -2), end).every(isGeneral)
        return [...byMonth(months.filter(isGeneral)), ...byQuarter(quarterEnds.filter(hasOtherMonth))]
      }
      case 'year':
        return years.flatMap((year) => {
          const window = days.events.find((event) => event.year === year && event.event_key === filing.key)
          const dueDate = window?.end_date ?? (filing.lastDay && `${year}-${filing.lastDay}`)
          return dueDate ? [{ period: String(filing.isOfSameYear ? year : year - 1), dueDate }] : []
        })
    }
  }

  return filings
    .flatMap((filing) => periodsOf(filing).map((period) => ({ filing, ...period })))
    .filter(({ dueDate }) => dueDate >= from && dueDate <= to)
}
