import { useQuery } from '@tanstack/react-query'
import { CachePolicies, queryClient } from '#client/core/cache/client.ts'
import { reading } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { reconciliationRecordsApi } from '#domain/banking/reconciliation/api.ts'
import { type DailyTrendPoint, dashboardApi } from '#domain/dashboard/api.ts'
import { applyBankReconciliation, type HomeFigures, stillHolds } from '#domain/dashboard/cash.ts'
import type { Day } from '#domain/dates.ts'

interface Reader {
  today: Day
  mayReadRecords: boolean
  signal?: AbortSignal
}

/** This month's figures. Where one account holds all cash, its last reconciliation may speak for it. */
export async function fetchDashboardKpis({ today, mayReadRecords, signal }: Reader): Promise<HomeFigures> {
  const kpis = await call(dashboardApi.kpis, { body: { p_period_id: null }, signal })
  const { bank_account_id } = kpis.cash
  if (!bank_account_id || !mayReadRecords) return kpis
  const [latest] = await call(reconciliationRecordsApi.list, { query: { bank_account_id, limit: 1 }, signal })
  return applyBankReconciliation(kpis, latest && stillHolds(latest, kpis.cash, today) ? latest : undefined)
}

/** A new day is a new question: its month may be another one. */
export function useDashboardKpiData({ enabled = true } = {}) {
  const workspaceId = useWorkspaceId()
  const today = useToday()
  const { may } = usePermissions()
  const mayReadRecords = may(reconciliationRecordsApi.list)
  return useQuery({
    ...reading('dashboard-kpis', dashboardApi.kpis, workspaceId, { body: {} }),
    ...CachePolicies.SHORT,
    queryKey: ['dashboard-kpis', workspaceId, { today, mayReadRecords }],
    queryFn: ({ signal }): Promise<HomeFigures> => fetchDashboardKpis({ today, mayReadRecords, signal }),
    refetchInterval: 60_000,
    enabled: enabled && workspaceId !== '',
  })
}

export const daysOfMonth = 30

/** The last days, at least. Those of a week are known from the month's when they can't be read by themselves. */
export function useDailyTrend(days: number) {
  const workspaceId = useWorkspaceId()
  const today = useToday()
  const keyOf = (count: number) => ['daily-trend', workspaceId, { days: count, today }]
  const { data, ...query } = useQuery({
    ...reading('daily-trend', dashboardApi.days, workspaceId, { body: { p_days: days } }),
    ...CachePolicies.SHORT,
    queryKey: keyOf(days),
  })
  return { ...query, data: data ?? queryClient.getQueryData<DailyTrendPoint[]>(keyOf(daysOfMonth)) }
}
