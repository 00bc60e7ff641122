import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import type { CounterpartyReceivables } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'
import { SectionCard } from './section-card.tsx'

const columns: Column<CounterpartyReceivables>[] = [
  { title: '客户 / 往来方', value: ({ counterparty }) => counterparty },
  { title: '借方发生', value: ({ debit }) => debit, isAmount: true, isBlankAtZero: true },
  { title: '贷方发生', value: ({ credit }) => credit, isAmount: true, isBlankAtZero: true },
  { title: '净额', value: ({ net }) => net, isAmount: true },
  { title: '凭证数', value: ({ entry_count }) => String(entry_count) },
]

interface ReceivablesCardProps {
  rows: readonly CounterpartyReceivables[]
  onOpenEntry: ((entryId: string) => void) | undefined
}

export function ReceivablesCard({ rows, onOpenEntry }: ReceivablesCardProps) {
  const currency = useBookCurrency()
  const title = '应收账款按客户'
  return (
    <SectionCard
      id={CheckSections.receivables}
      title={title}
      description="按客户拆分的应收借贷发生额。净额为正表示客户还欠款，为负表示客户方向的反向余额（预收、多收或重复冲销），需要回到具体凭证核对。"
    >
      <DataTable
        label={title}
        list={listed(rows)}
        columns={columns}
        currency={currency}
        keyOf={({ counterparty }, place) => `${place} ${counterparty}`}
        empty="所选期间内没有涉及应收账款的凭证。"
        actions={({ counterparty, entry_ids: [first] }) =>
          first &&
          onOpenEntry && (
            <RowAction aria-label={`查看凭证 ${counterparty}`} onClick={() => onOpenEntry(first)}>
              查看凭证
            </RowAction>
          )
        }
      />
    </SectionCard>
  )
}
