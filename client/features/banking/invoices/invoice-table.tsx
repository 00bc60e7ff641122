import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import type { Column } from '#client/ui/data-table.tsx'
import {
  type BusinessVatInvoice,
  InvoiceDirectionLabels,
  InvoiceStatusLabels,
  InvoiceTypeShortLabels,
} from '#domain/banking/invoices/invoice.ts'
import { formatAmount } from '#domain/money.ts'
import {
  BookedMark,
  CROSS_YEAR_NOTE,
  counterpartyOf,
  DirectionBadge,
  InvoiceStatusBadge,
  ratesOf,
} from './invoice-looks.tsx'

/** Where there is no room for the column of states, a state that matters stands here. */
const MarkOrStatus = (invoice: BusinessVatInvoice) =>
  invoice.status === 'normal' ? (
    <BookedMark {...invoice} />
  ) : (
    <>
      <span className="@max-3xl:hidden">
        <BookedMark {...invoice} />
      </span>
      <span className="@min-3xl:hidden">
        <InvoiceStatusBadge {...invoice} />
      </span>
    </>
  )

export const invoiceColumns: Column<BusinessVatInvoice>[] = [
  {
    title: '发票号码',
    value: ({ invoice_number }) => invoice_number,
    show: ({ invoice_number }) => <span className="font-mono text-xs">{invoice_number}</span>,
    width: 'w-42',
  },
  {
    title: '方向',
    value: ({ direction }) => InvoiceDirectionLabels[direction],
    show: (invoice) => <DirectionBadge {...invoice} />,
    width: 'w-16',
  },
  { title: '开票日期', value: ({ issue_date }) => issue_date, width: 'w-25' },
  {
    title: '购方/销方',
    value: counterpartyOf,
    show: (invoice) =>
      invoice.is_cross_year_reversal ? (
        <>
          {counterpartyOf(invoice)}
          <span className="block text-warning text-xs">{CROSS_YEAR_NOTE}</span>
        </>
      ) : (
        counterpartyOf(invoice)
      ),
  },
  {
    title: '发票类型',
    value: ({ invoice_type }) => InvoiceTypeShortLabels[invoice_type],
    width: 'w-20',
    isQuiet: true,
    isWideOnly: true,
  },
  {
    title: '不含税金额',
    value: ({ amount_excl_tax }) => amount_excl_tax,
    isAmount: true,
    width: 'w-30',
    isWideOnly: true,
  },
  { title: '税额', value: ({ tax_amount }) => tax_amount, isAmount: true, width: 'w-28', isWideOnly: true },
  { title: '价税合计', value: ({ amount_incl_tax }) => amount_incl_tax, isAmount: true, width: 'w-30' },
  {
    title: '状态',
    value: ({ status }) => InvoiceStatusLabels[status],
    show: (invoice) => <InvoiceStatusBadge {...invoice} />,
    width: 'w-19',
    isWideOnly: true,
  },
  {
    title: '关联凭证',
    value: ({ has_entry }) => (has_entry ? '已关联' : '未关联'),
    show: (invoice) => <MarkOrStatus {...invoice} />,
    width: 'w-19',
  },
]

interface InvoiceCardProps {
  invoice: BusinessVatInvoice
  onOpen: () => void
}

/** A phone's row: who and how much first, then what tells the invoice from others. */
export const InvoiceCard = ({ invoice, onOpen }: InvoiceCardProps) => (
  <button
    type="button"
    className="focus-ring grid w-full grid-cols-1 gap-1 rounded-button text-left text-muted-foreground text-xs tabular-nums"
    onClick={onOpen}
  >
    <span className="flex items-baseline gap-3 text-foreground text-sm">
      <span className="min-w-0 flex-1 truncate">{counterpartyOf(invoice)}</span>
      <AmountText amount={formatAmount(invoice.amount_incl_tax)} className="font-semibold" />
    </span>
    <span className="flex items-center gap-2">
      <DirectionBadge {...invoice} />
      <span className="min-w-0 flex-1 truncate">{invoice.invoice_number}</span>
      {invoice.is_cross_year_reversal ? (
        <ToneBadge tone="warning">{CROSS_YEAR_NOTE}</ToneBadge>
      ) : (
        <InvoiceStatusBadge {...invoice} />
      )}
    </span>
    <span className="flex items-center gap-3">
      <span>{invoice.issue_date}</span>
      <span className="min-w-0 flex-1 truncate">
        税额 {formatAmount(invoice.tax_amount)} 税率 {ratesOf(invoice)}
      </span>
      <BookedMark {...invoice} />
    </span>
  </button>
)
