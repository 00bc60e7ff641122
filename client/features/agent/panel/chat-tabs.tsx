/*
 * Shows the line above a conversation, with its chats, the menu and any notices about them.
 * AgentChatTabs picks the form: a session that isLocalSession does not claim gets ChatTabs, and
 * otherwise only the given start and end are drawn. ChatTabs calls useChats once and shares the
 * result with ChatMenu, which lists the chats whenever the row of buttons is left out. Renaming
 * begins in the menu, but its dialog is kept here.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type ReactNode, useState } from 'react'
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { AgentChat } from '#domain/agent/conversations/records.ts'
import { isLocalSession, switchToSession, updateChat } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'
import { ChatMenu } from './chat-menu.tsx'
import { chatName, useChats } from './use-chats.ts'

/**
 * Trimming comes before the length checks, so a name of three spaces becomes empty and fails with
 * the message, and the limit of 120 counts the trimmed text.
 */
const ChatName = z.object({ title: z.string().trim().min(1, '请填写聊天名称').max(120) })

interface AgentChatTabsProps {
  /** Names the conversation in the same line, which shows the chats only where there are several. */
  start?: ReactNode
  /**
   * Stands just before the menu. Where no chats can be shown it depends on start: without that,
   * nothing is drawn at all.
   */
  end?: ReactNode
}

/** The chats of the open conversation: each goes its own way. What was begun about one ends with it. */
export function AgentChatTabs({ start, end }: AgentChatTabsProps) {
  const sessionId = useAgentState((state) => state.sessionId)
  const chatId = useAgentState((state) => state.chatId)
  const hasChats = sessionId !== null && !isLocalSession(sessionId)
  // The key joins session and chat, so a change of either mounts ChatTabs anew. That drops an open
  // rename dialog along with the state kept by the hooks inside.
  if (hasChats) return <ChatTabs key={`${sessionId} ${chatId}`} chatId={chatId} start={start} end={end} />
  return (
    start && (
      <div className={cn(strip, line)}>
        {start}
        {end}
      </div>
    )
  )
}

/**
 * Declared below the component that reads it, which works because rendering happens after the
 * whole module has been evaluated.
 */
const strip = 'border-b px-3 py-1.5 text-xs'
const line = 'flex items-center gap-1'

function ChatTabs({ chatId, start, end }: AgentChatTabsProps & { chatId: string | null }) {
  const forkOrigin = useAgentState((state) => state.forkOrigin)
  // The chat object as it was when the menu item was chosen, or null while no dialog is open.
  // Saving goes to the id of this object, even if the list has been refreshed in the meantime.
  const [renamed, setRenamed] = useState<AgentChat | null>(null)
  const chats = useChats(chatId)
  const { current, active, isBusy, error, open, create, reopen } = chats
  const isMobile = useIsMobile()
  // Without start the row is always there, even for one chat. With start it takes at least two
  // active chats and a wide screen: three chats on a phone give false, and the menu then lists
  // them, because it receives the opposite of this flag as hasChats.
  const hasTabs = !start || (active.length > 1 && !isMobile)
  return (
    <div className={cn('grid grid-cols-1 gap-1.5', strip)}>
      {forkOrigin && (
        <p className="flex items-center gap-2 text-muted-foreground">
          分支会话 · 历史快照，审批需重新确认
          <Button
            type="button"
            variant="link"
            className="h-auto px-0 text-xs"
            onClick={() => void switchToSession(forkOrigin.sessionId, forkOrigin.chatId)}
          >
            查看分支来源
          </Button>
        </p>
      )}
      <div className={line}>
        {start}
        {hasTabs && (
          <nav
            aria-label="会话内聊天"
            className={cn('scrollbar-none flex min-w-0 gap-1 overflow-x-auto', !start && 'flex-1')}
          >
            {active.map(({ id, title }, index) => (
              <ControlButton
                key={id}
                type="button"
                aria-pressed={id === chatId}
                data-agent-chat-id={id === chatId ? id : undefined}
                className={cn(
                  'h-7 max-w-40 shrink-0 truncate rounded-control-web px-2',
                  id === chatId ? 'bg-secondary font-medium' : 'text-muted-foreground hover:bg-muted',
                )}
                onClick={() => id !== chatId && open(id)}
              >
                {chatName(title, index)}
              </ControlButton>
            ))}
          </nav>
        )}
        {hasTabs && (
          <Button
            type="button"
            variant="ghost"
            size="icon-sm"
            aria-label="新建聊天"
            title="在此会话中新建聊天"
            disabled={isBusy}
            onClick={create}
          >
            <PlusIcon aria-hidden />
          </Button>
        )}
        {end}
        <ChatMenu chats={chats} hasChats={!hasTabs} onRename={setRenamed} />
      </div>
      {current && current.status !== 'active' && (
        <p className="flex flex-wrap items-center gap-2 text-muted-foreground">
          此聊天已关闭，历史内容保留。恢复后可继续发送消息。
          <Button type="button" size="sm" variant="outline" disabled={isBusy} onClick={() => reopen(current.id)}>
            恢复聊天
          </Button>
        </p>
      )}
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
      {renamed && (
        <FormDialog
          title="重命名聊天"
          description="名称会同步到 AI 工作台和页面助手，历史内容保持不变。"
          schema={ChatName}
          start={{ title: renamed.title ?? '' }}
          action="保存名称"
          isReady={({ title }) => title.trim() !== ''}
          save={(patch) => updateChat(renamed.id, patch)}
          onClose={() => setRenamed(null)}
        >
          {({ control }) => (
            <TextField control={control} name="title" label="聊天名称" maxLength={120} className="col-span-full" />
          )}
        </FormDialog>
      )}
    </div>
  )
}
