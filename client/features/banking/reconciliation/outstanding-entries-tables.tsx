/*
 * Shows the entries that keep the books and the bank apart, as one card with a table per kind that
 * has entries. The kinds and their order come from the shared kind list, the texts from the same
 * place, and the currency from the caller or else from the workspace's books. Each card carries
 * the total of its kind, and a closing line when the table holds fewer entries than that total
 * covers.
 */
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { momentText } from '#client/ui/moment.tsx'
import type { OutstandingEntries, OutstandingItem } from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'
import { OutstandingItemLine } from './outstanding-item-line.tsx'
import { filledKinds, outstandingKinds } from './outstanding-kinds.ts'

const columns: Column<OutstandingItem>[] = [
  { title: '日期', value: ({ transaction_date }) => momentText(transaction_date, 'day'), width: 'w-28' },
  {
    title: '描述',
    // Empty parts are dropped before joining, so no stray separator appears: "A" and "B" give "A ·
    // B", "A" alone gives "A", and neither gives "-".
    value: ({ description, counterparty }) => [description, counterparty].filter(Boolean).join(' · ') || '-',
  },
  { title: '金额', value: ({ amount }) => amount, isAmount: true, width: 'w-36' },
]

interface OutstandingEntriesTablesProps {
  outstandingEntries: OutstandingEntries
  currency?: string
}

/** All that only one side holds, a table for each kind. */
export function OutstandingEntriesTables({ outstandingEntries, currency }: OutstandingEntriesTablesProps) {
  // Called before the early return below, since a hook must run on each render.
  const bookCurrency = useBookCurrency()
  // An empty currency falls back too, not just an absent one.
  const own = currency || bookCurrency
  const kinds = filledKinds(outstandingEntries)
  if (kinds.length === 0) return <p className="py-4 text-center text-muted-foreground text-sm">暂无未达账项</p>
  return kinds.map((kind) => {
    const { title, heldBy } = outstandingKinds[kind]
    // Entries counted in the total but left out of the list: 200 listed and 30 unlisted make the
    // footnote speak of 230.
    const { transactions, totalAmount, unlisted } = outstandingEntries[kind]
    return (
      <Card key={kind}>
        <CardBar title={title}>
          <ToneBadge>{heldBy}</ToneBadge>
          <span className="text-sm tabular-nums">合计: {formatAccountAmount(totalAmount, own)}</span>
        </CardBar>
        <DataTable
          label={title}
          list={listed(transactions)}
          columns={columns}
          currency={own}
          keyOf={({ id, amount }) => `${id} ${amount}`}
          empty=""
          card={(item) => (
            <OutstandingItemLine item={item}>
              <AmountText amount={formatAccountAmount(item.amount, own)} />
            </OutstandingItemLine>
          )}
          cardHeight={61}
        />
        {unlisted && (
          <p className="px-4 py-3 text-muted-foreground text-sm">
            以上是最早的 {transactions.length} 笔；合计包含全部 {transactions.length + unlisted} 笔。
          </p>
        )}
      </Card>
    )
  })
}
