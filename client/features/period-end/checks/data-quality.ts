import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useCurrentOpenPeriod } from '#client/features/period/index.ts'
import { periodEndApi } from '#domain/period-end/api.ts'

/** What speaks against closing a period, the present one if none is named, and how far its figures can be trusted. */
export function useFinanceDataQuality(named?: string | null) {
  const period = useCurrentOpenPeriod(useWorkspaceId())
  return useRead(
    'finance-data-quality',
    periodEndApi.quality,
    { query: { period_id: named ?? period.data?.id } },
    { staleTime: CachePolicies.SHORT.staleTime, enabled: !!named || !period.isPending },
  )
}
