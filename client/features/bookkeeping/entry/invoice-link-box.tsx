import { NamedChoice } from '#client/ui/named-control.tsx'
import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'
import { formatAmount } from '#domain/money.ts'
import { useLinkableInvoices } from './voucher-sources.ts'

const titleOf = ({ direction, invoice_number, amount_incl_tax, issue_date }: BusinessVatInvoice): string =>
  [direction === 'input' ? '进项' : '销项', invoice_number, formatAmount(amount_incl_tax), issue_date].join(' · ')

/** A list can't hold an option without a value. */
const none = 'none'

interface InvoiceLinkBoxProps {
  /** Empty for none. */
  value: string
  onChange: (invoiceId: string) => void
}

export function InvoiceLinkBox({ value, onChange }: InvoiceLinkBoxProps) {
  const invoices = useLinkableInvoices().data?.items ?? []
  return (
    <div className="flex min-w-0 items-center gap-3 max-md:w-full max-md:flex-col max-md:items-stretch max-md:gap-1.5">
      <NamedChoice
        label="关联发票（可选）"
        className="min-w-64 max-w-md shrink-0 max-md:max-w-none md:w-auto"
        value={value || none}
        options={[
          { value: none, label: '不关联发票' },
          ...invoices.map((invoice) => ({ value: invoice.id, label: titleOf(invoice) })),
        ]}
        onChange={(id) => onChange(id === none ? '' : id)}
      />
      <p className="text-muted-foreground text-xs">发票是原始凭证；保存后会写入凭证关联，审核/过账流程不变。</p>
    </div>
  )
}
