import { useState } from 'react'
import { bankFamilies, invoiceFamilies } from '#client/core/books.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { type InvoicePayment, invoicePaymentsApi } from '#domain/banking/settlement/api.ts'
import { formatAmount } from '#domain/money.ts'

interface ConfirmedPaymentsProps {
  /** The invoice or the bank line that is looked at. */
  of: { invoice_id: string } | { bank_transaction_id: string }
}

/** Which payments somebody has paired with invoices. A wrong pair can be undone. */
export function ConfirmedPayments({ of }: ConfirmedPaymentsProps) {
  const { may } = usePermissions()
  const [undone, setUndone] = useState<InvoicePayment | null>(null)
  const { data } = useRead(
    'invoice-payments',
    invoicePaymentsApi.list,
    { query: of },
    { enabled: may(invoicePaymentsApi.list) },
  )
  const removal = useWrite(invoicePaymentsApi.remove, {
    action: '取消配对',
    done: '已取消付款与发票的配对',
    refreshes: [...bankFamilies, ...invoiceFamilies],
  })
  if (!data?.payments.length) return null
  const nameOf = (payment: InvoicePayment): string =>
    'invoice_id' in of
      ? `${payment.transaction_date} 支付${payment.counterparty ? `给${payment.counterparty}` : ''}`
      : `发票 ${payment.invoice_number} ${payment.seller_name}`
  return (
    <section aria-label="已确认的付款配对" className="grid gap-1 rounded-card border px-table-cell-x py-2.5 text-sm">
      <h3 className="font-medium">已确认的付款配对</h3>
      <ul className="grid gap-1">
        {data.payments.map((payment) => (
          <li key={payment.invoice_id + payment.bank_transaction_id} className="flex items-center gap-3">
            <span className="min-w-0 flex-1 break-words">{nameOf(payment)}</span>
            <span className="tabular-nums">{formatAmount(payment.amount)}</span>
            {may(invoicePaymentsApi.remove) && <RowAction onClick={() => setUndone(payment)}>取消配对</RowAction>}
          </li>
        ))}
      </ul>
      {undone && (
        <ConfirmDialog
          title="取消付款与发票的配对？"
          action="取消配对"
          cancel="保留"
          onConfirm={() =>
            removal.mutateAsync({ params: { invoice: undone.invoice_id, line: undone.bank_transaction_id } })
          }
          onClose={() => setUndone(null)}
        >
          发票 {undone.invoice_number} 将不再按这笔 {undone.transaction_date} 的付款计为已付，两者可以重新匹配。
        </ConfirmDialog>
      )}
    </section>
  )
}
