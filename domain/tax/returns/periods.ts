import { addMonths, type Day, firstDayOf, lastOfMonth, monthNumberOf, yearOf } from '../../dates.ts'
import type { Option } from '../../options.ts'
import { quarterOf } from '../../period/periods.ts'
import type { TaxFilingPeriodType } from './forms.ts'
import { returnKinds, returnTypes, type TaxFilingFormType } from './kinds.ts'

/** A return is due for a period of its own kind; the last month of a year stands for the year. */
export interface ReturnPeriod {
  form_type: TaxFilingFormType
  fiscal_year: number
  period_number: number
}

/** How many months a period has, and how far one number is from the next. */
const spans: Readonly<Record<TaxFilingPeriodType, { months: number; step: number }>> = {
  monthly: { months: 1, step: 1 },
  quarterly: { months: 3, step: 3 },
  annual: { months: 12, step: 1 },
}

/** Its first and last day. */
export function daysOf({ form_type, fiscal_year, period_number }: ReturnPeriod): { start: Day; end: Day } {
  const { months, step } = spans[returnKinds[form_type].period]
  const last = firstDayOf(fiscal_year, period_number * step)
  return { start: addMonths(last, 1 - months), end: lastOfMonth(last) }
}

const numbersUpTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)

export function periodOptions(type: TaxFilingFormType): Option[] {
  const kind = returnKinds[type].period
  if (kind === 'annual') return [{ value: '12', label: '年度' }]
  const [last, nameOf] =
    kind === 'monthly' ? [12, (month: number) => `${month}月`] : [4, (quarter: number) => `第${quarter}季度`]
  return numbersUpTo(last).map((number) => ({ value: String(number), label: nameOf(number) }))
}

const isSame = (one: ReturnPeriod, other: ReturnPeriod): boolean =>
  one.form_type === other.form_type &&
  one.fiscal_year === other.fiscal_year &&
  one.period_number === other.period_number

export const periodsOf = (form_type: TaxFilingFormType, fiscal_year: number): ReturnPeriod[] =>
  periodOptions(form_type).map(({ value }) => ({ form_type, fiscal_year, period_number: Number(value) }))

/** The returns whose confirmed figures one carries on, the earliest first. */
export function periodsBehind(period: ReturnPeriod): ReturnPeriod[] {
  const { restsOn } = returnKinds[period.form_type]
  if (!restsOn) return []
  const { fiscal_year: year } = period
  const { end } = daysOf(period)
  const earlier = [year - 1, year]
    .flatMap((one) => periodsOf(restsOn.type, one))
    .filter((one) => daysOf(one).end <= end && !isSame(one, period))
  return restsOn.since === 'January' ? earlier.filter(({ fiscal_year }) => fiscal_year === year) : earlier.slice(-1)
}

/** The other way round: the returns that carry on its figures, the next one first. */
export const periodsAfter = (period: ReturnPeriod): ReturnPeriod[] =>
  [period.fiscal_year, period.fiscal_year + 1]
    .flatMap((year) => returnTypes.flatMap((type) => periodsOf(type, year)))
    .filter((later) => periodsBehind(later).some((one) => isSame(one, period)))

/** The period in which a day lies. */
export function periodAt(type: TaxFilingFormType, day: Day): number {
  const month = monthNumberOf(day)
  const kind = returnKinds[type].period
  if (kind === 'annual') return 12
  return kind === 'monthly' ? month : quarterOf(month)
}

export const returnAt = (form_type: TaxFilingFormType, day: Day): ReturnPeriod => ({
  form_type,
  fiscal_year: yearOf(day),
  period_number: periodAt(form_type, day),
})

interface NamedPeriod {
  fiscal_year: number
  period_type: TaxFilingPeriodType
  period_number: number
}

/** "2025年 Q2", as lists have it. */
export function shortPeriodName({ fiscal_year: year, period_type: kind, period_number: number }: NamedPeriod): string {
  if (kind === 'annual') return `${year}年 年度`
  return kind === 'quarterly' ? `${year}年 Q${number}` : `${year}年 ${number}月`
}

/** "2025年 第2季度", as the return itself has it. */
export function returnPeriodName({ fiscal_year: year, period_type: kind, period_number: number }: NamedPeriod): string {
  if (kind === 'annual') return `${year}年 年度`
  return `${year}年 第${number}${kind === 'quarterly' ? '季度' : '月'}`
}
