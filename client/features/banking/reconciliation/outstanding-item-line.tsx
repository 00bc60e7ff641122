/*
 * Draws one outstanding entry as description over counterparty and day, with whatever the caller
 * passes in at the right end. Long text is cut off instead of wrapped, which keeps the height
 * fixed. The day does not shrink, so a long counterparty gives way first.
 */
import type { ReactNode } from 'react'
import { momentText } from '#client/ui/moment.tsx'
import type { OutstandingItem } from '#domain/banking/reconciliation/api.ts'

interface OutstandingItemLineProps {
  item: OutstandingItem
  /** The amount. */
  children: ReactNode
}

/** Of one height, so that a long list knows where each stands. */
export const OutstandingItemLine = ({ item, children }: OutstandingItemLineProps) => (
  <div className="flex h-10 items-center gap-3 text-sm">
    <span className="grid min-w-0 flex-1">
      <span className="truncate" title={item.description}>
        {item.description || '-'}
      </span>
      <span className="flex min-w-0 text-muted-foreground text-xs">
        {item.counterparty && <span className="truncate">{item.counterparty}</span>}
        <span className="shrink-0 whitespace-pre">
          {item.counterparty && ' · '}
          {momentText(item.transaction_date, 'day')}
        </span>
      </span>
    </span>
    {children}
  </div>
)
