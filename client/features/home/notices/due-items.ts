import { useRead } from '#client/core/query/use-read.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { dueItemsIn, dueSpan } from '#domain/dashboard/todos.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { complianceCalendarApi } from '#domain/tax/calendar/api.ts'

/** The filings and legal reminders that are due within a week, as far as the member may see them. */
export function useDueItems() {
  const isMainland = mainlandWorkspaceId(useWorkspace().currentWorkspace) !== undefined
  const { data, isPending } = useRead('compliance-calendar', complianceCalendarApi.events, {
    query: dueSpan(useToday()),
  })
  const { filings, legal } = dueItemsIn(data?.events ?? [])
  // A company that has moved may still have filings in its calendar.
  return { filings: isMainland ? filings : [], legal, isPending }
}
