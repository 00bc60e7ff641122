import { monthsIn } from '../../dates.ts'
import { type Cents, notBelowZero, portionOf, shareOf, sumOf, toDecimal } from '../../money.ts'
import { applyBracket, expensesOf, laborRemunerationTax } from '../../tax/individual-income.ts'
import { monthlyAllowance, monthlyTable, yearlyAllowance, yearlyTable } from '../wage-law.ts'
import type { Figures } from './register.ts'

/* What is withheld from single incomes, each by a rule of its own. */

/** Of incomes that the law taxes alike, whatever their amount. */
export const flatTax = (gross: Cents, taxable = gross): Figures => {
  const tax = shareOf(notBelowZero(taxable), '0.2')
  return { gross, taxable: notBelowZero(taxable), tax, net: gross - tax }
}

/** The last payments of which a bonus may be taxed by itself. */
export const lastSeparateBonus = '2027-12'

/** A twelfth of the bonus finds the rate, and the month's quick deduction is taken once. */
export function separateBonus(gross: Cents, month: string): Figures {
  const table = yearlyTable(month).map((row) => ({ ...row, quickDeduction: row.quickDeduction / 12n }))
  const { tax } = applyBracket(table, gross)
  return { gross, taxable: gross, tax, net: gross - tax }
}

/** What was paid to the same person before, and what of it was withheld. */
interface Paid {
  month: string
  figures: Figures
}

const paidIn = (month: string, paid: readonly Paid[]) => paid.filter((one) => one.month === month)

const grossOf = (paid: readonly Paid[]): Cents => sumOf(paid.map(({ figures }) => figures.gross))

/** What these payments add to those before them, so that together they owe the tax of their sum. */
function addedTo(before: readonly Paid[], gross: Cents, found: { taxable: Cents; tax: Cents }): Figures {
  const taxable = found.taxable - sumOf(before.map(({ figures }) => figures.taxable))
  const tax = notBelowZero(found.tax - sumOf(before.map(({ figures }) => figures.tax)))
  return { gross, taxable: notBelowZero(taxable), tax, net: gross - tax }
}

/** All that somebody is paid for work in a month is one payment. */
export function laborFee(gross: Cents, month: string, before: readonly Paid[]): Figures {
  const ofMonth = paidIn(month, before)
  const earlier = grossOf(ofMonth)
  const { taxableIncome, rate, quickDeduction, tax } = laborRemunerationTax(earlier + gross, `${month}-01`)
  const deduction = expensesOf(earlier + gross) - (earlier > 0n ? expensesOf(earlier) : 0n)
  return {
    ...addedTo(ofMonth, gross, { taxable: taxableIncome, tax }),
    details: {
      expense_deduction: toDecimal(deduction),
      withholding_rate: rate,
      quick_deduction: toDecimal(quickDeduction),
    },
  }
}

/** For interns and workers of platforms: the year so far by the table of wages, since the first payment of the year. */
export function cumulativeLaborFee(gross: Cents, month: string, before: readonly Paid[]): Figures {
  const [first = month, ...others] = [month, ...before.map((paid) => paid.month)].sort()
  const months = monthsIn(first, others.at(-1) ?? month)
  const income = shareOf(grossOf(before) + gross, '0.8')
  const base = notBelowZero(income - BigInt(months) * monthlyAllowance(month))
  const { rate, quickDeduction, tax } = applyBracket(yearlyTable(month), base)
  const figures = addedTo(before, gross, { taxable: base, tax })
  return {
    ...figures,
    details: {
      expense_deduction: toDecimal(gross - figures.taxable),
      withholding_rate: rate,
      quick_deduction: toDecimal(quickDeduction),
    },
  }
}

const ofRoyalties = (gross: Cents, isManuscript: boolean) => {
  const deduction = expensesOf(gross)
  const whole = notBelowZero(gross - deduction)
  return { deduction, whole, reduction: isManuscript ? shareOf(whole, '0.3') : 0n }
}

/**
 * For the use of a right or a work, a month's payments as one, as they are declared; of what an author earns, the law
 * leaves out another three tenths.
 */
export function royalty(gross: Cents, isManuscript: boolean, month: string, before: readonly Paid[]): Figures {
  const ofMonth = paidIn(month, before)
  const earlier = grossOf(ofMonth)
  const now = ofRoyalties(earlier + gross, isManuscript)
  const then = earlier > 0n ? ofRoyalties(earlier, isManuscript) : { deduction: 0n, whole: 0n, reduction: 0n }
  const taxable = now.whole - now.reduction
  return {
    ...addedTo(ofMonth, gross, { taxable, tax: shareOf(taxable, '0.2') }),
    details: {
      expense_deduction: toDecimal(now.deduction - then.deduction),
      taxable_income: toDecimal(now.whole - then.whole),
      manuscript_reduction: toDecimal(now.reduction - then.reduction),
    },
  }
}

/** Shares that employees get: all gains of a year together, by the yearly table, with nothing deducted. */
export function equityGain(gross: Cents, month: string, before: readonly Paid[]): Figures {
  const taxable = grossOf(before) + gross
  return addedTo(before, gross, { taxable, tax: applyBracket(yearlyTable(month), taxable).tax })
}

/** What the whole of a compensation owes. */
type Owed = { taxable: Cents; tax: Cents }

/** Whoever gets a compensation in parts is free of tax on it once. */
export function severancePay(gross: Cents, before: readonly Paid[], owedOn: (whole: Cents) => Owed): Figures {
  const figures = addedTo(before, gross, owedOn(grossOf(before) + gross))
  return { ...figures, details: { exempt_amount: toDecimal(notBelowZero(gross - figures.taxable)) } }
}

/** Free up to three yearly wages of the place; the rest in one sum, however long somebody has worked here. */
export function terminationPay(gross: Cents, monthlyWageOfPlace: Cents, month: string): Owed {
  const taxable = notBelowZero(gross - monthlyWageOfPlace * 36n)
  return { taxable, tax: applyBracket(yearlyTable(month), taxable).tax }
}

/** Spread over the years that are left until the statutory age, each with its 60,000. */
export function earlyRetirementPay(gross: Cents, years: string, month: string): Owed {
  const allowance = yearlyAllowance(month)
  const ofYear = notBelowZero(portionOf(gross, '1', years) - allowance)
  return {
    taxable: notBelowZero(gross - shareOf(allowance, years)),
    tax: shareOf(applyBracket(yearlyTable(month), ofYear).tax, years),
  }
}

/** A month's part with the wage of the month finds the rate; the wage's own tax is withheld with the wage. */
export function internalRetirementPay(gross: Cents, wage: Cents, years: string, month: string): Owed {
  const [table, allowance] = [monthlyTable(month), monthlyAllowance(month)]
  const ofMonth = portionOf(gross, '1', years) / 12n
  const { rate, quickDeduction } = applyBracket(table, notBelowZero(ofMonth + wage - allowance))
  const whole = shareOf(notBelowZero(gross + wage - allowance), rate) - quickDeduction
  const ofWage = applyBracket(table, notBelowZero(wage - allowance)).tax
  return { taxable: gross, tax: notBelowZero(whole - ofWage) }
}

/** A month's pension has a table of its own, without the 5,000. */
export function annuity(gross: Cents, month: string, before: readonly Paid[]): Figures {
  const ofMonth = paidIn(month, before)
  const taxable = grossOf(ofMonth) + gross
  return addedTo(ofMonth, gross, { taxable, tax: applyBracket(monthlyTable(month), taxable).tax })
}

/** Pensions whose contributions were deducted before, at the rate that was promised then. */
export function deferredPension(gross: Cents, share: string, rate: string): Figures {
  const taxable = shareOf(gross, share)
  const tax = shareOf(taxable, rate)
  return { gross, taxable, tax, net: gross - tax }
}
