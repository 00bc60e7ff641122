import { useEffect } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useVirtualRows } from '#client/ui/virtual-rows.ts'
import { formatAmount } from '#domain/money.ts'
import { VoucherSourceBadge, VoucherStatusBadge } from './voucher-badges.tsx'
import { isBatchSelectableVoucher, RowActions, summarizeLineAccounts, type VouchersProps } from './voucher-row.tsx'

/** Fingers need taller buttons than a mouse does. */
const heightFor = { finger: 96, mouse: 80 }

/** The vouchers where a table has no room: the same rows, each in three lines. */
export function VoucherCards({ entries, selection, isBusy, onAction, onRowsShown }: VouchersProps) {
  const currency = useBookCurrency()
  const permissions = usePermissions()
  const cardHeight = useIsMobile() ? heightFor.finger : heightFor.mouse
  const { body, shown, before, after } = useVirtualRows<HTMLUListElement>(entries.length, cardHeight)
  const [first = 0, last = 0] = [shown[0], shown.at(-1)]
  useEffect(() => onRowsShown(first, last), [first, last, onRowsShown])
  return (
    <ul ref={body} aria-label="凭证" style={{ paddingTop: before, paddingBottom: after }}>
      {shown.map((index) => {
        const entry = entries[index]
        if (!entry) return null
        const isTicked = selection.selectedIds.has(entry.id)
        const amount = formatAmount(entry.total_debit, currency)
        return (
          <li
            key={entry.id}
            style={{ height: cardHeight }}
            className="grid grid-cols-[1.25rem_minmax(0,1fr)] content-start gap-x-3 border-b px-3 pt-2.5 text-sm data-[state=selected]:bg-primary/6"
            data-state={isTicked ? 'selected' : undefined}
          >
            <Checkbox
              className="mt-px"
              aria-label={`选择凭证 ${entry.entry_number}`}
              disabled={!isBatchSelectableVoucher(entry)}
              checked={isTicked}
              onCheckedChange={(tick) => selection.toggle(entry.id, tick === true)}
            />
            <button
              type="button"
              className="focus-ring grid grid-cols-1 gap-1 text-left"
              onClick={() => onAction('view', entry)}
            >
              <span className="flex items-baseline gap-3">
                <span className="min-w-0 flex-1 truncate">{entry.description || '-'}</span>
                <AmountText amount={amount} className="font-semibold" />
              </span>
              <span className="flex items-center gap-2 text-muted-foreground text-xs tabular-nums">
                <span>{entry.entry_number}</span>
                <span>{momentText(entry.entry_date, 'dayOfYear')}</span>
                <VoucherSourceBadge source={entry.source_type} />
                <span className="ml-auto">
                  <VoucherStatusBadge status={entry.status} />
                </span>
              </span>
            </button>
            <div className="-mt-1 col-start-2 flex items-center">
              <span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">
                借 {summarizeLineAccounts(entry, 'debit_amount')} / 贷 {summarizeLineAccounts(entry, 'credit_amount')}
              </span>
              <span className="-mr-3 shrink-0">
                <RowActions {...{ entry, permissions, onAction }} isBusy={isBusy(entry.id)} />
              </span>
            </div>
          </li>
        )
      })}
    </ul>
  )
}
