import { yearOf } from '../../dates.ts'
import type { PeriodType } from '../../period/periods.ts'
import type { Range } from '../books.ts'

const wholeYear = (year: number): Range => {
  const digits = String(year).padStart(4, '0')
  return { start: `${digits}-01-01`, end: `${digits}-12-31` }
}

export interface ReportPeriod extends Range {
  type: PeriodType
}

export const yearBefore = ({ start }: Range): Range => wholeYear(yearOf(start) - 1)
/** From 1 January up to the period's end. */
export const yearToDate = ({ start, end }: Range): Range => ({ start: wholeYear(yearOf(start)).start, end })

/** What stands beside a period's own amounts: last year beside a year, the year to date beside shorter ones. */
export const besides = (period: ReportPeriod): Range =>
  period.type === 'year' ? yearBefore(period) : yearToDate(period)
