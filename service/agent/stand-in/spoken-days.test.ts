/*
 * Lists what is expected of questions that name a time, with today held at 2026-01-15.
 */
import { expect, it } from 'vitest'
import { daysIn, periodIn } from './spoken-days.ts'

// January makes "上个月" cross into the year before, and a question without a time expects nothing.
it.each([
  ['昨天的凭证', '2026-01-14', '2026-01-14'],
  ['1月5日的凭证', '2026-01-05', '2026-01-05'],
  ['本月的凭证', '2026-01-01', '2026-01-31'],
  ['上个月的流水', '2025-12-01', '2025-12-31'],
  ['2025年2月银行存款明细', '2025-02-01', '2025-02-28'],
  ['待审核凭证', undefined, undefined],
])('asked about “%s” looks from %s to %s', (question, start_date, end_date) => {
  expect(daysIn(question, '2026-01-15')).toEqual(start_date ? { start_date, end_date } : {})
})

// The form of a period tells its length: month, quarter or year.
it.each([
  ['上个月的净利润', '2025-12'],
  ['2025年第三季度赚了多少', '2025-Q3'],
  ['去年利润多少', '2025'],
  ['2024年的净利率', '2024'],
  ['利润多少', undefined],
])('asked “%s” takes the report of %s', (question, period) => expect(periodIn(question, '2026-01-15')).toBe(period))
