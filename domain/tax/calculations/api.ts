import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { Day } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import type { StoredSummary } from './summaries.ts'

/** Tools send plain numbers, screens what people typed. */
const SomeAmount = z
  .union([z.string(), z.number()], '请填写金额')
  .transform(String)
  .pipe(Amount)
  .transform((text) => parseAmount(text) ?? 0n)
const OptionalAmount = SomeAmount.default(0n)

/** The published rule behind a figure, with the document that it comes from. */
export interface AppliedRule {
  version_id: string
  name: string
  authority_title: string
  authority_reference: string
  authority_url: string
}

/** For where and for which day a tax was worked out. */
export interface TaxContext {
  location_label: string
  as_of_date: string
  eligible_special_zone_codes: string[]
}

export interface CalculationBasis {
  tax_context?: TaxContext | null
  rule?: AppliedRule | null
}

export interface VatCalculationResult extends CalculationBasis {
  taxable_amount: string
  output_vat: string
  input_vat: string
  vat_payable: string
}

export interface IncomeTaxCalculationResult extends CalculationBasis {
  /** Before adjustments. */
  total_profit: string
  /** After them: the taxable income. */
  profit: string
  is_small_micro: boolean
  tax_rate: number
  tax_payable: string
}

/** A period's income statement in the lines of the calculator; together they give its profit before tax. */
export interface IncomeStatementBasis {
  income: {
    /** With gains from investments. */
    revenue: string
    /** With losses from investments. */
    cost: string
    taxesAndSurcharges: string
    sellingExpenses: string
    adminExpenses: string
    financialExpenses: string
    nonOperatingIncome: string
    nonOperatingExpenses: string
  }
  period: { start_date: string; end_date: string }
  source?: string
}

export interface TaxCalculationRecord {
  id: string
  tax_type: string
  taxpayer_type: string | null
  status: string
  tax_year: number
  tax_month: number | null
  tax_quarter: number | null
  calculation_result: StoredSummary
  created_at: string
}

const CalculatedTaxpayers = ['general', 'small_scale'] as const
export type CalculatedTaxpayer = (typeof CalculatedTaxpayers)[number]

const VatSales = z.object({
  /** All of them, exempt and export sales too. */
  total_sales: SomeAmount.refine((sales) => sales >= 0n, '销售额不能小于 0'),
  vat_exempt_sales: OptionalAmount,
  export_sales: OptionalAmount,
  /** Of the taxable ones: they are never exempt, however little a small company sells. */
  special_invoice_sales: OptionalAmount,
})
export type VatSales = z.output<typeof VatSales>

/** A rule has changed within the period. The answer names the parts, whose sales have to be told apart. */
export const VAT_RULE_CHANGES = 'TAX_RULE_CHANGES'
export interface VatPart {
  start: string
  end: string
}

export const VatCalculationRequest = z
  .object({
    workspace_id: z.uuid().optional(),
    taxpayer_type: z.enum(CalculatedTaxpayers, '请选择纳税人类型'),
    period_start_date: Day,
    period_end_date: Day,
    financial_data: VatSales.extend({ input_vat_deductible: OptionalAmount }),
    /** What of all that was sold from each of these days on, where the rule has changed. */
    parts: z
      .array(VatSales.extend({ start: Day }))
      .max(12)
      .optional(),
  })
  .refine(({ period_start_date: start, period_end_date: end }) => start <= end, {
    path: ['period_start_date'],
    message: '开始日期不能晚于结束日期，请重新选择',
  })

export const IncomeTaxCalculationRequest = z.object({
  workspace_id: z.uuid().optional(),
  period: z.enum(['quarterly', 'annual'], '请选择计算周期'),
  period_end_date: Day,
  /** As the caller sees it; the rule decides. */
  enterprise_type: z.enum(['small_micro', 'general']).optional(),
  employees: z.number().int().min(0).optional(),
  total_assets: OptionalAmount,
  financial_data: z.object({
    total_revenue: SomeAmount.refine((revenue) => revenue >= 0n, '营业收入不能小于 0'),
    total_expenses: OptionalAmount,
    tax_adjustments: OptionalAmount,
  }),
})

const calculators = ['tax:calculate', 'tax:manage'] as const

export const taxCalculationsApi = {
  vat: endpoint('POST /api/tax/vat', calculators, {
    act: ['create', 'tax_calculation'],
    body: VatCalculationRequest,
    reply: reply<VatCalculationResult>(),
  }),
  incomeTax: endpoint('POST /api/tax/income-tax', calculators, {
    act: ['create', 'tax_calculation'],
    body: IncomeTaxCalculationRequest,
    reply: reply<IncomeTaxCalculationResult>(),
  }),
  incomeBasis: endpoint('POST /api/tax/income-statement-basis', 'tax:view', {
    isLogged: false,
    body: z.object({ workspace_id: z.uuid().optional(), period_id: z.uuid('请选择会计期间') }),
    reply: reply<IncomeStatementBasis>(),
  }),
  list: endpoint('GET /api/tax-calculations', 'tax:view', {
    query: z.object({ workspace_id: z.uuid().optional() }),
    reply: reply<TaxCalculationRecord[]>(),
  }),
}
