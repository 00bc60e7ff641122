/*
 * Draws the top bar of the page assistant, with the current page's key and the buttons. Some
 * buttons depend on their surroundings: the audit view on a permission, the workspace on hasPage,
 * and resizing on a given handler. The ways out of the dock take ids from the agent state and pass
 * them as query parameters, so the target page can open the same run or conversation.
 */
import { ArrowSquareOutIcon } from '@phosphor-icons/react/ArrowSquareOut'
import { ArrowsInSimpleIcon } from '@phosphor-icons/react/ArrowsInSimple'
import { ArrowsOutSimpleIcon } from '@phosphor-icons/react/ArrowsOutSimple'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { XIcon } from '@phosphor-icons/react/X'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { hasPage } from '#client/shell/pages.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import type { PageDescriptor } from '#domain/agent/page/page-context.ts'
import { startNewConversation } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'

interface DockHeaderProps {
  page: PageDescriptor | null
  isExpanded: boolean
  /**
   * Left out, the button for resizing is not rendered; isExpanded then has no effect.
   */
  onExpand?: () => void
  /**
   * Takes the place of the navigation to the workspace. The dock is closed first in either case.
   */
  onContinueInWorkspace?: () => void
}

export function DockHeader({ page, isExpanded, onExpand, onContinueInWorkspace }: DockHeaderProps) {
  const { canViewAudit } = usePermissions()
  const navigate = useNavigate()
  // Reads the store at the click through getState, so the header does not subscribe to it.
  const close = () => usePageAssistantDockStore.getState().setOpen(false)
  // The active run goes first. With none, lastRunId keeps the audit button pointing at a run, and
  // if that is null too, the parameter is dropped.
  const runId = useAgentState((state) => state.activeRunId ?? state.lastRunId)
  const sessionId = useAgentState((state) => state.sessionId)
  const chatId = useAgentState((state) => state.chatId)

  const openPage = (path: string, query: Record<string, string | null>) => {
    // URLSearchParams would write null as the word "null", so those entries are removed and the
    // type narrowed to strings. A session s1 with a null chat gives /agent?session=s1, and an
    // empty query gives the bare path without a question mark.
    const given = Object.entries(query).filter((entry): entry is [string, string] => entry[1] !== null)
    void navigate(given.length > 0 ? `${path}?${new URLSearchParams(given)}` : path)
  }
  function continueInWorkspace() {
    close()
    // The chat id is passed only along with a session; without one the workspace opens with no
    // parameters.
    if (onContinueInWorkspace) onContinueInWorkspace()
    else openPage('/agent', sessionId ? { session: sessionId, chat: chatId } : {})
  }
  return (
    <header className="flex h-12 shrink-0 items-center gap-1 border-b pr-2 pl-3">
      <h2 className="shrink-0 font-semibold text-sm">页面助手</h2>
      <span className="min-w-0 flex-1">{page && <ToneBadge>{page.routeKey}</ToneBadge>}</span>
      <HeaderButton label="新对话" icon={<NotePencilIcon aria-hidden />} onClick={startNewConversation} />
      {canViewAudit && (
        <HeaderButton
          label="查看 AI 任务审计证据"
          title="查看当前任务运行的权限和执行证据"
          icon={<ShieldCheckIcon aria-hidden />}
          onClick={() => openPage('/audit-logs', { view: 'agent', run: runId })}
        />
      )}
      {hasPage('/agent') && (
        <HeaderButton
          label="在 AI 工作台继续"
          title="在 AI 工作台继续同一会话"
          icon={<ArrowSquareOutIcon aria-hidden />}
          onClick={continueInWorkspace}
        />
      )}
      {onExpand && (
        <HeaderButton
          label={isExpanded ? '缩小页面助手' : '展开页面助手'}
          icon={isExpanded ? <ArrowsInSimpleIcon aria-hidden /> : <ArrowsOutSimpleIcon aria-hidden />}
          onClick={onExpand}
        />
      )}
      <HeaderButton label="关闭页面助手" icon={<XIcon aria-hidden />} onClick={close} />
    </header>
  )
}

interface HeaderButtonProps {
  label: string
  /**
   * Tooltip for when more should be said than in the label, which it falls back to. The accessible
   * name stays the label.
   */
  title?: string
  icon: ReactNode
  onClick: () => void
}

const HeaderButton = ({ label, title = label, icon, onClick }: HeaderButtonProps) => (
  <Button type="button" variant="ghost" size="icon-sm" aria-label={label} title={title} onClick={onClick}>
    {icon}
  </Button>
)
