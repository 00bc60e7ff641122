import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { downloadBlob } from '#client/core/files/download.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { auditLogs } from '#domain/workspaces/audit.ts'

export interface AuditLogFilters {
  action?: string
  entity_type?: string
  status?: string
  date_from?: string
  date_to?: string
}

const listLimit = 500

export function useBusinessAuditLogs(filters: AuditLogFilters) {
  const workspace_id = useWorkspaceId()
  return useQuery({
    queryKey: ['audit_logs', workspace_id, filters],
    queryFn: async ({ signal }) => {
      const answer = await call(auditLogs.list, { query: { workspace_id, ...filters, limit: listLimit }, signal })
      return Array.isArray(answer) ? answer : []
    },
    enabled: workspace_id !== '',
    placeholderData: keepPreviousData,
    staleTime: 0,
  })
}

const useCount = (name: string, filters: AuditLogFilters, isPolled: boolean) => {
  const workspace_id = useWorkspaceId()
  return useQuery({
    queryKey: ['audit_logs', workspace_id, 'count', name, name === 'errors' ? '' : filters],
    queryFn: async ({ signal }) => {
      const answer = await call(auditLogs.list, { query: { workspace_id, ...filters, count: 'true' }, signal })
      return Array.isArray(answer) ? answer.length : answer.count
    },
    enabled: workspace_id !== '',
    refetchInterval: isPolled && 60_000,
    staleTime: 0,
  }).data
}

/** However many entries match, beyond those that the list holds. */
export const useMatchingLogCount = (filters: AuditLogFilters) => useCount('matching', filters, false)

export function useAuditLogStats() {
  const today = useToday()
  const dayAgo = new Date(Date.now() - 86_400_000).toISOString()
  return {
    todayActivityCount: useCount('today', { date_from: today }, true),
    recentErrorCount: useCount('errors', { status: 'failed', date_from: dayAgo }, true),
  }
}

export async function downloadAuditLogs(workspace_id: string, filters: AuditLogFilters, name: string): Promise<void> {
  const response = await call(auditLogs.exported, {
    query: { workspace_id, ...filters, format: 'csv' },
    timeoutMs: 180_000,
  })
  downloadBlob(await response.blob(), name)
}
