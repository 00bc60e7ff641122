import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { accountingDay } from '#domain/dates.ts'
import { type AccountingPeriod, accountingPeriodsApi } from '#domain/period/api.ts'
import { PeriodStatusNames, periodName, seenPeriods } from '#domain/period/periods.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { BatchReopenDialog } from './batch-reopen-dialog.tsx'
import { usePeriodClosing } from './closing.tsx'
import { useAccountingPeriods, useBatchReopenPeriodsFrom, usePeriodStep } from './periods.ts'
import { ReopenGuidance } from './reopen-guidance.tsx'

const types = [
  { value: 'all', label: '全部期间' },
  { value: 'month', label: '仅月度' },
  { value: 'quarter', label: '仅季度' },
  { value: 'year', label: '仅年度' },
] as const

/** As the company's calendar has it, not the clock of the service. */
const closingDayOf = ({ closed_at }: AccountingPeriod, { jurisdiction_profile }: Workspace): string =>
  closed_at ? accountingDay(new Date(closed_at), jurisdiction_profile.jurisdiction) : ''

const columnsFor = (company: Workspace): Column<AccountingPeriod>[] => [
  { title: '期间', value: periodName },
  { title: '起止日期', value: ({ start_date, end_date }) => `${start_date} 至 ${end_date}` },
  { title: '关闭日期', value: (period) => closingDayOf(period, company), isQuiet: true },
  { title: '状态', value: ({ status }) => PeriodStatusNames[status], isQuiet: true },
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
        <StateBadge>{PeriodStatusNames[period.status]}</StateBadge>
      </p>
      <p className="text-muted-foreground text-xs tabular-nums">
        {period.start_date} 至 {period.end_date}
        {closingDay && ` · 关闭日期 ${closingDay}`}
      </p>
    </div>
    <div className="ml-auto flex">{children}</div>
  </div>
)

/** The periods that have begun, wherever people look for them, and what can be done with each. */
export function PeriodHistory({ company }: { company: Workspace }) {
  const list = useAccountingPeriods(company.id)
  const [type, setType] = useState<(typeof types)[number]['value']>('all')
  const [from, setFrom] = useState<AccountingPeriod | null>(null)
  const [isGuided, setGuided] = useState(false)
  const navigate = useNavigate()
  const { may } = usePermissions()
  const closing = usePeriodClosing()
  const reopening = usePeriodStep('reopen')
  const batch = useBatchReopenPeriodsFrom()
  const isBusy = closing.isPending || reopening.isPending || batch.isPending
  const periods = list.data && seenPeriods(list.data, company.taxpayer_type)
  const shown = periods
    ?.filter(({ status, period_type }) => status !== 'future' && (type === 'all' || period_type === type))
    .sort((one, other) => other.start_date.localeCompare(one.start_date))

  const reopen = (period: AccountingPeriod) => {
    setGuided(true)
    reopening.mutate({ body: { p_workspace_id: company.id, p_period_id: period.id } })
  }
  const show = () => void navigate('/ledger')
  const actions = (period: AccountingPeriod) => {
    const isOpen = period.status === 'open' && may(accountingPeriodsApi.close)
    const isClosed = period.status === 'closed' && may(accountingPeriodsApi.reopen)
    return (
      <RowActs
        of={periodName(period)}
        others={[
          isOpen && { label: '结账', isDisabled: isBusy, run: () => closing.close(period) },
          isClosed && { label: '重新开启', isDisabled: isBusy, run: () => reopen(period) },
          isClosed && { label: '从此期间回溯', isDisabled: isBusy, run: () => setFrom(period) },
          { label: '查看', run: show },
        ]}
      />
    )
  }
  return (
    <>
      {isGuided && <ReopenGuidance standard={company.accounting_standard} />}
      <Card role="region" aria-label="会计期间历史">
        <CardBar title="会计期间历史" note="查看和管理历史会计期间">
          <Choice label="期间类型" className="w-32" value={type} options={types} onChange={setType} />
        </CardBar>
        <DataTable
          label="会计期间历史"
          list={{ ...list, data: shown }}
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
        {closing.question}
        {from && (
          <BatchReopenDialog
            from={from}
            periods={periods ?? []}
            standard={company.accounting_standard}
            onConfirm={async () => {
              await batch.mutateAsync({ body: { p_workspace_id: company.id, p_from_period_id: from.id } })
              setGuided(true)
            }}
            onClose={() => setFrom(null)}
          />
        )}
      </Card>
    </>
  )
}
