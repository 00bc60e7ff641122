import { useId } from 'react'
import { Card } from '#client/ui/card.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { Label } from '#client/ui/label.tsx'
import type { BusinessVatInvoice } from '#domain/banking/api.ts'
import { formatAmount } from '#domain/money.ts'
import { useLinkableInvoices } from './voucher-sources.ts'

const titleOf = ({ direction, invoice_number, amount_incl_tax, issue_date }: BusinessVatInvoice): string =>
  [direction === 'input' ? '进项' : '销项', invoice_number, formatAmount(amount_incl_tax), issue_date].join(' · ')

interface InvoiceLinkBoxProps {
  /** Empty for none. */
  value: string
  onChange: (invoiceId: string) => void
}

export function InvoiceLinkBox({ value, onChange }: InvoiceLinkBoxProps) {
  const id = useId()
  const invoices = useLinkableInvoices().data?.items ?? []
  return (
    <Card className="grid items-center gap-x-3 gap-y-1.5 px-card py-3 xl:grid-cols-[auto_minmax(0,24rem)_minmax(0,1fr)]">
      <Label htmlFor={id}>关联发票（可选）</Label>
      <OptionalChoice
        id={id}
        placeholder="不关联发票"
        value={value}
        options={invoices.map((invoice) => ({ value: invoice.id, label: titleOf(invoice) }))}
        onChange={(invoiceId) => onChange(invoiceId ?? '')}
      />
      <p className="text-muted-foreground text-xs">发票是原始凭证；保存后会写入凭证关联，审核/过账流程不变。</p>
    </Card>
  )
}
