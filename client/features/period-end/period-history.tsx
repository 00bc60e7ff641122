import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import {
  PeriodStatusBadge,
  useAccountingPeriods,
  useBatchReopenPeriodsFrom,
  usePeriodStep,
} from '#client/features/period/index.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { accountingDay } from '#domain/dates.ts'
import { type AccountingPeriod, accountingPeriodsApi } from '#domain/period/api.ts'
import { PeriodStatusLabels, periodName, seenPeriods } from '#domain/period/periods.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { BatchReopenDialog } from './batch-reopen-dialog.tsx'

/** As the company's calendar has it, not the clock of the service. */
const closingDayOf = ({ closed_at }: AccountingPeriod, { jurisdiction_profile }: Workspace): string =>
  closed_at ? accountingDay(new Date(closed_at), jurisdiction_profile.jurisdiction) : ''

const columnsFor = (company: Workspace): Column<AccountingPeriod>[] => [
  { title: '期间', value: periodName },
  { title: '起止日期', value: ({ start_date, end_date }) => `${start_date} 至 ${end_date}` },
  { title: '关闭日期', value: (period) => closingDayOf(period, company), isQuiet: true },
  { title: '状态', value: ({ status }) => PeriodStatusLabels[status], isQuiet: true },
]

interface PeriodCardProps {
  period: AccountingPeriod
  closingDay: string
  children: ReactNode
}

const PeriodCard = ({ period, closingDay, children }: PeriodCardProps) => (
  <div className="-mr-2 flex flex-wrap items-center justify-between gap-x-3">
    <div>
      <p className="flex items-center gap-2">
        <span className="font-medium">{periodName(period)}</span>
        <PeriodStatusBadge status={period.status} names={PeriodStatusLabels} />
      </p>
      <p className="text-muted-foreground text-xs tabular-nums">
        {period.start_date} 至 {period.end_date}
        {closingDay && ` · 关闭日期 ${closingDay}`}
      </p>
    </div>
    <div className="ml-auto flex">{children}</div>
  </div>
)

interface PeriodHistoryProps {
  company: Workspace
  /** When periods are being opened again: their errors are to be corrected by the rules. */
  onReopen: () => void
}

export function PeriodHistory({ company, onReopen }: PeriodHistoryProps) {
  const list = useAccountingPeriods(company.id)
  const [from, setFrom] = useState<AccountingPeriod | null>(null)
  const navigate = useNavigate()
  const { may } = usePermissions()
  const reopening = usePeriodStep('reopen')
  const batch = useBatchReopenPeriodsFrom()
  const isBusy = reopening.isPending || batch.isPending
  const periods = list.data && seenPeriods(list.data, company.taxpayer_type)
  const begun = periods
    ?.filter(({ status }) => status !== 'future')
    .sort((one, other) => other.start_date.localeCompare(one.start_date))

  const reopen = (period: AccountingPeriod) => {
    onReopen()
    reopening.mutate({ body: { p_workspace_id: company.id, p_period_id: period.id } })
  }
  const show = () => void navigate('/ledger')
  const mayReopen = may(accountingPeriodsApi.reopen)
  const actions = (period: AccountingPeriod) => {
    const isClosed = period.status === 'closed' && mayReopen
    return (
      <RowActs
        of={periodName(period)}
        others={[
          isClosed && { label: '重新开启', isDisabled: isBusy, run: () => reopen(period) },
          isClosed && { label: '从此期间回溯', isDisabled: isBusy, run: () => setFrom(period) },
          { label: '查看', run: show },
        ]}
      />
    )
  }
  return (
    <Card role="region" aria-label="会计期间历史">
      <CardBar title="会计期间历史" note="查看和管理历史会计期间" />
      <DataTable
        label="会计期间历史"
        list={{ ...list, data: begun }}
        columns={columnsFor(company)}
        keyOf={({ id }) => id}
        what="会计期间"
        empty="暂无历史期间"
        onOpen={show}
        actions={actions}
        card={(period) => (
          <PeriodCard period={period} closingDay={closingDayOf(period, company)}>
            {actions(period)}
          </PeriodCard>
        )}
      />
      {from && (
        <BatchReopenDialog
          from={from}
          periods={periods ?? []}
          standard={company.accounting_standard}
          onConfirm={async () => {
            await batch.mutateAsync({ body: { p_workspace_id: company.id, p_from_period_id: from.id } })
            onReopen()
          }}
          onClose={() => setFrom(null)}
        />
      )}
    </Card>
  )
}
