import { type Day, daysBetween } from '../../dates.ts'
import { type Cents, portionOf } from '../../money.ts'

interface Debt {
  principal?: Cents | undefined
  /** A share of the principal for each year, as an exact decimal: "0.0365". */
  interest_rate?: string | undefined
  interest_start_date?: Day | undefined
}

export const daysOwed = (start: Day, today: Day): number => Math.max(0, daysBetween(start, today))

/** By the days that have passed, in a year of 365. */
export function interestOn({ principal, interest_rate, interest_start_date }: Debt, today: Day): Cents {
  if (!principal || !interest_rate || !interest_start_date) return 0n
  return portionOf(principal * BigInt(daysOwed(interest_start_date, today)), interest_rate, '365')
}

/** "3.6" per cent as a share: "0.036". */
export const shareOfPercent = (percent: string): string =>
  (Number(percent) / 100).toFixed(10).replace(/\.?0+$/, '') || '0'

/** The loan prime rate for a year, in per cent from a day on. It is published on the 20th of each month. */
const primeRates: readonly (readonly [since: Day, rate: number])[] = [
  ['2019-08-20', 4.25],
  ['2019-09-20', 4.2],
  ['2019-11-20', 4.15],
  ['2020-02-20', 4.05],
  ['2020-04-20', 3.85],
  ['2021-12-20', 3.8],
  ['2022-01-20', 3.7],
  ['2022-08-22', 3.65],
  ['2023-06-20', 3.55],
  ['2023-08-21', 3.45],
  ['2024-07-22', 3.35],
  ['2024-10-21', 3.1],
  ['2025-05-20', 3],
]

export interface LawfulRates {
  /** From and to, for goods and services. */
  sale: readonly [string, string]
  loan: string
  /** Above this no court helps a lender. */
  loanCeiling: string
}

const timesAllowed = 4

const ceilings = primeRates.map(([, rate]) => rate * timesAllowed)
/** Between these it was on each day that is known. */
export const loanCeilings = { lowest: Math.min(...ceilings), highest: Math.max(...ceilings) }

/** What may be asked, in per cent a year, where nothing was agreed; undefined for older debts. */
export function lawfulRates(since: Day): LawfulRates | undefined {
  const rate = primeRates.findLast(([from]) => from <= since)?.[1]
  if (rate === undefined) return undefined
  const times = (factor: number) => (rate * factor).toFixed(2)
  return { sale: [times(1.3), times(1.5)], loan: times(1), loanCeiling: times(timesAllowed) }
}
