import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { firstOfMonth } from '#domain/dates.ts'
import { type AccountBalance, reports } from '#domain/ledgers/api.ts'
import { formatAmount, sumOf, toCents } from '#domain/money.ts'

const typeLabels = { asset: '资产', liability: '负债', equity: '权益', revenue: '收入', expense: '费用' }

function useAccountBalances(startDate: string, endDate: string) {
  const workspaceId = useWorkspaceId()
  const query = { start_date: startDate || undefined, end_date: endDate || undefined }
  return useQuery({
    queryKey: ['account-balances', workspaceId, query],
    queryFn: ({ signal }) => call(reports.accountBalances, { query, signal }),
    enabled: workspaceId !== '',
  })
}

const hasMoved = ({ total_debit, total_credit, balance }: AccountBalance): boolean =>
  [total_debit, total_credit, balance].some((amount) => toCents(amount) !== 0n)

export default function LedgerPage() {
  const today = useToday()
  const navigate = useNavigate()
  const [start, setStart] = useState(firstOfMonth(today))
  const [end, setEnd] = useState(today)
  const balances = useAccountBalances(start, end)
  const rows = balances.data?.filter(hasMoved)

  return (
    <PageContainer className="grid gap-4">
      <div className="flex flex-wrap items-end gap-3">
        <div className="grid gap-1.5">
          <Label htmlFor="ledger-start">开始日期</Label>
          <Input id="ledger-start" type="date" value={start} onChange={(event) => setStart(event.target.value)} />
        </div>
        <div className="grid gap-1.5">
          <Label htmlFor="ledger-end">结束日期</Label>
          <Input id="ledger-end" type="date" value={end} onChange={(event) => setEnd(event.target.value)} />
        </div>
      </div>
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
      {rows && rows.length > 0 && <BalanceTable rows={rows} />}
    </PageContainer>
  )
}

function BalanceTable({ rows }: { rows: AccountBalance[] }) {
  const currency = useWorkspace().currentWorkspace?.jurisdiction_profile.functional_currency
  const movement = (amount: string) => (toCents(amount) > 0n ? formatAmount(amount, currency) : '-')
  const total = (side: 'total_debit' | 'total_credit') =>
    formatAmount(sumOf(rows.map((row) => toCents(row[side]))), currency)
  return (
    <Card className="max-md:border-0 max-md:shadow-none">
      <Table>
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
    </Card>
  )
}
