import { expect, it } from 'vitest'
import { ledgerRange } from './default-range.ts'

const march = { startDate: '2026-03-01', endDate: '2026-03-31' }
const lastThreeMonths = { startDate: '2026-09-24', endDate: '2026-12-24' }

it.each([
  ['this month', undefined, { startDate: '2026-12-01', endDate: '2026-12-26' }],
  ['the days typed last', { days: march, on: '2026-12-24' }, march],
  [
    'the span chosen last, up to today',
    { days: lastThreeMonths, on: '2026-12-24' },
    { startDate: '2026-09-26', endDate: '2026-12-26' },
  ],
])('opens ledgers with %s', (_, last, days) => expect(ledgerRange('2026-12-26', last)).toEqual(days))
