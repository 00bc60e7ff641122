/*
 * Fixes that last year is proposed through April 15, and that the year before stays on offer.
 */
import { expect, it } from 'vitest'
import { proposedTaxYear, taxYearsOn } from './tax-year.ts'

it.each([
  ['2026-12-31', 2026],
  ['2027-01-01', 2026],
  ['2027-04-15', 2026],
  ['2027-04-16', 2027],
])('on %s proposes the year %i', (today, year) => expect(proposedTaxYear(today)).toBe(year))

it('always offers the year before', () => expect(taxYearsOn('2027-08-01')).toEqual([2027, 2026]))
