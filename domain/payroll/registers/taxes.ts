import { type Cents, shareOf } from '../../money.ts'
import { applyBracket, type IitTable, iitBracketTables } from '../../tax/individual-income.ts'
import type { Figures } from './register.ts'

/* What is withheld from single incomes, each by a rule of its own. */

const notBelowZero = (amount: Cents): Cents => (amount > 0n ? amount : 0n)

/** Of incomes that the law taxes alike, whatever their amount. */
export const flatTax = (gross: Cents, taxable = gross): Figures => {
  const tax = shareOf(notBelowZero(taxable), '0.2')
  return { gross, taxable: notBelowZero(taxable), tax, net: gross - tax }
}

const yearlyTable = (month: string): IitTable => iitBracketTables(`${month}-01`).comprehensive

/** The last payments of which a bonus may be taxed by itself. */
export const lastSeparateBonus = '2027-12'

/** A twelfth of the bonus finds the rate, and the month's quick deduction is taken once. */
export function separateBonus(gross: Cents, month: string): Figures {
  const table = yearlyTable(month).map((row) => ({ ...row, quickDeduction: row.quickDeduction / 12n }))
  const { tax } = applyBracket(table, gross)
  return { gross, taxable: gross, tax, net: gross - tax }
}
