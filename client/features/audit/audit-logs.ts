import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { auditLogs } from '#domain/audit/api.ts'

export type AuditLogFilters = Omit<
  NonNullable<CallInput<typeof auditLogs.list>['query']>,
  'workspace_id' | 'limit' | 'count' | 'user_id'
>

const family = 'audit_logs'

export function useAuditLogs(filters: AuditLogFilters) {
  const list = useRead(family, auditLogs.list, { query: filters }, { staleTime: 0 })
  return { ...list, data: Array.isArray(list.data) ? list.data : undefined }
}

/** However many entries match, beyond those that the list holds. */
export function useAuditLogCount(filters: AuditLogFilters, refetchInterval?: number): number | undefined {
  const query = { ...filters, count: 'true' as const }
  const { data } = useRead(family, auditLogs.list, { query }, { staleTime: 0, refetchInterval })
  return data && 'count' in data ? data.count : undefined
}

const minute = 60_000

export function useAuditLogStats() {
  const today = useToday()
  // To the minute, so that the question stays the same between two of them.
  const dayAgo = new Date(Math.floor(Date.now() / minute) * minute - 1440 * minute).toISOString()
  return {
    todayActivityCount: useAuditLogCount({ date_from: today }, minute),
    recentErrorCount: useAuditLogCount({ status: 'failed', date_from: dayAgo }, minute),
  }
}

export function useAuditLogExport(filters: AuditLogFilters) {
  const today = useToday()
  return useWork(
    async () => {
      const answer = await call(auditLogs.exported, { query: { ...filters, format: 'csv' }, timeoutMs: 3 * minute })
      downloadBlob(await answer.blob(), `audit-logs-${today}.csv`)
    },
    { action: '导出审计日志', done: '审计日志已从服务器导出' },
  )
}
