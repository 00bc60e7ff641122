import { CalendarBlankIcon } from '@phosphor-icons/react/CalendarBlank'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { type AccountingPeriod, accountingPeriodsApi, type PeriodType } from '#domain/period/api.ts'
import { PeriodStatusNames, PeriodTypeNames, periodName, seenPeriods } from '#domain/period/periods.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { usePeriodClosing } from './closing.tsx'
import { PeriodStatusBadge } from './period-status.tsx'
import { usePeriodStep } from './periods.ts'

const filters = [
  { value: 'all', label: '全部期间' },
  { value: 'month', label: '仅月度' },
  { value: 'quarter', label: '仅季度' },
  { value: 'year', label: '仅年度' },
] as const

const types: readonly PeriodType[] = ['month', 'quarter', 'year']
const byCalendar = (one: AccountingPeriod, other: AccountingPeriod): number =>
  types.indexOf(one.period_type) - types.indexOf(other.period_type) || one.start_date.localeCompare(other.start_date)

interface PeriodListProps {
  workspace: Workspace
  periods: readonly AccountingPeriod[]
}

export function PeriodList({ workspace, periods }: PeriodListProps) {
  const [type, setType] = useState<(typeof filters)[number]['value']>('all')
  const shown = seenPeriods(periods, workspace.taxpayer_type).filter(
    ({ period_type }) => type === 'all' || period_type === type,
  )
  const years = [...new Set(shown.map(({ year }) => year))].sort((one, other) => other - one)
  return (
    <Card>
      <CardBar title="会计期间列表" note="查看和管理所有会计期间">
        <Choice label="期间类型" className="w-32" value={type} options={filters} onChange={setType} />
      </CardBar>
      {years.length === 0 ? (
        <EmptyState variant="bare" icon={CalendarBlankIcon} title="暂无会计期间,请先初始化" />
      ) : (
        <Tabs key={type} defaultValue={String(years.at(-1))} className="pt-2">
          <TabsList className="mx-3">
            {years.map((year) => (
              <TabsTrigger key={year} value={String(year)}>
                {year}年
              </TabsTrigger>
            ))}
          </TabsList>
          {years.map((year) => (
            <TabsContent key={year} value={String(year)}>
              <PeriodTable
                workspaceId={workspace.id}
                periods={shown.filter((period) => period.year === year).sort(byCalendar)}
              />
            </TabsContent>
          ))}
        </Tabs>
      )}
    </Card>
  )
}

const columns: Column<AccountingPeriod>[] = [
  { title: '期间', value: periodName },
  { title: '类型', value: ({ period_type }) => PeriodTypeNames[period_type], isQuiet: true },
  { title: '起始日期', value: ({ start_date }) => start_date },
  { title: '结束日期', value: ({ end_date }) => end_date },
  {
    title: '状态',
    value: ({ status }) => PeriodStatusNames[status],
    show: ({ status }) => <PeriodStatusBadge status={status} />,
  },
]

function PeriodTable({ workspaceId, periods }: { workspaceId: string; periods: readonly AccountingPeriod[] }) {
  const mayMove = usePermissions().may(accountingPeriodsApi.close)
  const closing = usePeriodClosing()
  const reopen = usePeriodStep('reopen')
  const action = (period: AccountingPeriod) => {
    if (period.status !== 'open' && period.status !== 'closed') return null
    const isOpen = period.status === 'open'
    return (
      <RowActs
        of={periodName(period)}
        next={{
          label: isOpen ? '结账' : '重开',
          isDisabled: !mayMove,
          isBusy: [closing, reopen].some(({ isPendingOn }) => isPendingOn(period.id)),
          run: () =>
            isOpen
              ? closing.close(period)
              : reopen.mutate({ body: { p_workspace_id: workspaceId, p_period_id: period.id } }),
        }}
      />
    )
  }
  return (
    <>
      <DataTable
        label="会计期间"
        list={listed(periods)}
        columns={columns}
        keyOf={({ id }) => id}
        actions={action}
        empty="暂无会计期间,请先初始化"
      />
      {closing.question}
    </>
  )
}
