import { monthsBetween } from '../dates.ts'
import { type Cents, notBelowZero, shareOf, sumOf } from '../money.ts'
import { applyBracket } from '../tax/individual-income.ts'
import { monthlyAllowance, monthlyTable, yearlyTable } from './wage-law.ts'

/** What a payment has withheld. */
export interface Withheld {
  /** What family and home deduct. */
  special: Cents
  /** What the payment adds to the year's income that is taxed. */
  taxable: Cents
  tax: Cents
}

/** A wage or a bonus that joins the wages. */
export interface Payment {
  id: string
  /** "2026-01" */
  month: string
  pay: Cents
  /** Insurance, housing fund and other deductions, which lower the net pay too. */
  deducted: Cents
  /** What family and home deduct, where somebody typed it. */
  special?: Cents | undefined
  /** A bonus keeps no figure of what family and home deduct, so the next wage shows it. */
  isBonus?: boolean
  /** It stays as it was posted, whatever is found out later. */
  posted?: Withheld | undefined
}

export type WithholdingMethod = 'cumulative' | 'monthly' | 'commission'

/** One person's wages of a tax year. */
export interface PayYear {
  year: number
  method: WithholdingMethod
  /** The first month that counts 5,000: the latest of January, the hire month and the company's first wages. */
  firstMonth: string
  /** Before it, those in which somebody worked here who has come back since. */
  earlierMonths?: readonly string[]
  leaveMonth?: string | undefined
  /** Was paid here in all months of last year, and no more than 60,000. */
  hasWholeYearAtOnce?: boolean
  /** From before the first wage here. */
  opening?: { taxable: Cents; tax: Cents }
  /** What family and home deduct in a month, as it is known today. */
  specialIn: (month: string) => Cents
  /** What was deducted beyond it is taken back. */
  isSpecialDated?: boolean
  /** Posted contributions to a personal pension. */
  pensionIn: (month: string) => Cents
  payments: readonly Payment[]
}

type Posted = Payment & { posted: Withheld }
const isPosted = (payment: Payment): payment is Posted => payment.posted !== undefined

/**
 * The tax that each payment of a year withholds. Posted ones stay as they are; drafts are worked out by month, each after
 * all that is posted and the drafts before it, so that what a draft shows is what posting it withholds.
 */
export function withholdingOf(year: PayYear): Map<string, Withheld> {
  const results = new Map<string, Withheld>()
  const drafts = year.payments
    .filter((payment) => !isPosted(payment))
    .toSorted((one, other) => one.month.localeCompare(other.month) || Number(!!one.isBonus) - Number(!!other.isBonus))
  const done = year.payments.filter(isPosted)
  for (const draft of drafts) {
    const result = year.method === 'monthly' ? taxOfMonth(year, draft, done) : taxOfYearSoFar(year, draft, done)
    results.set(draft.id, result)
    done.push({ ...draft, posted: result })
  }
  return results
}

const sumsOf = (payments: readonly Posted[]): Withheld => ({
  special: sumOf(payments.map(({ posted }) => posted.special)),
  taxable: sumOf(payments.map(({ posted }) => posted.taxable)),
  tax: sumOf(payments.map(({ posted }) => posted.tax)),
})

/** Added up since January, or since the person came, up to the latest month that has been paid. */
function taxOfYearSoFar(year: PayYear, draft: Payment, done: readonly Posted[]): Withheld {
  const before = sumsOf(done)
  const opening = year.opening ?? { taxable: 0n, tax: 0n }
  const payments = [...done, draft]
  const [last = draft.month] = payments
    .map(({ month }) => month)
    .toSorted()
    .toReversed()
  const months = countedMonths(year, last)
  const pay = sumOf(payments.map((payment) => payment.pay))
  const isCommission = year.method === 'commission'
  const special = isCommission ? 0n : (draft.special ?? specialLeft(year, months, done))
  const income = isCommission
    ? shareOf(pay, '0.6')
    : pay -
      sumOf(payments.map(({ deducted }) => deducted)) -
      before.special -
      special -
      sumOf(monthsBetween(`${year.year}-01`, last).map(year.pensionIn))
  const allowance = BigInt(year.hasWholeYearAtOnce ? 12 : months.length) * monthlyAllowance(draft.month)
  const base = notBelowZero(income - allowance + opening.taxable)
  return {
    special: draft.isBonus ? 0n : special,
    taxable: notBelowZero(base - before.taxable - notBelowZero(opening.taxable)),
    tax: notBelowZero(applyBracket(yearlyTable(draft.month), base).tax - before.tax - opening.tax),
  }
}

function countedMonths({ firstMonth, earlierMonths = [], leaveMonth }: PayYear, last: string): string[] {
  const since = monthsBetween(firstMonth, leaveMonth !== undefined && leaveMonth < last ? leaveMonth : last)
  return [...new Set([...earlierMonths.filter((month) => month <= last), ...since])].sort()
}

/**
 * What is known of these months and no payment has deducted yet: what was told late is made up for, and what was told
 * wrongly is taken back, unless somebody typed it with the wage. What was deducted before the first month of which
 * anything is known came from elsewhere, and stands.
 */
function specialLeft(
  { specialIn, isSpecialDated }: PayYear,
  months: readonly string[],
  done: readonly Posted[],
): Cents {
  const first = months.find((month) => specialIn(month) > 0n)
  if (first === undefined) return 0n
  const known = sumOf(months.map(specialIn))
  const since = done.filter(({ month }) => month >= first)
  const left = known - sumsOf(since).special
  if (left >= 0n || !isSpecialDated) return notBelowZero(left)
  return -notBelowZero(sumsOf(since.filter(({ special }) => special === undefined)).special - known)
}

/** By itself, with what else was paid in the same month. */
function taxOfMonth(year: PayYear, draft: Payment, done: readonly Posted[]): Withheld {
  const others = done.filter(({ month }) => month === draft.month)
  const before = sumsOf(others)
  const special = draft.special ?? specialLeft(year, [draft.month], others)
  const income = sumOf([...others, draft].map(({ pay, deducted }) => pay - deducted))
  const base = notBelowZero(
    income - before.special - special - year.pensionIn(draft.month) - monthlyAllowance(draft.month),
  )
  return {
    special: draft.isBonus ? 0n : special,
    taxable: notBelowZero(base - before.taxable),
    tax: notBelowZero(applyBracket(monthlyTable(draft.month), base).tax - before.tax),
  }
}
