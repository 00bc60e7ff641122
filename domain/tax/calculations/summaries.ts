import { formatPercent, parseAmount, toDecimal } from '../../money.ts'
import type { CalculationBasis, IncomeTaxCalculationResult, VatCalculationResult } from './api.ts'

/* What the screens show of a calculation, and what is kept of it. */

type SentAmount = string | number | undefined
const decimalOf = (amount: SentAmount): string => toDecimal(parseAmount(String(amount ?? '')) ?? 0n)

export interface VatCalculationSummary extends CalculationBasis {
  vat_rate: number
  output_vat: string
  input_vat: string
  vat_payable: string
  breakdown: { taxable_sales: string; vat_exempt_sales: string; export_sales: string }
}

/** Worked out from whole cents, the rate of a small sum is only about right. */
export const calculatedRateText = (rate: number): string => formatPercent(Number(rate.toFixed(3)))

export function vatSummary(
  sent: { vat_exempt_sales?: SentAmount; export_sales?: SentAmount },
  { taxable_amount, output_vat, input_vat, vat_payable, tax_context, rule }: VatCalculationResult,
): VatCalculationSummary {
  const taxable = Number(taxable_amount)
  return {
    vat_rate: taxable > 0 ? Number(output_vat) / taxable : 0,
    output_vat,
    input_vat,
    vat_payable,
    breakdown: {
      taxable_sales: taxable_amount,
      vat_exempt_sales: decimalOf(sent.vat_exempt_sales),
      export_sales: decimalOf(sent.export_sales),
    },
    tax_context,
    rule,
  }
}

export interface IncomeTaxCalculationSummary extends CalculationBasis {
  total_profit: string
  taxable_income: string
  is_small_micro_enterprise: boolean
  tax_rate: number
  effective_tax_rate: number
  /** Of a quarter as well as of a year. */
  annual_tax_liability: string
  breakdown: { tax_adjustments: string }
}

export const incomeTaxSummary = (
  sent: { tax_adjustments?: SentAmount },
  { total_profit, profit, is_small_micro, tax_rate, tax_payable, tax_context, rule }: IncomeTaxCalculationResult,
): IncomeTaxCalculationSummary => ({
  total_profit,
  taxable_income: profit,
  is_small_micro_enterprise: is_small_micro,
  tax_rate,
  effective_tax_rate: tax_rate,
  annual_tax_liability: tax_payable,
  breakdown: { tax_adjustments: decimalOf(sent.tax_adjustments) },
  tax_context,
  rule,
})

type Breakdown = Partial<VatCalculationSummary['breakdown'] & IncomeTaxCalculationSummary['breakdown']>

/** Of whichever tax, as it stands in the history; older ones may lack what was added since. */
export type StoredSummary = Partial<Omit<VatCalculationSummary & IncomeTaxCalculationSummary, 'breakdown'>> & {
  breakdown?: Breakdown
}
