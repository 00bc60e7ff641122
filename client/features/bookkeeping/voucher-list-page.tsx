import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import type { JournalEntry, VoucherStatusCounts } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'
import { type Day, firstOfMonth } from '#domain/dates.ts'
import { formatAmount } from '#domain/money.ts'
import { type JournalEntryFilters, useJournalEntries, useVoucherStep } from './journal-entries.ts'
import { sourceLabel, VoucherStatusBadge } from './voucher-badges.tsx'

const VoucherStatusTabs = [
  { value: 'all', label: '全部', count: (counts: VoucherStatusCounts) => counts.all },
  { value: 'pending', label: '待处理', count: (counts: VoucherStatusCounts) => counts.draft + counts.pending_review },
  { value: 'draft', label: '草稿', count: (counts: VoucherStatusCounts) => counts.draft },
  { value: 'pending_review', label: '待审核', count: (counts: VoucherStatusCounts) => counts.pending_review },
  { value: 'approved', label: '已审核 / 已过账', count: (counts: VoucherStatusCounts) => counts.approved },
  { value: 'rejected', label: '已拒绝', count: (counts: VoucherStatusCounts) => counts.rejected },
] as const
type StatusTab = (typeof VoucherStatusTabs)[number]['value']

const noCounts: VoucherStatusCounts = { all: 0, draft: 0, pending_review: 0, approved: 0, rejected: 0 }

export function parseStatusParam(status: string | null): StatusTab | undefined {
  const first = status?.split(',')[0]?.trim()
  return VoucherStatusTabs.find(({ value }) => value !== 'all' && value === (first === 'posted' ? 'approved' : first))
    ?.value
}

function summarizeLineAccounts(entry: JournalEntry, side: 'debit_amount' | 'credit_amount'): string {
  const names = entry.lines.filter((line) => Number(line[side]) > 0).map(({ account }) => account.name || account.code)
  return names.join('、') || '-'
}

export default function VoucherListPage() {
  const navigate = useNavigate()
  const [parameters, setParameters] = useSearchParams()
  const { canEdit } = usePermissions()
  const today = useToday()
  const tab = parseStatusParam(parameters.get('status')) ?? 'all'
  const [range, setRange] = useState<{ start: Day; end: Day }>({ start: firstOfMonth(today), end: today })
  const filters: JournalEntryFilters = {
    start_date: range.start || undefined,
    end_date: range.end || undefined,
    status: tab === 'all' ? undefined : tab,
  }
  const list = useJournalEntries(filters)
  const counts = list.data?.status_counts ?? noCounts
  const create = () => void navigate('/journal-entries/new')
  const chooseTab = (value: string) =>
    setParameters(
      (present) => {
        if (value === 'all') present.delete('status')
        else present.set('status', value)
        return present
      },
      { replace: true },
    )

  return (
    <PageContainer className="grid gap-4">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Tabs value={tab} onValueChange={chooseTab} className="min-w-0 max-w-full">
          <TabsList aria-label="凭证状态">
            {VoucherStatusTabs.map(({ value, label, count }) => (
              <TabsTrigger key={value} value={value}>
                {label} ({count(counts)})
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
        <Button type="button" disabled={!canEdit} onClick={create}>
          <PlusIcon aria-hidden />
          新建凭证
        </Button>
      </div>
      <div className="flex flex-wrap items-end gap-3">
        <div className="grid gap-1.5">
          <Label htmlFor="start-date">开始日期</Label>
          <Input
            id="start-date"
            type="date"
            value={range.start}
            onChange={(event) => setRange({ ...range, start: event.target.value })}
          />
        </div>
        <div className="grid gap-1.5">
          <Label htmlFor="end-date">结束日期</Label>
          <Input
            id="end-date"
            type="date"
            value={range.end}
            onChange={(event) => setRange({ ...range, end: event.target.value })}
          />
        </div>
      </div>
      {list.isPending && <TableSkeleton rows={8} columns={6} />}
      {list.isError && <ErrorState message={`加载失败：${list.error.message}`} onRetry={() => void list.refetch()} />}
      {list.data?.entries.length === 0 && (
        <EmptyState
          icon={NotePencilIcon}
          title="还没有凭证"
          description="可以手工录入第一张凭证。"
          action={{ label: '新建第一张凭证', onClick: create }}
        />
      )}
      {list.data && list.data.entries.length > 0 && <VoucherTable entries={list.data.entries} />}
    </PageContainer>
  )
}

function VoucherTable({ entries }: { entries: JournalEntry[] }) {
  const currency = useWorkspace().currentWorkspace?.jurisdiction_profile.functional_currency
  return (
    <Card className="max-md:border-0 max-md:shadow-none">
      <Table>
        <TableHeader>
          <TableRow>
            <TableHead>凭证号</TableHead>
            <TableHead>日期</TableHead>
            <TableHead>摘要</TableHead>
            <TableHead>来源</TableHead>
            <TableHead>借方科目</TableHead>
            <TableHead>贷方科目</TableHead>
            <TableHead className="text-right">金额</TableHead>
            <TableHead>状态</TableHead>
            <TableHead className="text-right">操作</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {entries.map((entry) => (
            <TableRow key={entry.id}>
              <TableCell className="whitespace-nowrap font-medium tabular-nums">{entry.entry_number}</TableCell>
              <TableCell className="whitespace-nowrap tabular-nums">{entry.entry_date.slice(5)}</TableCell>
              <TableCell className="max-w-56 truncate">{entry.description || '-'}</TableCell>
              <TableCell className="whitespace-nowrap text-muted-foreground">
                {sourceLabel(entry.source_type)}
              </TableCell>
              {(['debit_amount', 'credit_amount'] as const).map((side) => (
                <TableCell key={side} className="max-w-44 truncate" title={summarizeLineAccounts(entry, side)}>
                  {summarizeLineAccounts(entry, side)}
                </TableCell>
              ))}
              <TableCell className="whitespace-nowrap text-right tabular-nums">
                {formatAmount(entry.total_debit, currency)}
              </TableCell>
              <TableCell>
                <VoucherStatusBadge status={entry.status} />
              </TableCell>
              <TableCell className="text-right">
                <RowStep entry={entry} />
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </Card>
  )
}

const nextSteps: Partial<Record<JournalEntry['status'], { step: VoucherStep; label: string }>> = {
  draft: { step: 'submit', label: '提交' },
  pending_review: { step: 'approve', label: '通过' },
  approved: { step: 'post', label: '过账' },
}

/** The one step that a voucher can take next, for those who may take it. */
function RowStep({ entry }: { entry: JournalEntry }) {
  const { canEdit, canApprove, canPost } = usePermissions()
  const next = nextSteps[entry.status]
  const move = useVoucherStep(next?.step ?? 'submit')
  const isAllowed = { submit: canEdit, approve: canApprove, post: canPost }
  if (!next || !isAllowed[next.step]) return null
  return (
    <Button
      type="button"
      size="sm"
      variant="outline"
      disabled={move.isPending}
      aria-label={`${next.label}凭证 ${entry.entry_number}`}
      onClick={() => move.mutate(entry.id)}
    >
      {next.label}
    </Button>
  )
}
