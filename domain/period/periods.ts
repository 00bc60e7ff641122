import { type Day, firstDayOf, lastOfMonth } from '../dates.ts'

export type PeriodType = 'month' | 'quarter' | 'year'
export type PeriodStatus = 'future' | 'open' | 'closed' | 'locked'

export interface NewPeriod {
  period_type: PeriodType
  year: number
  month: number | null
  quarter: number | null
  start_date: Day
  end_date: Day
  status: 'open' | 'future'
}

export const PeriodTypeNames: Record<PeriodType, string> = { month: '月度', quarter: '季度', year: '年度' }

export const PeriodStatusNames: Record<PeriodStatus, string> = {
  open: '开放中',
  closed: '已结账',
  locked: '已锁定',
  future: '未来',
}

/** "2025年3月", "2025年第1季度", "2025年度". */
export function periodName({
  year,
  month,
  quarter,
}: Pick<NewPeriod, 'year'> & Partial<Pick<NewPeriod, 'month' | 'quarter'>>) {
  if (month) return `${year}年${month}月`
  return quarter ? `${year}年第${quarter}季度` : `${year}年度`
}

export const quarterOf = (month: number): number => Math.ceil(month / 3)

/** General taxpayers file by the month and get months too. */
export function periodsOfYear(year: number, taxpayerType: string | null | undefined, today: Day): NewPeriod[] {
  const span = (
    period_type: PeriodType,
    [first, last]: [number, number],
    numbers: { month: number | null; quarter: number | null },
  ): NewPeriod => {
    const start_date = firstDayOf(year, first)
    const status = start_date <= today ? 'open' : 'future'
    return { period_type, year, ...numbers, start_date, end_date: lastOfMonth(firstDayOf(year, last)), status }
  }
  const months = taxpayerType === 'general' ? Array.from({ length: 12 }, (_, index) => index + 1) : []
  return [
    ...months.map((month) => span('month', [month, month], { month, quarter: quarterOf(month) })),
    ...[1, 2, 3, 4].map((quarter) => span('quarter', [3 * quarter - 2, 3 * quarter], { month: null, quarter })),
    span('year', [1, 12], { month: null, quarter: null }),
  ]
}

interface Place extends Pick<NewPeriod, 'year' | 'month' | 'quarter'> {
  status: PeriodStatus
}

export const isShut = ({ status }: { status: PeriodStatus }): boolean => status === 'closed' || status === 'locked'

/**
 * Who closes by the quarter may have months left from times as a general taxpayer. They follow their quarter unseen,
 * except where one is closed and the quarter isn't: what was begun by the month is finished by the month.
 */
export function seenPeriods<Period extends Place>(
  periods: readonly Period[],
  taxpayerType: string | null | undefined,
): Period[] {
  if (taxpayerType !== 'small_scale' && taxpayerType !== 'individual') return [...periods]
  const quarterOf = ({ year, quarter }: Place) => `${year} ${quarter}`
  const isMonth = ({ month }: Place) => month !== null
  const shutMonths = new Set(periods.filter((period) => isMonth(period) && isShut(period)).map(quarterOf))
  const openQuarters = new Set(periods.filter((period) => !isMonth(period) && !isShut(period)).map(quarterOf))
  return periods.filter(
    (period) => !isMonth(period) || (shutMonths.has(quarterOf(period)) && openQuarters.has(quarterOf(period))),
  )
}

interface Span {
  startDate: Day
  endDate: Day
}

export const liesWithin = (one: Span, longer: Span): boolean =>
  longer.startDate <= one.startDate && one.endDate <= longer.endDate

/** Those that are closed by themselves: no other one that the company sees lies within them. */
export const smallestPeriods = <Period extends Span>(seen: readonly Period[]): Period[] =>
  seen.filter((period) => !seen.some((other) => other !== period && liesWithin(other, period)))

interface Standing extends Span {
  status: PeriodStatus
}

const closed = ({ status }: Standing): boolean => status === 'closed'

/** What opens with one period: nothing is called closed that takes vouchers again. */
export const reopenedWith = <Period extends Standing>(periods: readonly Period[], period: Period): Period[] =>
  periods.filter((other) => closed(other) && liesWithin(period, other))

/** Every closed one that ends after this one begins, so that an error can be corrected wherever it went. */
export const reopenedFrom = <Period extends Standing>(periods: readonly Period[], from: Span): Period[] =>
  periods.filter(
    (period) =>
      closed(period) &&
      period.endDate >= from.startDate &&
      !periods.some((longer) => longer.status === 'locked' && liesWithin(period, longer)),
  )
