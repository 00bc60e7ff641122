/*
 * Offers the actions on a conversation's chats in a dropdown and keeps no state of its own.
 * Switching, creating, forking, closing and reopening call straight into the object that useChats
 * returned, while renaming is handed to the parent, whose dialog outlives the closing menu.
 */
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { Button } from '#client/ui/button.tsx'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import type { AgentChat } from '#domain/agent/conversations/records.ts'
import { type Chats, chatName } from './use-chats.ts'

interface ChatMenuProps {
  /**
   * The same useChats result that the row of tabs uses, so both agree on the current chat and on
   * whether a change is under way.
   */
  chats: Chats
  /** Where there is no room for them beside it. */
  hasChats: boolean
  /**
   * The item is disabled without a current chat, so the null only satisfies the type.
   */
  onRename: (chat: AgentChat | null) => void
}

export function ChatMenu({ chats, hasChats, onRename }: ChatMenuProps) {
  // isBusy disables the trigger and not the single items: the menu cannot be opened during a
  // change. A lone active chat is not listed, since there is nothing to switch to; closed chats
  // are listed from the first one on.
  const { chatId, current, active, closed, isBusy, canClose, open, create, reopen, close, fork } = chats
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button type="button" variant="ghost" size="icon-sm" aria-label="管理聊天" disabled={isBusy}>
          <DotsThreeIcon aria-hidden weight="bold" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {hasChats && (
          <>
            {active.length > 1 &&
              active.map(({ id, title }, index) => (
                <DropdownMenuCheckboxItem key={id} checked={id === chatId} onSelect={() => id !== chatId && open(id)}>
                  {chatName(title, index)}
                </DropdownMenuCheckboxItem>
              ))}
            <DropdownMenuItem onSelect={create}>新建聊天</DropdownMenuItem>
            <DropdownMenuSeparator />
          </>
        )}
        <DropdownMenuItem disabled={!current} onSelect={() => onRename(current ?? null)}>
          重命名聊天
        </DropdownMenuItem>
        <DropdownMenuItem disabled={!current} onSelect={fork}>
          从此聊天创建分支
        </DropdownMenuItem>
        <DropdownMenuItem disabled={!canClose} onSelect={close}>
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
  )
}
