import { useToday } from '#client/core/today.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { accountingDay, yearOf } from '#domain/dates.ts'

/** Whether the company still lacks the periods of this year. What was read last year can't know: years open by themselves. */
export function usePeriodInitializationCheck() {
  const currentYear = yearOf(useToday())
  const jurisdiction = useWorkspace().currentWorkspace?.jurisdiction_profile.jurisdiction
  const { data: periods, isPending, dataUpdatedAt } = useAccountingPeriods(useWorkspaceId())
  const isOfThisYear = yearOf(accountingDay(new Date(dataUpdatedAt), jurisdiction)) === currentYear
  const data =
    periods && isOfThisYear
      ? {
          needsInitialization: !periods.some(({ year }) => year === currentYear),
          reason: periods.length === 0 ? ('workspace_new' as const) : ('current_year_missing' as const),
        }
      : undefined
  return { data, isPending }
}
