import { formatPercent } from '../../money.ts'
import { limited, notBelowZero, share, smaller, sum } from './formula.ts'
import type { ReturnKind } from './kind.ts'
import type { ReturnLine } from './lines.ts'

/** Where the rate has changed within the quarter, earlier sales come with their tax. */
const salesNow = sum(['taxable_sales_total'], ['earlier_rate_sales'])

/** Less than the full tax, and rounded as calculators do. Sales on special invoices at the full rate get no reduction. */
const reduction = sum(
  ['tax_amount'],
  ['earlier_rate_tax', share('full_rate_sales', 'standard'), share(sum([salesNow], ['full_rate_sales']), 'applied')],
)

const lines: readonly ReturnLine[] = [
  { field: 'taxable_sales_goods', label: '应税货物销售额', official: '1', isInput: true },
  { field: 'taxable_sales_services', label: '应税劳务销售额', official: '1', isInput: true },
  {
    field: 'taxable_sales_total',
    label: '应税销售额合计',
    official: '1',
    from: sum(['taxable_sales_goods', 'taxable_sales_services']),
    look: 'strong',
  },
  {
    field: 'tax_amount',
    label: '应纳税额',
    official: '15',
    from: sum(['earlier_rate_full_tax', share(salesNow, 'standard')]),
  },
  { field: 'tax_exemption_sales', label: '免税销售额', official: '9', isInput: true },
  {
    field: 'tax_exemption_amount',
    label: '减免税额',
    official: '16',
    // Where red invoices take back more than was sold, the tax comes back, but not the part that nobody had paid.
    from: limited('taxable_sales_total', -1n, reduction, smaller('tax_amount', notBelowZero(reduction))),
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

export const vatSmallScale = {
  label: '增值税纳税申报表（小规模纳税人）',
  period: 'quarterly',
  filing: 'vat',
  except: 'general',
  asked: /增值税/,
  form: {
    heading: '增值税纳税申报表（小规模纳税人适用）',
    tells: ({ tax_rate }) => `征收率: ${formatPercent(tax_rate ?? 0)}`,
    lines,
  },
} as const satisfies ReturnKind
