/*
 * Translates between the entries of the income tax form, the service's request and the books'
 * income statement. Books fill in the form through figuresFromBooks, and incomeTaxRequest later
 * condenses the entries into the request. Amounts stay decimal text at both ends and are summed in
 * cents between, so no fractions get lost.
 */
import type { Day } from '../../dates.ts'
import { sumOf, toCents, toDecimal } from '../../money.ts'
import type { IncomeStatementBasis } from './api.ts'

export const TaxAdjustmentLabels = {
  business_entertainment: '业务招待费调整',
  advertising_expense: '广告费调整',
  donation_expense: '捐赠支出调整',
  asset_depreciation: '资产折旧调整',
  other_adjustments: '其他调整',
} as const
/**
 * Object.keys is typed as plain strings, hence the cast. The order is that of the labels above.
 */
export const TaxAdjustments = Object.keys(TaxAdjustmentLabels) as (keyof typeof TaxAdjustmentLabels)[]

export interface IncomeFigures {
  total_revenue: string
  total_cost: string
  operating_expenses: string
  non_operating_income: string
  non_operating_expenses: string
}

/** What the form for corporate income tax holds; amounts are decimal text. */
export interface IncomeTaxCalculationInput {
  workspace_id: string
  calculation_period: 'quarterly' | 'annual'
  period_end_date: Day
  /**
   * Adjustments carry a sign: a negative one lowers the taxable income.
   */
  financial_data: IncomeFigures & { tax_adjustments: readonly string[] }
  enterprise_info: { employee_count?: number | undefined; total_assets?: number | undefined }
}

/** The service takes expenses and adjustments as one figure each. */
export function incomeTaxRequest({
  workspace_id,
  calculation_period: period,
  period_end_date,
  financial_data,
  enterprise_info: { employee_count: employees, total_assets },
}: IncomeTaxCalculationInput) {
  const { total_cost, operating_expenses, non_operating_expenses, non_operating_income } = financial_data
  const spent = sumOf([total_cost, operating_expenses, non_operating_expenses].map(toCents))
  // A fact that isn't known counts as 0 and so never makes a company too large. Exactly 300
  // employees or 50,000,000 of assets still pass.
  const isTooLarge = (employees ?? 0) > 300 || (total_assets ?? 0) > 50_000_000
  // Facts are tested against undefined, so a known 0 is sent while an unknown one leaves no key.
  // Non-operating income has no field in the request and is taken off the expenses, which can make
  // them negative; revenue stays as entered.
  return {
    workspace_id,
    period,
    period_end_date,
    enterprise_type: isTooLarge ? ('general' as const) : ('small_micro' as const),
    ...(employees !== undefined && { employees }),
    ...(total_assets !== undefined && { total_assets }),
    financial_data: {
      total_revenue: financial_data.total_revenue,
      total_expenses: toDecimal(spent - toCents(non_operating_income)),
      tax_adjustments: toDecimal(sumOf(financial_data.tax_adjustments.map(toCents))),
    },
  }
}

/** The books' income statement as the form's entries. */
export function figuresFromBooks({ income, period, source }: IncomeStatementBasis) {
  const { taxesAndSurcharges, sellingExpenses, adminExpenses, financialExpenses } = income
  // These four share the form's single entry for operating expenses. Cost and non-operating
  // expenses have their own entries and must stay out, or they would count twice in the request.
  const expenses = [taxesAndSurcharges, sellingExpenses, adminExpenses, financialExpenses]
  const figures: IncomeFigures = {
    total_revenue: income.revenue,
    total_cost: income.cost,
    operating_expenses: toDecimal(sumOf(expenses.map(toCents))),
    non_operating_income: income.nonOperatingIncome,
    non_operating_expenses: income.nonOperatingExpenses,
  }
  return { figures, start: period.start_date, end: period.end_date, source: source || '统一会计事实层' }
}
