import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type ReactNode, useState } from 'react'
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { AgentChat } from '#domain/agent/conversations/records.ts'
import { createChat, forkConversation, isLocalSession, switchToSession, updateChat } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'
import { useAct } from '../state/use-act.ts'

const ChatName = z.object({ title: z.string().trim().min(1, '请填写聊天名称').max(120) })

interface AgentChatTabsProps {
  /** Names the conversation in the same line, which shows the chats only where there are several. */
  start?: ReactNode
  end?: ReactNode
}

/** The chats of the open conversation: each goes its own way. What was begun about one ends with it. */
export function AgentChatTabs({ start, end }: AgentChatTabsProps) {
  const sessionId = useAgentState((state) => state.sessionId)
  const chatId = useAgentState((state) => state.chatId)
  const hasChats = sessionId !== null && !isLocalSession(sessionId)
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

const nameOf = (title: string | null, index: number): string => title || `聊天 ${index + 1}`

const strip = 'border-b px-3 py-1.5 text-xs'
const line = 'flex items-center gap-1'

function ChatTabs({ chatId, start, end }: AgentChatTabsProps & { chatId: string | null }) {
  const sessionId = useAgentState((state) => state.sessionId) ?? ''
  const chats = useAgentState((state) => state.chats)
  const forkOrigin = useAgentState((state) => state.forkOrigin)
  const isLoading = useAgentState((state) => state.isLoading)
  const [renamed, setRenamed] = useState<AgentChat | null>(null)
  const { running, error, act } = useAct()
  const current = chats.find(({ id }) => id === chatId)
  const active = chats.filter(({ status }) => status === 'active')
  const closed = chats.filter(({ status }) => status !== 'active')
  const isBusy = running !== null
  const open = (id: string) => void switchToSession(sessionId, id)
  const isMobile = useIsMobile()
  const hasTabs = !start || (active.length > 1 && !isMobile)
  const create = () => void act('create', '创建聊天失败', createChat)
  const reopen = (id: string) => void act('update', '更新聊天失败', () => updateChat(id, { status: 'active' }))
  return (
    <div className={cn('grid gap-1.5', strip)}>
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
                {nameOf(title, index)}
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
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button type="button" variant="ghost" size="icon-sm" aria-label="管理聊天" disabled={isBusy}>
              <DotsThreeIcon aria-hidden weight="bold" />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            {!hasTabs && (
              <>
                {active.length > 1 &&
                  active.map(({ id, title }, index) => (
                    <DropdownMenuCheckboxItem
                      key={id}
                      checked={id === chatId}
                      onSelect={() => id !== chatId && open(id)}
                    >
                      {nameOf(title, index)}
                    </DropdownMenuCheckboxItem>
                  ))}
                <DropdownMenuItem onSelect={create}>新建聊天</DropdownMenuItem>
                <DropdownMenuSeparator />
              </>
            )}
            <DropdownMenuItem disabled={!current} onSelect={() => setRenamed(current ?? null)}>
              重命名聊天
            </DropdownMenuItem>
            <DropdownMenuItem disabled={!current} onSelect={() => void act('fork', '创建分支失败', forkConversation)}>
              从此聊天创建分支
            </DropdownMenuItem>
            <DropdownMenuItem
              disabled={current?.status !== 'active' || active.length < 2 || isLoading}
              onSelect={() => void act('update', '更新聊天失败', () => updateChat(chatId ?? '', { status: 'closed' }))}
            >
              关闭聊天（保留历史）
            </DropdownMenuItem>
            {closed.length > 0 && (
              <>
                <DropdownMenuSeparator />
                <DropdownMenuLabel>已关闭的聊天</DropdownMenuLabel>
                {closed.map(({ id, title }) => (
                  <DropdownMenuItem key={id} onSelect={() => reopen(id)}>
                    恢复：{title || '未命名聊天'}
                  </DropdownMenuItem>
                ))}
              </>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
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
