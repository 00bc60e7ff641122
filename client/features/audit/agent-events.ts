import { useInfiniteQuery } from '@tanstack/react-query'
import { keepPrevious } from '#client/core/cache/client.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { agentAuditEventsApi } from '#domain/audit/api.ts'

export type AgentEventFilters = Omit<NonNullable<CallInput<typeof agentAuditEventsApi.exported>['query']>, 'workspace'>

/** The newest first, page by page. */
export function useAgentAuditEvents(filters: AgentEventFilters) {
  const workspaceId = useWorkspaceId()
  const { data, ...query } = useInfiniteQuery({
    queryKey: ['agent_audit_events', workspaceId, filters],
    queryFn: ({ pageParam: cursor, signal }) =>
      call(agentAuditEventsApi.list, { query: { ...filters, ...(cursor && { cursor }) }, signal }),
    initialPageParam: null as string | null,
    getNextPageParam: ({ pagination }) => pagination.next_cursor,
    enabled: workspaceId !== '',
    staleTime: 0,
    placeholderData: keepPrevious,
  })
  return { ...query, data: data?.pages.flatMap(({ items }) => items) }
}

const patience = 180_000

export function useAgentEventExport(filters: AgentEventFilters) {
  const today = useToday()
  return useWork(
    async () => {
      const answer = await call(agentAuditEventsApi.exported, { query: filters, timeoutMs: patience })
      downloadBlob(await answer.blob(), `agent-audit-${today}.json`)
    },
    { action: '导出 Agent 审计证据', done: 'Agent 审计证据已从服务器导出' },
  )
}
