import { expect, it } from 'vitest'
import { accountingDay, addDays, isDay, lastOfMonth } from './dates.ts'

it('begins the accounting day at midnight in the mainland', () => {
  expect(accountingDay(new Date('2026-03-31T15:59:59Z'))).toBe('2026-03-31')
  expect(accountingDay(new Date('2026-03-31T16:00:00Z'))).toBe('2026-04-01')
})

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
