import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { ShareBar } from '#client/ui/share-bar.tsx'
import { formatAmount, toCents } from '#domain/money.ts'
import type { CounterpartyReceivables, FinanceDataQuality } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'
import { SectionCard } from './section-card.tsx'

const netOf = ({ net }: CounterpartyReceivables): number => Number(toCents(net))

/** A bar beside what each customer owes, so that the large ones are found without reading. */
const columnsFor = (largest: number): Column<CounterpartyReceivables>[] => [
  { title: '客户 / 往来方', value: ({ counterparty }) => counterparty },
  { title: '借方发生', value: ({ debit }) => debit, isAmount: true, isBlankAtZero: true, width: 'w-36' },
  { title: '贷方发生', value: ({ credit }) => credit, isAmount: true, isBlankAtZero: true, width: 'w-36' },
  { title: '净额', value: ({ net }) => net, isAmount: true, width: 'w-36' },
  {
    title: '对比',
    value: () => '',
    show: (row) => <ShareBar share={netOf(row) / largest} colour={netOf(row) < 0 ? 3 : 1} />,
    width: 'w-52',
    isWideOnly: true,
  },
  figureColumn({ title: '凭证数', value: ({ entry_count }) => entry_count, width: 'w-20', isQuiet: true }),
]

interface ReceivablesCardProps {
  answer: FinanceDataQuality
  onOpenEntry: ((entryId: string) => void) | undefined
}

export function ReceivablesCard({ answer, onOpenEntry }: ReceivablesCardProps) {
  const { receivables, payables, prepayments, receivables_by_counterparty: rows } = answer
  const currency = useBookCurrency()
  const title = '应收账款按客户'
  const largest = Math.max(1, ...rows.map((row) => Math.abs(netOf(row))))
  const isReversed = toCents(receivables.reverse_balance) > 0n
  const money = (amount: string) => formatAmount(amount, currency)
  return (
    <SectionCard
      id={CheckSections.receivables}
      title={title}
      facts={[
        {
          name: '应收账款（客户欠款）',
          value: money(receivables.normal_balance),
          note: `${receivables.account_count} 个科目 · ${receivables.entry_count} 张凭证`,
        },
        {
          name: '应收待核对额度',
          value: money(receivables.reverse_balance),
          note: isReversed ? '贷方余额，通常是重复记账或单边红冲' : '没有异常方向余额',
          isOpen: isReversed,
        },
        { name: '应付账款', value: money(payables.normal_balance) },
        { name: '预收/合同负债', value: money(prepayments.net) },
      ]}
      description="按客户拆分的应收借贷发生额。净额为正表示客户还欠款，为负表示客户方向的反向余额（预收、多收或重复冲销），需要回到具体凭证核对。"
    >
      <DataTable
        label={title}
        list={listed(rows)}
        columns={columnsFor(largest)}
        currency={currency}
        keyOf={({ counterparty }, place) => `${place} ${counterparty}`}
        card={(row) => <CustomerCard row={row} share={netOf(row) / largest} />}
        cardHeight={70}
        empty="所选期间内没有涉及应收账款的凭证。"
        {...(onOpenEntry && {
          onOpen: ({ entry_ids: [first] }: CounterpartyReceivables) => first && onOpenEntry(first),
        })}
      />
    </SectionCard>
  )
}

function CustomerCard({
  row: { counterparty, net, entry_count },
  share,
}: {
  row: CounterpartyReceivables
  share: number
}) {
  const currency = useBookCurrency()
  return (
    <div className="grid gap-1.5">
      <p className="flex items-baseline justify-between gap-3">
        <span className="min-w-0 truncate">{counterparty}</span>
        <AmountText amount={formatAmount(net, currency)} className="font-semibold" />
      </p>
      <p className="flex items-center gap-3 text-muted-foreground text-xs">
        <ShareBar share={share} colour={share < 0 ? 3 : 1} className="flex-1" />
        {entry_count} 张凭证
      </p>
    </div>
  )
}
