import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useId, useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Card, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Field } from '#client/ui/field.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { addMonths } from '#domain/dates.ts'
import { type AccountBalance, type ReportAccountType, ReportAccountTypes } from '#domain/ledgers/api.ts'
import { formatAmount, sumOf, toCents } from '#domain/money.ts'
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

interface Filters extends DateRange {
  type: ReportAccountType | 'all'
}

export default function LedgerPage() {
  const today = useToday()
  const Balances = useIsMobile() ? BalanceCards : BalanceTable
  const navigate = useNavigate()
  const [chosen, setChosen] = useState<Partial<Filters>>({})
  // Until somebody chooses days, the balances move on with the calendar.
  const filters: Filters = { startDate: addMonths(today, -1), endDate: today, type: 'all', ...chosen }
  const { startDate, endDate, type } = filters
  const balances = useAccountBalances({
    start_date: startDate || undefined,
    end_date: endDate || undefined,
    account_type: type === 'all' ? undefined : type,
  })
  const rows = balances.data

  return (
    <PageContainer className="grid grid-cols-1 gap-4">
      <FilterPanel filters={filters} onChange={(changed) => setChosen({ ...chosen, ...changed })} />
      {balances.isPending && <TableSkeleton rows={8} columns={6} />}
      {balances.isError && (
        <ErrorState
          title="科目余额表加载失败"
          message={balances.error.message || '请稍后重试'}
          onRetry={() => void balances.refetch()}
        />
      )}
      {rows?.length === 0 && (
        <EmptyState
          icon={ScalesIcon}
          title="暂无数据"
          description="余额表显示各科目的期初、本期发生额和期末余额。请先录入凭证。"
          action={{ label: '去记账', onClick: () => void navigate('/journal-entries/new') }}
        />
      )}
      {rows && rows.length > 0 && (
        <Card>
          <CardHeader className="flex-row items-start justify-between gap-3">
            <div>
              <CardTitle>科目余额表</CardTitle>
              <CardDescription>
                {startDate} 至 {endDate}
              </CardDescription>
            </div>
            <ExportMenu name="科目余额表" period={`${startDate} 至 ${endDate}`} rows={rows.map(exported)} />
          </CardHeader>
          <Balances rows={rows} />
        </Card>
      )}
    </PageContainer>
  )
}

const exported = (row: AccountBalance): Record<string, string | number> => ({
  科目代码: row.account_code,
  科目名称: row.account_name,
  类型: typeLabels[row.account_type],
  借方发生额: Number(row.total_debit),
  贷方发生额: Number(row.total_credit),
  余额: Number(row.balance),
})

function FilterPanel({ filters, onChange }: { filters: Filters; onChange: (changed: Partial<Filters>) => void }) {
  const id = useId()
  const { startDate, endDate, type } = filters
  return (
    <div className="grid grid-cols-2 items-end gap-3 md:grid-cols-[repeat(4,minmax(8.5rem,12rem))]">
      <Field label="开始日期" htmlFor={`${id}start`}>
        <DatePicker
          id={`${id}start`}
          value={startDate}
          onChange={(event) => onChange({ startDate: event.target.value, endDate })}
        />
      </Field>
      <Field label="结束日期" htmlFor={`${id}end`}>
        <DatePicker
          id={`${id}end`}
          value={endDate}
          onChange={(event) => onChange({ startDate, endDate: event.target.value })}
        />
      </Field>
      <Field label="科目类型" htmlFor={`${id}type`}>
        <Choice id={`${id}type`} value={type} options={types} onChange={(type) => onChange({ type })} />
      </Field>
      <DateRangePresetSelect startDate={startDate} endDate={endDate} today={useToday()} onChange={onChange} />
    </div>
  )
}

function BalanceCards({ rows }: { rows: AccountBalance[] }) {
  const currency = useBookCurrency()
  const figure = (name: string, amount: string, className = '') => (
    <div className="min-w-0">
      <dt className="text-muted-foreground text-xs">{name}</dt>
      <dd className={cn('break-all tabular-nums', className)}>{formatAmount(amount, currency)}</dd>
    </div>
  )
  return (
    <ul className="divide-y border-t text-sm">
      {rows.map((row) => (
        <li key={row.account_id} className="grid gap-1.5 px-4 py-3">
          <p className="flex items-center gap-2">
            <span className="text-muted-foreground tabular-nums">{row.account_code}</span>
            <span className="min-w-0 flex-1 truncate">{row.account_name}</span>
            <Badge variant="outline">{typeLabels[row.account_type]}</Badge>
          </p>
          <dl className="grid grid-cols-3 gap-2 text-xs">
            {figure('借方', row.total_debit)}
            {figure('贷方', row.total_credit)}
            {figure('余额', row.balance, cn('font-medium', row.balance.startsWith('-') && 'text-destructive'))}
          </dl>
        </li>
      ))}
    </ul>
  )
}

function BalanceTable({ rows }: { rows: AccountBalance[] }) {
  const currency = useBookCurrency()
  const movement = (amount: string) => (toCents(amount) > 0n ? formatAmount(amount, currency) : '-')
  const total = (side: 'total_debit' | 'total_credit') =>
    formatAmount(sumOf(rows.map((row) => toCents(row[side]))), currency)
  return (
    <Table className="md:[&_:is(td,th):first-child]:pl-card md:[&_:is(td,th):last-child]:pr-card">
      <TableHeader>
        <TableRow>
          <TableHead>科目代码</TableHead>
          <TableHead>科目名称</TableHead>
          <TableHead>类型</TableHead>
          <TableHead className="text-right">借方发生额</TableHead>
          <TableHead className="text-right">贷方发生额</TableHead>
          <TableHead className="text-right">余额</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody className="tabular-nums">
        {rows.map((row) => (
          <TableRow key={row.account_id}>
            <TableCell>{row.account_code}</TableCell>
            <TableCell>{row.account_name}</TableCell>
            <TableCell>
              <Badge variant="outline">{typeLabels[row.account_type]}</Badge>
            </TableCell>
            <TableCell className="text-right">{movement(row.total_debit)}</TableCell>
            <TableCell className="text-right">{movement(row.total_credit)}</TableCell>
            <TableCell className={row.balance.startsWith('-') ? 'text-right text-destructive' : 'text-right'}>
              {formatAmount(row.balance, currency)}
            </TableCell>
          </TableRow>
        ))}
        <TableRow className="font-medium">
          <TableCell colSpan={3}>合计</TableCell>
          <TableCell className="text-right">{total('total_debit')}</TableCell>
          <TableCell className="text-right">{total('total_credit')}</TableCell>
          <TableCell />
        </TableRow>
      </TableBody>
    </Table>
  )
}
