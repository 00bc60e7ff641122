import { expect, it } from 'vitest'
import { ledgerRange } from './default-range.ts'

it.each([
  ['2026-01-15', '2025-12-15'],
  ['2026-03-31', '2026-03-03'],
  ['2028-03-31', '2028-03-02'],
  ['2026-05-31', '2026-05-01'],
])('shows on %s what happened since %s', (endDate, startDate) =>
  expect(ledgerRange(endDate)).toEqual({ startDate, endDate }),
)
