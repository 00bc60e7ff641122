import type { Day } from '../dates.ts'
import { type Cents, formatFigure, notBelowZero, shareOf } from '../money.ts'

export type IitIncomeType = 'business' | 'comprehensive' | 'labor'

interface IitBracket {
  /** The highest taxable amount that it covers; the last one has none. */
  limit?: Cents
  rate: string
  quickDeduction: Cents
}
export type IitTable = readonly IitBracket[]

interface IitLaw {
  /** The first day of payment for which it holds. */
  from: Day
  tables: Readonly<Record<IitIncomeType, IitTable>>
  /** What everybody deducts from a year's comprehensive income. */
  basicDeduction: Cents
}

const yuan = (amount: number): Cents => BigInt(amount) * 100n
const bracket = (limit: number | undefined, rate: string, quickDeduction: number): IitBracket => ({
  ...(limit && { limit: yuan(limit) }),
  rate,
  quickDeduction: yuan(quickDeduction),
})

/** The newest first. */
const laws: readonly IitLaw[] = [
  {
    from: '2019-01-01',
    tables: {
      business: [
        bracket(30_000, '0.05', 0),
        bracket(90_000, '0.1', 1_500),
        bracket(300_000, '0.2', 10_500),
        bracket(500_000, '0.3', 40_500),
        bracket(undefined, '0.35', 65_500),
      ],
      comprehensive: [
        bracket(36_000, '0.03', 0),
        bracket(144_000, '0.1', 2_520),
        bracket(300_000, '0.2', 16_920),
        bracket(420_000, '0.25', 31_920),
        bracket(660_000, '0.3', 52_920),
        bracket(960_000, '0.35', 85_920),
        bracket(undefined, '0.45', 181_920),
      ],
      labor: [bracket(20_000, '0.2', 0), bracket(50_000, '0.3', 2_000), bracket(undefined, '0.4', 7_000)],
    },
    basicDeduction: yuan(60_000),
  },
]

function lawOn(day: Day): IitLaw {
  const law = laws.find(({ from }) => from <= day)
  if (!law) throw new RangeError(`no individual income tax table for ${day}`)
  return law
}

export const iitBracketTables = (day: Day) => lawOn(day).tables
export const basicDeductionOn = (day: Day): Cents => lawOn(day).basicDeduction

export interface IitResult {
  taxableIncome: Cents
  rate: string
  quickDeduction: Cents
  tax: Cents
}

export function applyBracket(table: IitTable, taxableIncome: Cents): IitResult {
  const row = table.find(({ limit }) => limit === undefined || taxableIncome <= limit)
  if (!row) throw new RangeError('the last bracket has a limit')
  const { rate, quickDeduction } = row
  return { taxableIncome, rate, quickDeduction, tax: notBelowZero(shareOf(taxableIncome, rate) - quickDeduction) }
}

export const businessIncomeTax = (revenue: Cents, costs: Cents, day: Day): IitResult =>
  applyBracket(lawOn(day).tables.business, notBelowZero(revenue - costs))

/** Of a whole year: what is paid into social insurance and the housing fund is deducted, then what family and home allow. */
export function comprehensiveIncomeTax(
  income: Cents,
  { special, additional }: { special: Cents; additional: Cents },
  day: Day,
): IitResult {
  const { tables, basicDeduction } = lawOn(day)
  return applyBracket(tables.comprehensive, notBelowZero(income - basicDeduction - special - additional))
}

/** Of a small payment for work or rights the law deducts 800, of any other a fifth. */
export const expensesOf = (payment: Cents): Cents =>
  payment <= yuan(4_000) ? yuan(800) : payment - shareOf(payment, '0.8')

/** What is withheld from a single payment for work outside an employment. */
export function laborRemunerationTax(payment: Cents, day: Day): IitResult & { netIncome: Cents } {
  const result = applyBracket(lawOn(day).tables.labor, notBelowZero(payment - expensesOf(payment)))
  return { ...result, netIncome: payment - result.tax }
}

export function bracketRangeLabel(table: IitTable, row: number): string {
  const [above, limit] = [table[row - 1]?.limit, table[row]?.limit]
  if (above === undefined) return `不超过 ${formatFigure(limit ?? 0n)}`
  return limit === undefined ? `超过 ${formatFigure(above)}` : `${formatFigure(above)} ~ ${formatFigure(limit)}`
}
