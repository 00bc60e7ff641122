/*
 * Checks month by month what deductionsOfYear takes off in 2026 for different sets of records.
 * Each case runs its records through specialIn for twelve months and compares the result, in yuan,
 * with a list written as runs of equal months.
 */
import { expect, it } from 'vitest'
import { type DeductionsOfYear, deductionsOfYear, type StoredDeduction } from './in-force.ts'

/**
 * Takes yuan and stores cents. The overrides come last, so a case can replace the source or either
 * date.
 */
const kept = (
  type: StoredDeduction['type'],
  monthly: number,
  more: Partial<StoredDeduction> = {},
): StoredDeduction => ({
  source: 'settings',
  type,
  monthly: BigInt(monthly) * 100n,
  start: '2026-01-01',
  end: null,
  ...more,
})

/**
 * Months are compared as text, so they need the leading zero.
 */
const yuanByMonth = ({ specialIn }: DeductionsOfYear) =>
  Array.from({ length: 12 }, (_, index) => Number(specialIn(`2026-${String(index + 1).padStart(2, '0')}`)) / 100)
/**
 * The runs have to add up to twelve months, as in [2, 0], [3, 1000], [7, 0].
 */
const twelve = (...steps: [months: number, amount: number][]) =>
  steps.flatMap(([months, amount]) => Array<number>(months).fill(amount))

// In the case of the bare amount, 1100 of rent gives way to the detailed 1500 in July and August,
// returns in September, and is joined by 3000 in December to make 4100.
it.each<[string, StoredDeduction[], number[]]>([
  ['the register alone', [], twelve([12, 700])],
  [
    'one day counts the whole month',
    [kept('housing_loan', 1000, { start: '2026-03-31', end: '2026-05-01' })],
    twelve([2, 0], [3, 1000], [7, 0]),
  ],
  [
    'two children, and a parent',
    [
      kept('children_education', 2000),
      kept('children_education', 1000, { start: '2026-09-01' }),
      kept('elderly_support', 1500),
    ],
    twelve([8, 3500], [4, 4500]),
  ],
  [
    'a bare amount counts where nothing is told in detail for its type',
    [
      kept('housing_rent', 1100, { source: 'payroll' }),
      kept('housing_rent', 1500, { start: '2026-07-15', end: '2026-08-31' }),
      kept('elderly_support', 3000, { source: 'payroll', start: '2026-12-01' }),
    ],
    twelve([6, 1100], [2, 1500], [3, 1100], [1, 4100]),
  ],
  ['illness waits for the yearly settlement', [kept('serious_illness', 500, { source: 'payroll' })], twelve([12, 0])],
  ['another year says nothing', [kept('housing_loan', 1000, { end: '2025-12-31' })], twelve([12, 700])],
  [
    'what was cancelled in its first month never was',
    [kept('housing_loan', 1000, { start: '2026-06-10', end: '2026-05-31' })],
    twelve([12, 700]),
  ],
])('%s', (_, records, expected) => {
  // The register's 700 yuan count only where no record touches 2026; an illness record touches it,
  // so that case expects 0 and not 700.
  expect(yuanByMonth(deductionsOfYear(2026, records, 70_000n))).toEqual(expected)
})
