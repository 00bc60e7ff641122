import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { PeriodHistory } from '#client/features/period/index.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { filingCycleOf } from '#domain/period/tasks.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CloseHead } from './close-head.tsx'
import { CloseList } from './close-list.tsx'
import { tasksOf, useClosePreflight } from './preflight.ts'
import { SamePeriod } from './same-period.tsx'
import { YearEndCard } from './year-end-card.tsx'

/** What is still to do before the oldest open period can be closed, the closing itself, and the way back. */
export default function PeriodEndPage() {
  const company = useWorkspace().currentWorkspace
  return company && <PeriodEnd key={company.id} company={company} />
}

function PeriodEnd({ company }: { company: Workspace }) {
  const preflight = useClosePreflight()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <ListState list={preflight} what="期末处理" failure="结账预检运行失败">
        {(answer) => {
          const tasks = tasksOf(company, answer)
          return (
            <SamePeriod preflight={answer}>
              <CloseHead preflight={answer} tasks={tasks} />
              {answer.period && (
                <CloseList
                  period={answer.period}
                  preflight={answer}
                  tasks={tasks}
                  cycle={filingCycleOf(company.tax_filing_period)}
                  isMainland={jurisdictionOf(company) === 'CN'}
                  isRunning={preflight.isFetching}
                  onRun={preflight.refetch}
                />
              )}
            </SamePeriod>
          )
        }}
      </ListState>
      <PeriodHistory company={company} />
      <YearEndCard workspaceId={company.id} />
    </PageContainer>
  )
}
