import type { Cents } from '../../money.ts'
import { evaluate, type Formula, type Known, larger, limited, notBelowZero, share, smaller, sum } from './formula.ts'

export interface ReturnLine {
  field: string
  label: string
  /** Of the authority's form, by which people copy it. */
  official: string
  /** Where it follows from others; else it comes from the books. */
  from?: Formula
  /** People may correct it in a draft. */
  isInput?: boolean
  look?: 'strong' | 'due'
  /** Begins a part of the form. */
  section?: string
}

/** What the books and earlier returns give beside the lines, and the rates of the rules in force. */
const given = {
  /** Small-scale sales on special invoices at the full rate, which get no reduction. */
  fullRateSales: 'full_rate_sales',
  /** What the income statement has between cost and profit. */
  otherProfit: 'other_profit',
  /** What is left of earlier years' losses. */
  openLosses: 'open_losses',
} as const

const reducedSales = sum(['taxable_sales_total'], [given.fullRateSales])

const vatSmallScale: readonly ReturnLine[] = [
  { field: 'taxable_sales_goods', label: '应税货物销售额', official: '1', isInput: true },
  { field: 'taxable_sales_services', label: '应税劳务销售额', official: '1', isInput: true },
  {
    field: 'taxable_sales_total',
    label: '应税销售额合计',
    official: '1',
    from: sum(['taxable_sales_goods', 'taxable_sales_services']),
    look: 'strong',
  },
  { field: 'tax_amount', label: '应纳税额', official: '15', from: share('taxable_sales_total', 'standard') },
  { field: 'tax_exemption_sales', label: '免税销售额', official: '9', isInput: true },
  {
    field: 'tax_exemption_amount',
    label: '减免税额',
    official: '16',
    // Where red invoices take back more than was sold, the tax comes back, but not the part that nobody had paid.
    from: limited(
      'taxable_sales_total',
      -1n,
      share(reducedSales, 'reduction'),
      smaller('tax_amount', share(notBelowZero(reducedSales), 'reduction')),
    ),
  },
  {
    field: 'tax_payable',
    label: '应纳税额',
    official: '20',
    from: sum(['tax_amount'], ['tax_exemption_amount']),
    look: 'strong',
  },
  { field: 'tax_prepaid', label: '本期预缴税额', official: '21', isInput: true },
  {
    field: 'tax_due',
    label: '本期应补(退)税额',
    official: '22',
    from: sum(['tax_payable'], ['tax_prepaid']),
    look: 'due',
  },
]

const deductible = sum(['input_vat_total', 'prior_period_credit'], ['input_vat_transferred_out'])

const vatGeneral: readonly ReturnLine[] = [
  { field: 'sales_amount_total', label: '销售额合计', official: '1+5+7+8', section: '一、销项税额' },
  { field: 'output_vat_13', label: '销项税额(13%)', official: '附列资料（一）1、2', isInput: true },
  { field: 'output_vat_9', label: '销项税额(9%)', official: '附列资料（一）3、4', isInput: true },
  { field: 'output_vat_6', label: '销项税额(6%)', official: '附列资料（一）5', isInput: true },
  {
    field: 'output_vat_total',
    label: '销项税额合计',
    official: '11',
    from: sum(['output_vat_13', 'output_vat_9', 'output_vat_6']),
    look: 'strong',
  },
  { field: 'input_vat_total', label: '进项税额合计', official: '12', isInput: true, section: '二、进项税额' },
  { field: 'input_vat_transferred_out', label: '进项税额转出', official: '14', isInput: true },
  { field: 'prior_period_credit', label: '上期留抵税额', official: '13' },
  {
    field: 'vat_payable',
    label: '应纳税额',
    official: '19',
    from: notBelowZero(sum(['output_vat_total'], [deductible])),
    look: 'strong',
    section: '三、税额计算',
  },
  {
    field: 'current_period_credit',
    label: '期末留抵税额',
    official: '20',
    from: notBelowZero(sum([deductible], ['output_vat_total'])),
  },
  { field: 'tax_prepaid', label: '本期预缴税额', official: '28', isInput: true },
  {
    field: 'tax_due',
    label: '本期应补(退)税额',
    official: '34',
    from: sum(['vat_payable'], ['tax_prepaid']),
    look: 'due',
  },
]

const beforeLosses = sum(['total_profit'], ['non_taxable_income', 'tax_exempt_income'])

/** Since January, as the form has it. */
const citQuarterly: readonly ReturnLine[] = [
  { field: 'operating_revenue', label: '营业收入', official: '1', isInput: true },
  { field: 'operating_cost', label: '营业成本', official: '2', isInput: true },
  {
    field: 'total_profit',
    label: '利润总额',
    official: '18',
    from: sum(['operating_revenue', given.otherProfit], ['operating_cost']),
    look: 'strong',
  },
  { field: 'non_taxable_income', label: '不征税收入', official: '20', isInput: true },
  { field: 'tax_exempt_income', label: '免税收入', official: '22', isInput: true },
  {
    field: 'loss_carryforward',
    label: '弥补以前年度亏损',
    official: '24',
    from: smaller(given.openLosses, notBelowZero(beforeLosses)),
  },
  {
    field: 'taxable_income',
    label: '应纳税所得额',
    official: '25',
    from: sum([beforeLosses], ['loss_carryforward']),
    look: 'strong',
  },
  {
    field: 'tax_amount',
    label: '应纳所得税额',
    official: '27−28',
    from: share(notBelowZero('taxable_income'), 'income_tax'),
    look: 'strong',
  },
  { field: 'tax_prepaid_prior_quarters', label: '已预缴所得税额', official: '30' },
  {
    field: 'tax_due',
    label: '本期应补(退)所得税额',
    official: '32',
    // What was prepaid too much comes back with the yearly return.
    from: larger(0n, sum(['tax_amount'], ['tax_prepaid_prior_quarters'])),
    look: 'due',
  },
]

export const returnLines = {
  vat_small_scale: vatSmallScale,
  vat_general: vatGeneral,
  cit_quarterly: citQuarterly,
} as const

/** Every line of a return, from what is known. A line asks only for those above it. */
export function fillReturn(lines: readonly ReturnLine[], { figures, rates }: Known): Record<string, Cents> {
  const filled = { ...figures }
  for (const { field, from } of lines)
    filled[field] = from ? evaluate(from, { figures: filled, rates }) : (figures[field] ?? 0n)
  return filled
}

/** The income that a rule is chosen by; the rate, and what follows from it, come later. */
export function taxableIncomeOf(figures: Known['figures']): Cents {
  const untilThere = citQuarterly.slice(0, citQuarterly.findIndex(({ field }) => field === 'taxable_income') + 1)
  return fillReturn(untilThere, { figures, rates: {} }).taxable_income ?? 0n
}
