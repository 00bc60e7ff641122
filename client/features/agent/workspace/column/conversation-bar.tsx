import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { hasPage } from '#client/shell/pages.ts'
import { Button } from '#client/ui/button.tsx'
import { titleOf } from '#domain/agent/conversations/page-sentences.ts'
import { oneLine } from '#domain/text.ts'
import { AgentChatTabs } from '../../panel/chat-tabs.tsx'
import { useAgentState } from '../../state/state.ts'

export interface ConversationBarProps {
  /** As the service has stored it. */
  name: string | null
  /** Stands before the name and leads to other conversations. */
  start?: ReactNode
  /** Stands behind the name and tells more of this conversation. */
  marks?: ReactNode
}

/** All that is said of the conversation as a whole, in one line, so that its messages begin high. */
export function ConversationBar({ name, start, marks }: ConversationBarProps) {
  // The service names it by the first question, a moment later.
  const asked = useAgentState((state) => state.messages.find(({ role }) => role === 'user'))
  const title = name || oneLine(asked ? titleOf(asked) : '') || '新对话'
  return (
    <AgentChatTabs
      start={
        <>
          {start}
          <h3 title={title} className="mr-1 min-w-20 truncate font-semibold text-sm">
            {title}
          </h3>
          {marks}
        </>
      }
      end={<EvidenceButton />}
    />
  )
}

function EvidenceButton() {
  const { canViewAudit } = usePermissions()
  const navigate = useNavigate()
  const run = useAgentState((state) => state.activeRunId ?? state.lastRunId)
  if (!canViewAudit || !hasPage('/audit-logs')) return null
  return (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      aria-label="查看 AI 任务审计证据"
      className="ml-auto font-normal text-muted-foreground max-md:size-button-icon-small max-md:px-0"
      onClick={() => void navigate(`/audit-logs?${new URLSearchParams({ view: 'agent', ...(run && { run }) })}`)}
    >
      <ShieldCheckIcon aria-hidden />
      <span className="max-md:hidden">审计证据</span>
    </Button>
  )
}
