import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { dashboardApi, type RevenueStatus } from '#domain/dashboard/api.ts'

/** How near a small-scale taxpayer is to the limit; nobody else is asked about. */
export function useRevenueStatus({ enabled = true } = {}) {
  const workspace_id = useWorkspaceId()
  const isSmall = useWorkspace().currentWorkspace?.taxpayer_type === 'small_scale'
  const ways = { ...CachePolicies.SHORT, enabled: isSmall && enabled, refetchInterval: 300_000 }
  const { data, ...status } = useRead('revenue-status', dashboardApi.revenueStatus, { params: { workspace_id } }, ways)
  return { ...status, data: isSmall ? data : undefined }
}

export const useDismissRevenueAlert = () =>
  useWrite(dashboardApi.dismissRevenueAlert, { action: '稍后提醒', refreshes: ['revenue-status', 'workspaces'] })

/** How much of the limit is used, in percent with one decimal. */
export const quotaUsed = ({ percentage }: RevenueStatus): string => Math.min(percentage * 100, 100).toFixed(1)

export const inTenThousands = ({ annual_revenue }: RevenueStatus): string =>
  (Number(annual_revenue) / 10_000).toFixed(1)
