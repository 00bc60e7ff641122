import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { amountLook } from '#client/ui/amount-cell.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable, recordsOf } from '#client/ui/data-table.tsx'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import { addMonths } from '#domain/dates.ts'
import { type AccountBalance, type ReportAccountType, ReportAccountTypes } from '#domain/ledgers/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import type { Option } from '#domain/options.ts'
import { useAccountBalances } from './account-balances.ts'
import { ExportMenu } from './export-menu.tsx'

const typeLabels: Record<ReportAccountType, string> = {
  asset: '资产',
  liability: '负债',
  equity: '权益',
  revenue: '收入',
  expense: '费用',
}

const types: readonly Option<ReportAccountType | 'all'>[] = [
  { value: 'all', label: '全部类型' },
  ...ReportAccountTypes.map((value) => ({ value, label: typeLabels[value] })),
]

const sideOf = ({ balance, balance_direction }: AccountBalance): string => {
  if (toCents(balance) === 0n) return '平'
  return balance_direction === 'debit' ? '借' : '贷'
}

const movement = { isAmount: true, isBlankAtZero: true, hasTotal: true, width: 'w-48 @max-5xl:w-36' }

const columns: Column<AccountBalance>[] = [
  { title: '科目代码', value: (row) => row.account_code, isQuiet: true, width: 'w-28' },
  { title: '科目名称', value: (row) => row.account_name },
  { title: '类型', value: (row) => typeLabels[row.account_type], isQuiet: true, width: 'w-24 @max-5xl:w-16' },
  { title: '借方发生额', value: (row) => row.total_debit, ...movement },
  { title: '贷方发生额', value: (row) => row.total_credit, ...movement },
  { title: '余额', value: (row) => row.balance, isAmount: true, side: sideOf, width: 'w-54 @max-5xl:w-40' },
]

/** On a phone the figures stand side by side, as people compare them. */
const balanceCard = (row: AccountBalance, currency: string) => (
  <>
    <p className="flex items-baseline gap-2">
      <span className="text-muted-foreground text-xs tabular-nums">{row.account_code}</span>
      <span className="min-w-0 flex-1 truncate font-medium">{row.account_name}</span>
      <span className="text-muted-foreground text-xs">{typeLabels[row.account_type]}</span>
    </p>
    <dl className="mt-1.5 grid grid-cols-3 gap-2 text-xs">
      {[
        { name: '借方', amount: row.total_debit },
        { name: '贷方', amount: row.total_credit },
        { name: `余额 ${sideOf(row)}`, amount: row.balance },
      ].map(({ name, amount }) => (
        <div key={name} className="min-w-0">
          <dt className="text-muted-foreground">{name}</dt>
          <dd className={cn('inline-block', amountLook(formatAmount(amount, currency)))}>
            {formatAmount(amount, currency)}
          </dd>
        </div>
      ))}
    </dl>
  </>
)

interface Filters extends DateRange {
  type: ReportAccountType | 'all'
}

export default function LedgerPage() {
  const today = useToday()
  const navigate = useNavigate()
  const currency = useBookCurrency()
  const [chosen, setChosen] = useState<Partial<Filters>>({})
  // Until somebody chooses days, the balances move on with the calendar.
  const filters: Filters = { startDate: addMonths(today, -1), endDate: today, type: 'all', ...chosen }
  const change = (changed: Partial<Filters>) => setChosen({ ...chosen, ...changed })
  const { startDate, endDate, type } = filters
  const balances = useAccountBalances({
    start_date: startDate || undefined,
    end_date: endDate || undefined,
    account_type: type === 'all' ? undefined : type,
  })
  const period = `${startDate} 至 ${endDate}`

  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar>
        <DateRangeFilter value={{ startDate, endDate }} today={today} onChange={change} />
        <FilterChoice
          label="科目类型"
          className="md:min-w-41"
          value={type}
          options={types}
          onChange={(type) => change({ type })}
        />
      </FilterBar>
      <Card>
        <CardBar title="科目余额表" note={period}>
          <ExportMenu name="科目余额表" period={period} rows={recordsOf(balances.data ?? [], columns)} />
        </CardBar>
        <DataTable
          label="科目余额表"
          list={balances}
          what="科目余额"
          failure="科目余额表加载失败"
          columns={columns}
          currency={currency}
          card={(row) => balanceCard(row, currency)}
          keyOf={(row) => row.account_id}
          empty={
            <EmptyState
              variant="bare"
              icon={ScalesIcon}
              title="暂无数据"
              description="余额表显示各科目的期初、本期发生额和期末余额。请先录入凭证。"
              action={{ label: '去记账', onClick: () => void navigate('/journal-entries/new') }}
            />
          }
        />
      </Card>
    </PageContainer>
  )
}
