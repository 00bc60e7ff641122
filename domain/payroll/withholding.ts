import { type Cents, shareOf, sumOf } from '../money.ts'
import { applyBracket, type IitTable, iitBracketTables } from '../tax/individual-income.ts'

/** A wage or a bonus that joins the wages. */
export interface Payment {
  id: string
  /** "2026-01" */
  month: string
  pay: Cents
  /** Insurance, housing fund and other deductions, which lower the net pay too. */
  deducted: Cents
  /** What family and home deduct, where that is fixed: typed by hand, or posted. */
  special?: Cents | undefined
  /** Posted: so much was withheld, whatever is found out later. */
  withheld?: Cents | undefined
}

export type WithholdingMethod = 'cumulative' | 'monthly' | 'commission'

/** One person's wages of a tax year. */
export interface PayYear {
  year: number
  method: WithholdingMethod
  /** The first month that counts 5,000: the latest of January, the hire month and the company's first wages. */
  firstMonth: string
  leaveMonth?: string | undefined
  /** Was paid here in all months of last year, and no more than 60,000. */
  hasWholeYearAtOnce?: boolean
  /** From before the first wage here. */
  opening?: { taxable: Cents; tax: Cents }
  /** What family and home deduct in a month, as it is known today. */
  specialIn: (month: string) => Cents
  /** Posted contributions to a personal pension. */
  pensionIn: (month: string) => Cents
  payments: readonly Payment[]
}

export interface Withheld {
  special: Cents
  /** What the payment adds to the income that is taxed. */
  taxable: Cents
  tax: Cents
}

const monthlyAllowance = 500_000n
const notBelowZero = (amount: Cents): Cents => (amount > 0n ? amount : 0n)

export const monthsBetween = (first: string, last: string): string[] => {
  const months: string[] = []
  const [year = 0, month = 0] = first.split('-').map(Number)
  for (let next = year * 12 + month - 1; ; next++) {
    const text = `${Math.floor(next / 12)}-${String((next % 12) + 1).padStart(2, '0')}`
    if (text > last) return months
    months.push(text)
  }
}

const monthlyTable = (table: IitTable): IitTable =>
  table.map(({ limit, rate, quickDeduction }) => ({
    ...(limit && { limit: limit / 12n }),
    rate,
    quickDeduction: quickDeduction / 12n,
  }))

/**
 * The tax that each payment of a year withholds. Posted ones stay as they are; drafts are worked out by month, each after
 * all that is posted and the drafts before it, so that what a draft shows is what posting it withholds.
 */
export function withholdingOf(year: PayYear): Map<string, Withheld> {
  const results = new Map<string, Withheld>()
  const posted = year.payments.filter(({ withheld }) => withheld !== undefined)
  const drafts = year.payments
    .filter(({ withheld }) => withheld === undefined)
    .toSorted((one, other) => one.month.localeCompare(other.month))
  const done = [...posted]
  for (const draft of drafts) {
    const result = year.method === 'monthly' ? taxOfMonth(year, draft, done) : taxOfYearSoFar(year, draft, done)
    results.set(draft.id, result)
    done.push({ ...draft, special: result.special, withheld: result.tax })
  }
  return results
}

const tableOf = ({ year }: PayYear): IitTable => iitBracketTables(`${year}-01-01`).comprehensive

/** Added up since January, or since the person came, up to the latest month that has been paid. */
function taxOfYearSoFar(year: PayYear, draft: Payment, done: readonly Payment[]): Withheld {
  const payments = [...done, draft]
  const last =
    payments
      .map(({ month }) => month)
      .sort()
      .at(-1) ?? draft.month
  const months = countedMonths(year, last)
  const allowance = year.hasWholeYearAtOnce ? 12n * monthlyAllowance : BigInt(months.length) * monthlyAllowance
  const isCommission = year.method === 'commission'
  const special = isCommission ? 0n : (draft.special ?? specialLeft(year, months, done))
  const income = sumOf(payments.map(({ pay }) => (isCommission ? shareOf(pay, '0.6') : pay)))
  const deducted = isCommission
    ? 0n
    : sumOf(payments.map((payment) => payment.deducted + (payment.special ?? 0n))) +
      (draft.special === undefined ? special : 0n) +
      sumOf(months.map(year.pensionIn))
  const base = income - deducted - allowance + (year.opening?.taxable ?? 0n)
  const { tax } = applyBracket(tableOf(year), notBelowZero(base))
  const withheld = sumOf(done.map((payment) => payment.withheld ?? 0n)) + (year.opening?.tax ?? 0n)
  return { special, taxable: notBelowZero(base), tax: notBelowZero(tax - withheld) }
}

const countedMonths = ({ firstMonth, leaveMonth }: PayYear, last: string): string[] =>
  monthsBetween(firstMonth, leaveMonth !== undefined && leaveMonth < last ? leaveMonth : last)

/** What is known of the counted months and no payment has deducted yet: what was told late is made up for. */
const specialLeft = ({ specialIn }: PayYear, months: readonly string[], done: readonly Payment[]): Cents =>
  notBelowZero(sumOf(months.map(specialIn)) - sumOf(done.map(({ special }) => special ?? 0n)))

/** By itself, with what else was paid in the same month. */
function taxOfMonth(year: PayYear, draft: Payment, done: readonly Payment[]): Withheld {
  const before = done.filter(({ month }) => month === draft.month)
  const special = draft.special ?? specialLeft(year, [draft.month], before)
  const taken = sumOf([...before, { ...draft, special }].map((payment) => payment.deducted + (payment.special ?? 0n)))
  const pay = sumOf([...before, draft].map((payment) => payment.pay))
  const base = notBelowZero(pay - taken - year.pensionIn(draft.month) - monthlyAllowance)
  const { tax } = applyBracket(monthlyTable(tableOf(year)), base)
  return { special, taxable: base, tax: notBelowZero(tax - sumOf(before.map(({ withheld }) => withheld ?? 0n))) }
}
