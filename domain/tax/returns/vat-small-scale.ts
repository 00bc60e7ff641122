import { formatPercent } from '../../money.ts'
import { limited, notBelowZero, share, smaller, sum } from './formula.ts'
import type { ReturnKind } from './kind.ts'
import type { ReturnLine } from './lines.ts'

/** Sales on special invoices at the full rate get no reduction. */
const reducedSales = sum(['taxable_sales_total'], ['full_rate_sales'])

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
