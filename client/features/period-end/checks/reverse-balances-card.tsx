import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type FinancePeek, ShortAccountTypeLabels } from '#client/features/ledgers/index.ts'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { FinanceDataQuality, ReverseBalanceAccount } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'
import { SectionCard } from './section-card.tsx'

const columns: Column<ReverseBalanceAccount>[] = [
  { title: '科目代码', value: ({ code }) => code },
  { title: '科目名称', isRowName: true, value: ({ name }) => name },
  { title: '类型', value: ({ type }) => ShortAccountTypeLabels[type], isQuiet: true },
  { title: '异常余额', value: ({ balance }) => balance, isAmount: true },
  figureColumn({ title: '凭证数', value: ({ entry_count }) => entry_count }),
]

interface ReverseBalancesCardProps {
  answer: FinanceDataQuality
  openPeek: (peek: FinancePeek) => void
}

export function ReverseBalancesCard({ answer: { quality, issues }, openPeek }: ReverseBalancesCardProps) {
  const currency = useBookCurrency()
  const title = '反向余额科目'
  return (
    <SectionCard
      id={CheckSections.reverseBalances}
      title={title}
      count={quality.reverse_balance_accounts}
      description="科目余额出现在正常方向的反面。资产类出现贷方余额、负债类出现借方余额，通常是重复记账、红冲单边或记账方向错误，不是业务指标。"
      nothing={issues.reverse_balance_accounts.length === 0 && '没有反向余额科目'}
    >
      <DataTable
        label={title}
        list={listed(issues.reverse_balance_accounts)}
        columns={columns}
        currency={currency}
        keyOf={({ account_id }) => account_id}
        empty=""
        onOpen={({ account_id }) => openPeek({ kind: 'ledger', id: account_id })}
      />
    </SectionCard>
  )
}
