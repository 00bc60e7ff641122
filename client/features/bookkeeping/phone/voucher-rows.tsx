/*
 * Draws the voucher list with only the rows near the visible part in the document, and padding in
 * place of the others. `useVirtualRows` works out from the number of entries and one fixed row
 * height which indexes to draw; their range is reported through `onRowsShown`. Each row links to
 * its voucher and shows at most two lines.
 */
import { useEffect } from 'react'
import { Link, useLocation } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { useIsSideways } from '#client/ui/use-layout-class.ts'
import { pixelsOf, useVirtualRows } from '#client/ui/virtual-rows.ts'
import type { JournalEntry, JournalEntryLine } from '#domain/bookkeeping/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { VoucherStatusBadge } from '../voucher-badges.tsx'

/** In rem, as their classes say. */
const rowHeight = { upright: 6.75, sideways: 3.75 }

interface VoucherRowsProps {
  entries: readonly JournalEntry[]
  openId: string | undefined
  onRowsShown: (first: number, last: number) => void
}

export function VoucherRows({ entries, openId, onRowsShown }: VoucherRowsProps) {
  // The heights must match the row's classes, `h-27` (27 × 0.25 = 6.75rem) and `h-15` (3.75rem).
  // If they drift apart, the padding no longer fits and rows land in the wrong place.
  const height = pixelsOf(useIsSideways() ? rowHeight.sideways : rowHeight.upright)
  const { body, shown, before, after } = useVirtualRows<HTMLUListElement>(entries.length, height)
  // An empty list has no indexes and reports 0 and 0.
  const [first = 0, last = 0] = [shown[0], shown.at(-1)]
  // Depends on two numbers, not on the `shown` array, so it reports only when the range or the
  // callback changes. A callback made anew at each render would run it each time.
  useEffect(() => onRowsShown(first, last), [first, last, onRowsShown])
  return (
    <ul ref={body} aria-label="凭证" style={{ paddingTop: before, paddingBottom: after }}>
      {shown.map((index) => {
        // An index may point past the end when the list has just become shorter; such a row is
        // skipped.
        const entry = entries[index]
        return (
          entry && (
            <li key={entry.id}>
              <VoucherRow entry={entry} isOpen={entry.id === openId} />
            </li>
          )
        )
      })}
    </ul>
  )
}

/** As high for two lines as for ten: how many there are beyond two is told beside the number. */
function VoucherRow({ entry, isOpen }: { entry: JournalEntry; isOpen: boolean }) {
  const { id, entry_number, entry_date, description, status, source_type, lines } = entry
  // Beside an open voucher, choosing another replaces the history entry, so one step back leaves
  // the record instead of walking through all those looked at.
  const isBesideRecord = useLocation().pathname === '/journal-entries/detail'
  const name = description || '未命名凭证'
  // `aria-current` is dropped when the row isn't open, since the styling matches the attribute's
  // presence and would also take `false`.
  return (
    <Link
      to={`/journal-entries/detail?id=${encodeURIComponent(id)}`}
      replace={isBesideRecord}
      aria-label={`${name}，${entry_number}`}
      aria-current={isOpen || undefined}
      className="focus-ring grid h-27 grid-cols-1 content-center gap-0.5 border-b px-3 -outline-offset-2 active:bg-accent aria-[current]:bg-primary/6 sideways:h-15 sideways:grid-flow-col sideways:grid-cols-2 sideways:grid-rows-[auto_auto] sideways:gap-x-8"
    >
      <span className="flex items-center gap-2">
        <span className="min-w-0 flex-1 truncate font-medium text-base">{name}</span>
        <VoucherStatusBadge status={status} />
      </span>
      <span className="mb-0.5 flex items-center gap-2 whitespace-nowrap text-muted-foreground text-xs tabular-nums sideways:mb-0">
        {entry_number}
        <span>{momentText(entry_date, 'dayOfYear')}</span>
        {source_type.startsWith('ai') && <ToneBadge tone="primary">AI</ToneBadge>}
        {lines.length > 2 && <span className="ml-auto min-w-0 truncate">还有 {lines.length - 2} 条分录...</span>}
      </span>
      {lines.slice(0, 2).map((line) => (
        <Line key={line.id} {...line} />
      ))}
    </Link>
  )
}

/**
 * The side follows from the debit alone: above zero it is a debit, anything else is shown as a
 * credit with `credit_amount`. A line with `0.00` on both sides therefore reads as a credit of
 * zero.
 */
function Line({ account, debit_amount, credit_amount }: JournalEntryLine) {
  const currency = useBookCurrency()
  const isDebit = toCents(debit_amount) > 0n
  return (
    <span className="flex min-w-0 items-baseline gap-2 text-sm">
      <span className="min-w-0 flex-1 truncate">
        <span className="text-muted-foreground">{isDebit ? '借' : '贷'}：</span>
        {account.name || '未知科目'}
      </span>
      <AmountText amount={formatAmount(isDebit ? debit_amount : credit_amount, currency)} />
    </span>
  )
}
