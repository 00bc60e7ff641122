/*
 * Draws the header over a conversation: its title, the chat tabs where the service holds the
 * session, and a group of tools with marks, usage and a way to the audit log. The ids come from
 * the agent state and lead to the statistics, which feed both the title and the usage display. On
 * a phone it also opens the session list and shortens what it says.
 */
import { ListIcon } from '@phosphor-icons/react/List'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { hasPage } from '#client/shell/pages.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { isLocalSession } from '../conversations/chats.ts'
import { isAwaitingSync } from '../local/run-registry.ts'
import { useLocalRuns } from '../local/runs.ts'
import { AgentChatTabs } from '../panel/chat-tabs.tsx'
import { useAgentState } from '../state/state.ts'
import { ContextUsage, useSessionStats } from './context-usage.tsx'
import { AgentJurisdictionLabels } from './sidebar/session-groups.ts'
import { useSessions } from './sidebar/session-view.ts'

/** Everything that is said of the conversation as a whole, in one line. */
export function ConversationBar() {
  const isMobile = useIsMobile()
  const { setSheetOpen } = useSessions()
  const sessionId = useAgentState((state) => state.sessionId)
  const chatId = useAgentState((state) => state.chatId)
  // Always wanted here, but `useSessionStats` still asks nothing without a session or for a local
  // one. The title then falls back to “新对话”.
  const { data: stats } = useSessionStats(sessionId, true, chatId)
  // Built once and placed in one of two spots: inside the tabs for a session of the service,
  // otherwise at the right edge of the header.
  const tools = (
    <>
      <PendingSync />
      <Jurisdiction />
      {sessionId && stats && <ContextUsage stats={stats} isShort={isMobile} />}
      <AuditEvidence />
    </>
  )
  return (
    <header className="flex min-h-10 shrink-0 items-start gap-2 border-b px-page-x max-md:min-h-12 max-md:px-1">
      {isMobile && (
        <Button type="button" variant="ghost" size="icon" aria-label="打开会话列表" onClick={() => setSheetOpen(true)}>
          <ListIcon aria-hidden />
        </Button>
      )}
      <h3 className="max-w-80 truncate py-2.5 font-semibold text-sm leading-5 max-md:min-w-0 max-md:flex-1 max-md:py-3">
        {(sessionId && stats?.session_name) || '新对话'}
      </h3>
      {sessionId && !isLocalSession(sessionId) ? (
        <AgentChatTabs isInline tools={tools} />
      ) : (
        <div className="ml-auto flex items-center gap-1 py-1">{tools}</div>
      )}
    </header>
  )
}

function PendingSync() {
  const isMobile = useIsMobile()
  // Counts the local runs whose outcome still awaits syncing; at zero the mark disappears.
  const count = useLocalRuns((runs) => runs.filter(isAwaitingSync).length)
  if (count === 0) return null
  return (
    <span title={isMobile ? '本机 OpenCode 结果将在网络恢复后自动同步到云端' : undefined}>
      <ToneBadge tone="warning">{isMobile ? `仅本机 · 待同步 ${count}` : `终态待确认 ${count}`}</ToneBadge>
    </span>
  )
}

/** Most companies are on the mainland; only the others need telling. */
function Jurisdiction() {
  // A missing workspace counts as `CN`, so no mark flashes up before one is known.
  const code = useWorkspace().currentWorkspace?.jurisdiction_profile.jurisdiction ?? 'CN'
  return code !== 'CN' && <ToneBadge>{AgentJurisdictionLabels[code]}</ToneBadge>
}

function AuditEvidence() {
  const isMobile = useIsMobile()
  const navigate = useNavigate()
  const { canViewAudit } = usePermissions()
  // The run in progress comes first, then the last one; with neither, the log opens without a run.
  const runId = useAgentState((state) => state.activeRunId ?? state.lastRunId)
  // Both are needed: the right to view audits and a page that exists in this client.
  if (!canViewAudit || !hasPage('/audit-logs')) return null
  // Run `r1` leads to `/audit-logs?view=agent&run=r1`. `URLSearchParams` escapes the values, and
  // an empty run id adds no parameter.
  const open = () =>
    void navigate(`/audit-logs?${new URLSearchParams({ view: 'agent', ...(runId && { run: runId }) })}`)
  return (
    <Button
      type="button"
      variant="ghost"
      size={isMobile ? 'icon' : 'sm'}
      aria-label={isMobile ? '查看 AI 任务审计证据' : undefined}
      className="font-normal text-muted-foreground"
      onClick={open}
    >
      <ShieldCheckIcon aria-hidden />
      {!isMobile && '审计证据'}
    </Button>
  )
}
