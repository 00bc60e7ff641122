import { queryOptions, useQuery } from '@tanstack/react-query'
import { accountingPeriods } from '#domain/period/api.ts'
import { call } from '../request/call.ts'

export const accountingPeriodsQuery = (workspace_id: string) =>
  queryOptions({
    queryKey: ['accounting_periods', workspace_id],
    queryFn: ({ signal }) => call(accountingPeriods.list, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })

/** In the order of their days, the shorter first. */
export const useAccountingPeriods = (workspaceId: string) => useQuery(accountingPeriodsQuery(workspaceId))
