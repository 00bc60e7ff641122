/*
 * Checks on which day a moment falls for a company's books, and which texts count as days.
 */
import { expect, it } from 'vitest'
import { accountingDay, addDays, isDay, lastOfMonth } from './dates.ts'

// Midnight at UTC+8 is 16:00 UTC. New York's is 04:00 UTC in April but 05:00 in January, so a
// fixed offset would fail there.
it.each([
  ['CN', '2026-03-31T15:59:59Z', '2026-03-31'],
  ['HK', '2026-03-31T16:00:00Z', '2026-04-01'],
  [undefined, '2026-03-31T16:00:00Z', '2026-04-01'],
  ['US', '2026-04-01T03:59:59Z', '2026-03-31'],
  ['US', '2026-04-01T04:00:00Z', '2026-04-01'],
  ['US', '2027-01-01T04:59:59Z', '2026-12-31'],
])('in %s the accounting day at %s is %s', (jurisdiction, moment, day) =>
  expect(accountingDay(new Date(moment), jurisdiction)).toBe(day),
)

// `2026-02-29` fits the pattern and fails only against the calendar.
it.each([
  ['2024-02-29', true],
  ['2026-02-29', false],
  ['2026-13-01', false],
  ['2026-1-1', false],
  ['0000-01-01', false],
])('knows whether %s is a day: %s', (text, valid) => expect(isDay(text)).toBe(valid))

it('counts days across months', () => {
  expect(lastOfMonth('2028-02-10')).toBe('2028-02-29')
  expect(addDays('2026-12-31', 1)).toBe('2027-01-01')
})
