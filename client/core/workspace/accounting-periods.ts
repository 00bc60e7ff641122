import { queryOptions, useQuery } from '@tanstack/react-query'
import { accountingPeriods } from '#domain/period/api.ts'
import { call } from '../request/call.ts'
import { useToday } from '../today.ts'

export const accountingPeriodsQuery = (workspace_id: string) =>
  queryOptions({
    queryKey: ['accounting_periods', workspace_id],
    queryFn: ({ signal }) => call(accountingPeriods.list, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })

/** In the order of their days, the shorter first. */
export const useAccountingPeriods = (workspaceId: string) => useQuery(accountingPeriodsQuery(workspaceId))

/** The smallest open period around today, or null where none is open. */
export function useCurrentOpenPeriod(workspace_id: string) {
  const [year, month] = useToday().split('-').map(Number)
  return useQuery({
    queryKey: ['current_open_period', workspace_id, year, month],
    queryFn: async ({ signal }) => {
      const open = await call(accountingPeriods.list, { query: { workspace_id, year, month, status: 'open' }, signal })
      return open[0] ?? null
    },
    enabled: workspace_id !== '',
  })
}
