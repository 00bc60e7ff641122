import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { yearOf } from '#domain/dates.ts'

/** Whether the company still lacks the periods of this year. */
export function usePeriodInitializationCheck() {
  const currentYear = yearOf(useToday())
  const { data: periods, isPending } = useAccountingPeriods(useWorkspaceId())
  const data = periods && {
    needsInitialization: !periods.some(({ year }) => year === currentYear),
    existingPeriodsCount: periods.length,
    reason: periods.length === 0 ? ('workspace_new' as const) : ('current_year_missing' as const),
  }
  return { data, isPending }
}
