/*
 * Checks that a date range and its preset lead to each other, and that the month arithmetic and
 * date patterns beneath hold at their edges.
 */
import { expect, it } from 'vitest'
import { presetDateRange, presetOf } from './date-presets.ts'
import { addMonths, formatDateValue } from './dates.ts'

// February 1 is both today and the start of the month, so the earlier preset wins.
it.each([
  ['2027-02-01', '2027-02-01', '今天 before 本月', 'today'],
  ['2027-01-01', '2027-01-20', '本月 before 今年', 'this_month'],
  ['2027-01-01', '2027-03-20', 'the year so far', 'this_year'],
  ['2027-02-28', '2027-03-31', 'a month that is shorter', 'last_month'],
  ['2027-03-02', '2027-03-20', 'nothing in particular', 'custom'],
])('from %s to %s is %s', (startDate, today, _, preset) => {
  expect(presetOf({ startDate, endDate: today }, today)).toBe(preset)
  // A custom range has no start rule to compute it back from; the cast merely satisfies the
  // parameter's type.
  if (preset !== 'custom') expect(presetDateRange(preset as 'today', today)).toEqual({ startDate, endDate: today })
})

it('counts months back from long ones and over the year', () => {
  expect(addMonths('2028-03-31', -1)).toBe('2028-02-29')
  expect(addMonths('2027-01-15', -12)).toBe('2026-01-15')
  expect(addMonths('2026-11-30', 3)).toBe('2027-02-28')
})

// The `Date` is built from local parts and read by local getters, so the expected text holds in
// any time zone. February 31 has the right shape but is refused rather than rolled into March.
it.each<[Parameters<typeof formatDateValue>[0], string, string]>([
  ['2024-03-05', 'yyyy-MM-dd', '2024-03-05'],
  ['2024-03-05', 'yyyy年MM月dd日', '2024年03月05日'],
  [new Date(2024, 2, 5, 7, 8), 'MM-dd HH:mm', '03-05 07:08'],
  ['2024-03-05', 'yyyy年M月d日', '2024年3月5日'],
  ['2024-02-31', 'yyyy-MM-dd', '--'],
  ['', 'yyyy-MM-dd', '--'],
  ['gestern', 'yyyy-MM-dd', '--'],
])('writes %s by the pattern %s', (value, pattern, text) => expect(formatDateValue(value, pattern)).toBe(text))
