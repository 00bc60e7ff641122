import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { useVirtualRows } from '#client/ui/virtual-rows.ts'
import { formatDateValue } from '#domain/dates.ts'
import { formatAmount } from '#domain/money.ts'
import { VoucherStatusBadge } from './voucher-badges.tsx'
import { isBatchSelectableVoucher, RowActions, summarizeLineAccounts, type VouchersProps } from './voucher-row.tsx'

const cardHeight = 164

/** The vouchers on a phone: the same rows as the table's, one card each. */
export function VoucherCards({ entries, selection, pending, onAction }: VouchersProps) {
  const currency = useBookCurrency()
  const permissions = usePermissions()
  const { body, shown, before, after } = useVirtualRows<HTMLUListElement>(entries.length, cardHeight)
  return (
    <ul ref={body} aria-label="凭证" style={{ paddingTop: before, paddingBottom: after }}>
      {shown.map((index) => {
        const entry = entries[index]
        return (
          entry && (
            <li key={entry.id} style={{ height: cardHeight }} className="pb-3">
              <article className="grid h-full grid-cols-1 content-between rounded-card border bg-card px-3 pt-2.5 pb-1 text-sm">
                <div className="flex items-center gap-2.5">
                  <Checkbox
                    aria-label={`选择凭证 ${entry.entry_number}`}
                    disabled={!isBatchSelectableVoucher(entry)}
                    checked={selection.selectedIds.has(entry.id)}
                    onCheckedChange={(tick) => selection.toggle(entry.id, tick === true)}
                  />
                  <span className="font-medium tabular-nums">{entry.entry_number}</span>
                  <span className="text-muted-foreground text-xs tabular-nums">
                    {formatDateValue(entry.entry_date, 'MM-dd')}
                  </span>
                  <span className="ml-auto">
                    <VoucherStatusBadge status={entry.status} />
                  </span>
                </div>
                <button type="button" className="focus-ring min-w-0 text-left" onClick={() => onAction('view', entry)}>
                  <span className="flex items-baseline gap-3">
                    <span className="min-w-0 flex-1 truncate">{entry.description || '-'}</span>
                    <span className="font-medium tabular-nums">{formatAmount(entry.total_debit, currency)}</span>
                  </span>
                  <span className="block truncate text-muted-foreground text-xs">
                    借 {summarizeLineAccounts(entry, 'debit_amount')} / 贷{' '}
                    {summarizeLineAccounts(entry, 'credit_amount')}
                  </span>
                </button>
                <RowActions {...{ entry, permissions, pending, onAction }} />
              </article>
            </li>
          )
        )
      })}
    </ul>
  )
}
