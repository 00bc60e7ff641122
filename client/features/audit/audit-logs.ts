import { showWarning } from '#client/core/errors/report.ts'
import { downloadCsv } from '#client/core/files/csv.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { momentText } from '#client/ui/moment.tsx'
import { type AuditLogEntry, auditLogsApi } from '#domain/audit/api.ts'
import { auditActionLabel, auditEntityTypeLabel, auditStatusLabel } from '#domain/audit/labels.ts'
import { classifyError } from '#domain/failures.ts'

export type AuditLogFilters = Omit<
  NonNullable<CallInput<typeof auditLogsApi.list>['query']>,
  'workspace_id' | 'limit' | 'count' | 'user_id'
>

const family = 'audit_logs'

export function useAuditLogs(filters: AuditLogFilters) {
  const list = useRead(family, auditLogsApi.list, { query: filters }, { staleTime: 0 })
  return { ...list, data: Array.isArray(list.data) ? list.data : undefined }
}

/** However many entries match, beyond those that the list holds. */
export function useAuditLogCount(filters: AuditLogFilters, refetchInterval?: number): number | undefined {
  const query = { ...filters, count: 'true' as const }
  const { data } = useRead(family, auditLogsApi.list, { query }, { staleTime: 0, refetchInterval })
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

const shownColumns: readonly (readonly [title: string, value: (entry: AuditLogEntry) => string | null])[] = [
  ['时间', ({ created_at }) => momentText(created_at, 'second')],
  ['操作', ({ action }) => auditActionLabel(action)],
  ['实体类型', ({ entity_type }) => auditEntityTypeLabel(entity_type)],
  ['描述', ({ entity_description }) => entity_description],
  ['用户', ({ user_name, user_email }) => user_name || user_email],
  ['状态', ({ status }) => auditStatusLabel(status)],
  ['IP地址', ({ ip_address }) => ip_address],
]

/** Everything that matches comes from the service. Where it can't, the rows at hand are better than none. */
export function useAuditLogExport(filters: AuditLogFilters, shown: readonly AuditLogEntry[]) {
  const fileName = `audit-logs-${useToday()}.csv`
  return useWork(
    async () => {
      const answer = await call(auditLogsApi.exported, { query: { ...filters, format: 'csv' }, timeoutMs: 3 * minute })
      downloadBlob(await answer.blob(), fileName)
    },
    {
      action: '导出操作日志',
      done: '操作日志已从服务器导出',
      tellFailure: (error) => {
        if (shown.length === 0 || classifyError(error) === 'PERMISSION') return false
        const rows = shown.map((entry) => shownColumns.map(([, value]) => value(entry) ?? ''))
        downloadCsv([shownColumns.map(([title]) => title), ...rows], fileName)
        showWarning(`无法导出完整日志，只保存了页面上的 ${shown.length} 条记录，请稍后重试`)
        return true
      },
    },
  )
}
