import type { JurisdictionCode } from '../../jurisdictions/index.ts'
import { type Cents, toDecimal } from '../../money.ts'
import type { AccountSums } from '../books.ts'
import type {
  BalanceSheetResult,
  CashFlowStatementResult,
  FinancialRatiosResult,
  IncomeStatementResult,
  Ratio,
} from './api.ts'
import { type CashHeld, evaluateCashFlow, type ToldCashFlows } from './cash-flow.ts'
import { type AccountLine, amountOf, evaluateForm, type FormLine, reportLine } from './form.ts'
import { type BalanceForm, type CashFlowForm, fill, type IncomeForm, linesOf } from './forms.ts'
import { generalBalanceSheet, generalCashFlowStatement, generalIncomeStatement } from './general.ts'
import {
  smallBalanceLines,
  smallBalanceSheet,
  smallCashFlowStatement,
  smallIncomeLines,
  smallIncomeStatement,
} from './small-enterprise.ts'

export interface Forms {
  balanceSheet: BalanceForm
  incomeStatement: IncomeForm
  cashFlowStatement: CashFlowForm
  /** How a form is called by its number. The fourth, the changes in equity, exists on the general standard only. */
  codeOf: (number: 1 | 2 | 3 | 4) => string
}

const small = {
  balanceSheet: smallBalanceSheet,
  incomeStatement: smallIncomeStatement,
  cashFlowStatement: smallCashFlowStatement,
}
const general = {
  balanceSheet: generalBalanceSheet,
  incomeStatement: generalIncomeStatement,
  cashFlowStatement: generalCashFlowStatement,
}

const ourCode = (number: number): string => `管理0${number}表`

/** Outside the mainland the same lines stand under a code of our own: no authority there takes the mainland's forms. */
export function formsFor(jurisdiction: JurisdictionCode, accountingStandard: string | null): Forms {
  if (jurisdiction !== 'CN') return { ...small, codeOf: ourCode }
  if (accountingStandard === 'enterprise') return { ...general, codeOf: (number) => `会企0${number}表` }
  return { ...small, codeOf: (number) => (number === 4 ? ourCode(number) : `会小企0${number}表`) }
}

type Figures<Result> = Omit<Extract<Result, { success: true }>, 'success' | 'header'>

/** As the books stood at the end of the range, and when it began, where that is known. */
export function balanceSheet(
  form: BalanceForm,
  sums: readonly AccountSums[],
  isStartKnown = true,
): Figures<BalanceSheetResult> {
  const amounts = evaluateForm(linesOf<AccountLine>(form), sums)
  const { total_assets: assets } = form.assets
  const { total_liabilities_and_equity: claims } = form.equity
  const difference = amountOf(amounts, 'closing', assets.no) - amountOf(amounts, 'closing', claims.no)
  return {
    ...fill(form, (line: AccountLine) =>
      reportLine(
        line,
        amountOf(amounts, 'closing', line.no),
        isStartKnown ? amountOf(amounts, 'opening', line.no) : undefined,
      ),
    ),
    is_balanced: difference === 0n,
    validation: { difference: toDecimal(difference) },
  }
}

export type IncomeFigures = Readonly<Record<keyof typeof smallIncomeLines, Cents>>

/** What a range has earned and spent, by name. The same on every form. */
export function incomeFigures(sums: readonly AccountSums[]): IncomeFigures {
  const amounts = evaluateForm(smallIncomeStatement.items, sums)
  const figures = Object.entries(smallIncomeLines).map(([name, no]) => [name, amountOf(amounts, 'activity', no)])
  return Object.fromEntries(figures) as IncomeFigures
}

/** The accounts behind such a figure. */
export function incomeAccounts(sums: readonly AccountSums[]): (figure: keyof IncomeFigures) => AccountSums[] {
  const amounts = evaluateForm(smallIncomeStatement.items, sums)
  return (figure) => {
    const ids = new Set(amounts.get(smallIncomeLines[figure])?.accounts.map(({ id }) => id))
    return sums.filter(({ id }) => ids.has(id))
  }
}

/** In the equity statement and in the ratios too. */
export const netProfitOf = (sums: readonly AccountSums[]): Cents => incomeFigures(sums).netProfit

/** Two ranges beside each other. */
export interface Columns {
  current: readonly AccountSums[]
  /** Undefined where the books don't know all of it. */
  previous: readonly AccountSums[] | undefined
  /** All that the previous range has earned, where its single lines aren't known. */
  previousProfit?: Cents | undefined
}

/** Of the same two ranges, where old books moved cash in them. */
export type ToldColumns = Partial<Record<keyof Pick<Columns, 'current' | 'previous'>, ToldCashFlows | undefined>>

export function incomeStatement(
  form: IncomeForm,
  { current, previous, previousProfit }: Columns,
): Figures<IncomeStatementResult> {
  const [now, then] = [evaluateForm(form.items, current), previous && evaluateForm(form.items, previous)]
  const revenue = amountOf(now, 'activity', ...form.revenue)
  const expenses = amountOf(now, 'activity', ...form.expenses)
  const margin = ratio(revenue - expenses, amountOf(now, 'activity', 1))
  return {
    items: form.items.map((line) =>
      reportLine(
        line,
        amountOf(now, 'activity', line.no),
        then ? amountOf(then, 'activity', line.no) : line.mark === 'total' ? previousProfit : undefined,
      ),
    ),
    summary: {
      total_revenue: toDecimal(revenue),
      total_expenses: toDecimal(expenses),
      net_profit: toDecimal(revenue - expenses),
      profit_margin: margin === null ? null : margin * 100,
    },
  }
}

export function cashFlowStatement(
  form: CashFlowForm,
  { current, previous }: Columns,
  held?: CashHeld,
  told: ToldColumns = {},
): Figures<CashFlowStatementResult> {
  const now = evaluateCashFlow(form, current, told.current)
  const then = previous && evaluateCashFlow(form, previous, told.previous)
  const known = new Map(
    held && [
      [form.beginning_balance.no, held.before],
      [form.net_increase.no, held.after - held.before],
      [form.ending_balance.no, held.after],
    ],
  )
  return fill(form, (line: FormLine<never>) =>
    reportLine(
      line,
      amountOf(now, 'activity', line.no),
      then ? amountOf(then, 'activity', line.no) : known.get(line.no),
    ),
  )
}

const ratio = (part: Cents, whole: Cents): Ratio => (whole > 0n ? Number(part) / Number(whole) : null)

/** When the range began, and at its end. */
export function totalAssets(sums: readonly AccountSums[]): { opening: Cents; closing: Cents } {
  const balance = evaluateForm(linesOf<AccountLine>(smallBalanceSheet), sums)
  const { assets } = smallBalanceLines
  return { opening: amountOf(balance, 'opening', assets), closing: amountOf(balance, 'closing', assets) }
}

/** From the form of small enterprises, which fits our chart, whatever form the company shows. */
export function financialRatios(sums: readonly AccountSums[]): Figures<FinancialRatiosResult> {
  const balance = evaluateForm(linesOf<AccountLine>(smallBalanceSheet), sums)
  const income = evaluateForm(smallIncomeStatement.items, sums)
  const end = (...lines: number[]) => amountOf(balance, 'closing', ...lines)
  /** Twice the average, so that no cent is lost. */
  const both = (...lines: number[]) => end(...lines) + amountOf(balance, 'opening', ...lines)
  const earned = (no: number) => amountOf(income, 'activity', no)
  const { current, inventories, accountsReceivable, assets, currentLiabilities, liabilities, equity } =
    smallBalanceLines
  const { revenue, costOfSales, netProfit } = smallIncomeLines
  const roe = ratio(2n * earned(netProfit), both(equity))
  const margin = ratio(earned(netProfit), earned(revenue))
  const assetTurnover = ratio(2n * earned(revenue), both(assets))
  return {
    solvency: {
      current_ratio: ratio(end(current), end(currentLiabilities)),
      quick_ratio: ratio(end(current) - end(inventories), end(currentLiabilities)),
      debt_to_asset_ratio: ratio(end(liabilities), end(assets)),
    },
    profitability: {
      gross_profit_margin: ratio(earned(revenue) - earned(costOfSales), earned(revenue)),
      net_profit_margin: margin,
      roe,
      roa: ratio(2n * earned(netProfit), both(assets)),
    },
    efficiency: {
      receivables_turnover: ratio(2n * earned(revenue), both(accountsReceivable)),
      inventory_turnover: ratio(2n * earned(costOfSales), both(inventories)),
      total_asset_turnover: assetTurnover,
    },
    dupont: {
      roe,
      net_profit_margin: margin,
      asset_turnover: assetTurnover,
      equity_multiplier: ratio(both(assets), both(equity)),
    },
  }
}
