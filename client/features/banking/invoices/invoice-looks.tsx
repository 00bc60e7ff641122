import { ToneBadge } from '#client/ui/badge.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import {
  type BusinessVatInvoice,
  InvoiceDirectionLabels,
  InvoiceStatusLabels,
} from '#domain/banking/invoices/invoice.ts'

export const CROSS_YEAR_NOTE = '跨年度红冲，待定性'

export const counterpartyOf = ({ direction, buyer_name, seller_name }: BusinessVatInvoice): string =>
  direction === 'output' ? buyer_name : seller_name

/** "13.00" is "13%", "1.50" is "1.5%". */
export const rateOf = (rate: string): string => `${Number(rate)}%`
export const ratesOf = ({ tax_rates: rates }: BusinessVatInvoice): string => rates.map(rateOf).join('/')

export const DirectionBadge = ({ direction }: Pick<BusinessVatInvoice, 'direction'>) => (
  <ToneBadge tone={direction === 'output' ? 'primary' : 'neutral'}>{InvoiceDirectionLabels[direction]}</ToneBadge>
)

export const InvoiceStatusBadge = ({ status }: Pick<BusinessVatInvoice, 'status'>) => (
  <StateBadge>{InvoiceStatusLabels[status]}</StateBadge>
)

export const BookedMark = ({ has_entry }: Pick<BusinessVatInvoice, 'has_entry'>) => (
  <span className={has_entry ? 'text-primary' : 'text-muted-foreground'}>{has_entry ? '已关联' : '未关联'}</span>
)
