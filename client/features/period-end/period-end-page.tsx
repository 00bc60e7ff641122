import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { closingApi } from '#domain/period/api.ts'
import type { ClosePreflight } from '#domain/period/closing.ts'
import { periodName } from '#domain/period/periods.ts'
import {
  buildPeriodEndTasks,
  type FilingCycle,
  FilingCycleLabels,
  filingCycleOf,
  type PeriodEndTask,
  progressOf,
} from '#domain/period/tasks.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CloseCard } from './close-card.tsx'
import { PeriodHistory } from './period-history.tsx'
import { PreflightCard } from './preflight-card.tsx'
import { QuickActions } from './quick-actions.tsx'
import { ReopenGuidance } from './reopen-guidance.tsx'
import { TaskList } from './task-list.tsx'
import { YearEndCard } from './year-end-card.tsx'

/** What is still to do before the oldest open period can be closed, the closing itself, and the way back. */
export default function PeriodEndPage() {
  const company = useWorkspace().currentWorkspace
  return company && <PeriodEnd key={company.id} company={company} />
}

function PeriodEnd({ company }: { company: Workspace }) {
  // What others do to the books counts too, so it is asked anew whenever the page comes to the front.
  const preflight = useRead('close-preflight', closingApi.preflight, undefined, { staleTime: 0 })
  const [isGuided, setGuided] = useState(false)
  const guide = () => setGuided(true)
  const cycle = filingCycleOf(company.tax_filing_period)
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <ListState list={preflight} what="期末处理" failure="结账预检运行失败">
        {(answer) => {
          const tasks = buildPeriodEndTasks({ cycle, taxpayerType: company.taxpayer_type }, answer.tasks)
          return (
            <>
              <PresentPeriod cycle={cycle} period={answer.period} tasks={tasks} />
              <div className="@container">
                <div className="grid grid-cols-1 items-start gap-3 @min-4xl:grid-cols-3">
                  <div className="grid gap-3 @min-4xl:col-span-2">
                    {answer.period && <TaskList tasks={tasks} period={answer.period} />}
                    <YearEndCard workspaceId={company.id} />
                  </div>
                  <div className="grid gap-3">
                    <QuickActions workspaceId={company.id} period={answer.period} />
                    <PreflightCard preflight={answer} isRunning={preflight.isFetching} onRun={preflight.refetch} />
                    <CloseCard workspaceId={company.id} preflight={answer} missing={progressOf(tasks).missing} />
                  </div>
                </div>
              </div>
            </>
          )
        }}
      </ListState>
      {isGuided && <ReopenGuidance standard={company.accounting_standard} />}
      <PeriodHistory company={company} onReopen={guide} />
    </PageContainer>
  )
}

interface PresentPeriodProps {
  cycle: FilingCycle
  period: ClosePreflight['period']
  tasks: readonly PeriodEndTask[]
}

const PresentPeriod = ({ cycle, period, tasks }: PresentPeriodProps) => (
  <Card className="flex flex-wrap items-center gap-x-4 gap-y-1 px-card py-2.5 text-sm">
    <h2 className="font-semibold text-base">
      {period ? `当前会计期间：${periodName(period)}` : '没有可结账的开放期间'}
    </h2>
    <p className="text-muted-foreground tabular-nums">
      {period
        ? `期间：${period.start_date} 至 ${period.end_date} · 结账进度：${progressOf(tasks).done}/${tasks.length} 项任务`
        : '已开始的期间都已结账；需要更正时，可在下方重新开启。'}
    </p>
    <p className="flex flex-wrap items-center gap-1 text-muted-foreground md:ml-auto">
      报送周期：
      <ToneBadge tone="primary">{FilingCycleLabels[cycle]}</ToneBadge>
      {cycle === 'quarterly' && <span className="text-xs">（薪酬与个税需每月单独处理）</span>}
    </p>
  </Card>
)
