import { expect, it } from 'vitest'
import type { AccountingPeriod } from '../period/api.ts'
import { periodName, periodsOfYear } from '../period/periods.ts'
import { defaultReportPeriod, latestQuarters, reportPeriodStatus, visibleReportPeriods } from './report-periods.ts'

const yearsFor = (taxpayer: string, ...years: number[]) =>
  years.flatMap((year) => periodsOfYear(year, taxpayer, '2025-02-01')) as AccountingPeriod[]

const quarters = yearsFor('general', 2024, 2025)
const without = (...names: string[]) => quarters.filter((period) => !names.includes(periodName(period)))
const months = quarters.filter(({ period_type }) => period_type === 'month')

it.each([
  ['the quarter at hand, whatever its status', quarters, '2025-04-01', '2025年第2季度'],
  ['the last one that has begun', without('2025年第2季度'), '2025-04-01', '2025年第1季度'],
  ['one of an earlier year', without('2025年第1季度', '2025年第2季度'), '2025-04-01', '2024年第4季度'],
  ['a month, where there are no quarters', months, '2025-04-30', '2025年4月'],
  ['nothing before the books begin', quarters, '2023-12-31', undefined],
])('opens %s', (_, periods, today, name) => {
  const period = defaultReportPeriod(periods, today)
  expect(period && periodName(period)).toBe(name)
})

it('compares the last four quarters that have begun', () => {
  const named = (today: string) => latestQuarters(quarters, today).map(periodName)
  expect(named('2025-04-01')).toEqual(['2024年第3季度', '2024年第4季度', '2025年第1季度', '2025年第2季度'])
  expect(named('2024-01-01')).toEqual(['2024年第1季度'])
})

it.each(['small_scale', 'individual'])('spares %s taxpayers the months', (taxpayer) => {
  expect(visibleReportPeriods(quarters, taxpayer)).toHaveLength(10)
  expect(visibleReportPeriods(quarters, 'general')).toHaveLength(34)
})

it('calls a period open from its first day', () => {
  const april = quarters.find((period) => periodName(period) === '2025年4月') as AccountingPeriod
  expect(['2025-03-31', '2025-04-01'].map((today) => reportPeriodStatus(april, today))).toEqual(['future', 'open'])
})
