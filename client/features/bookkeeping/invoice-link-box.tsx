/*
 * Offers the linkable invoices in a select and hands the chosen id to the parent, which holds the
 * value.
 */
import { useId } from 'react'
import { Card } from '#client/ui/card.tsx'
import { ControlSelect } from '#client/ui/control.tsx'
import { Label } from '#client/ui/label.tsx'
import { formatAmount } from '#domain/money.ts'
import { useLinkableInvoices } from './voucher-sources.ts'

interface InvoiceLinkBoxProps {
  /** Empty for none. */
  value: string
  /**
   * Gets an empty string when the link is taken away again.
   */
  onChange: (invoiceId: string) => void
}

export function InvoiceLinkBox({ value, onChange }: InvoiceLinkBoxProps) {
  const id = useId()
  // Empty while the invoices load and when they can't be read, which leaves 不关联发票 as the only
  // option; the voucher can be saved without a link. An option reads direction, number, amount and
  // issue date, joined by dots, and any direction but `input` is shown as 销项.
  const invoices = useLinkableInvoices().data?.items ?? []
  return (
    <Card className="grid items-center gap-x-3 gap-y-1.5 px-card py-3 xl:grid-cols-[auto_minmax(0,24rem)_minmax(0,1fr)]">
      <Label htmlFor={id}>关联发票（可选）</Label>
      <ControlSelect
        id={id}
        className="field-frame h-control w-full rounded-control-web bg-background px-control-x text-control"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      >
        <option value="">不关联发票</option>
        {invoices.map((invoice) => (
          <option key={invoice.id} value={invoice.id}>
            {[
              invoice.direction === 'input' ? '进项' : '销项',
              invoice.invoice_number,
              formatAmount(invoice.amount_incl_tax),
              invoice.issue_date,
            ].join(' · ')}
          </option>
        ))}
      </ControlSelect>
      <p className="text-muted-foreground text-xs">发票是原始凭证；保存后会写入凭证关联，审核/过账流程不变。</p>
    </Card>
  )
}
