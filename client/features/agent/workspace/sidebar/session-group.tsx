/*
 * Draws a collapsible sidebar section that is also a drop target for conversations, and the menu
 * that can stand in a folder's header. The dragged conversation sits in the state from
 * useSessions: a row puts it there, and the drop handlers here read it, clear it and send the
 * move. Which sections are closed is kept in that state too, by id, so a section holds nothing
 * itself but whether the pointer is over it. Count, rows and menu come from the caller.
 */
import type { Icon } from '@phosphor-icons/react'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { type DragEvent, type ReactNode, useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { DropdownMenuItem } from '#client/ui/dropdown-menu.tsx'
import type { AgentSessionFolder } from '#domain/agent/conversations/sessions.ts'
import { useMoveAgentSession } from '../../conversations/changes.ts'
import { RowMenu } from './row-menu.tsx'
import { useSessions } from './session-view.ts'

/** Takes a conversation that is dragged onto it, into this folder or out of all. */
function useSessionDrop(folderId: string | null) {
  // A drop acts on this shared conversation, not on the event's data, so files or text dragged in
  // from elsewhere find null here and are ignored.
  const { dragged, setDragged } = useSessions()
  const [isOver, setOver] = useState(false)
  const move = useMoveAgentSession()
  const handlers = {
    onDragOver: (event: DragEvent) => {
      if (!dragged) return
      // Browsers refuse a drop unless dragover is cancelled, and the effect must fit the "move"
      // that the row allowed at drag start.
      event.preventDefault()
      event.dataTransfer.dropEffect = 'move'
      setOver(true)
    },
    onDragLeave: (event: DragEvent) => {
      // Moving onto a child also fires dragleave here, so the highlight goes only when the element
      // being entered lies outside the section. A null relatedTarget counts as outside.
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false)
    },
    onDrop: (event: DragEvent) => {
      setOver(false)
      if (!dragged) return
      event.preventDefault()
      // Cleared before the request goes out, so highlight and faded row end with the drop and do
      // not wait for the answer.
      setDragged(null)
      move.mutate({ params: { id: dragged.id }, body: { folder_id: folderId } })
    },
  }
  // Both parts are needed: once the shared drag is cleared, the highlight goes even if this
  // section saw no dragleave.
  return { isTarget: isOver && dragged !== null, handlers }
}

interface SessionGroupProps {
  /** The name by which a closed group is remembered. */
  id: string
  /**
   * Where a drop puts the conversation; null takes it out of its folder. It is apart from id
   * because the unfiled group needs a name for its closed state but has no folder.
   */
  folderId: string | null
  title: string
  icon: Icon
  /**
   * Given by the caller and not counted from the children, which may be loaded in part or not at
   * all.
   */
  count: number
  holdsCurrent: boolean
  menu?: ReactNode
  children: ReactNode
}

export function SessionGroup({ id, folderId, title, icon, count, holdsCurrent, menu, children }: SessionGroupProps) {
  const { isCollapsed, toggleGroup } = useSessions()
  const { isTarget, handlers } = useSessionDrop(folderId)
  // A closed group does not render its children, so rows inside unmount and take their ids off the
  // list's record of what is on screen.
  const isOpen = !isCollapsed(id)
  // JSX reads a lower-case tag as a plain HTML element, so the component needs a capitalised name.
  const GroupIcon = icon
  return (
    <section
      aria-label={title}
      className={cn('mt-1 rounded-sidebar-item', isTarget && 'bg-primary/8 outline-2 outline-primary')}
      {...handlers}
    >
      <div className="group relative flex items-center">
        <button
          type="button"
          aria-expanded={isOpen}
          className="focus-ring -outline-offset-2 flex h-8 min-w-0 flex-1 items-center gap-2 rounded-sidebar-item px-2 text-left text-sm hover:bg-accent max-md:h-11"
          onClick={() => toggleGroup(id)}
        >
          <GroupIcon
            aria-hidden
            className={cn('size-icon shrink-0', holdsCurrent ? 'text-primary' : 'text-muted-foreground')}
          />
          <span className="truncate font-medium">{title}</span>
          <span className="text-muted-foreground text-xs tabular-nums">{count}</span>
          <CaretRightIcon
            aria-hidden
            className={cn(
              'ml-auto size-3.5 shrink-0 text-muted-foreground transition-transform duration-micro',
              isOpen && 'rotate-90',
              menu && 'group-focus-within:invisible group-hover:invisible max-md:mr-9',
            )}
          />
        </button>
        {menu}
      </div>
      {isOpen && <div className="pl-3">{children}</div>}
    </section>
  )
}

/**
 * Creating acts at once with the folder's id; renaming and removing only set the shared dialog
 * state, handing over the whole folder. Permission is not checked here: FolderGroup leaves the
 * menu out when changes are not allowed.
 */
export function FolderMenu({ folder }: { folder: AgentSessionFolder }) {
  const { createConversation, setDialog } = useSessions()
  return (
    <RowMenu label={`${folder.name} 文件夹操作`}>
      <DropdownMenuItem onSelect={() => createConversation(folder.id)}>在此新建对话</DropdownMenuItem>
      <DropdownMenuItem onSelect={() => setDialog({ kind: 'rename-folder', folder })}>重命名文件夹</DropdownMenuItem>
      <DropdownMenuItem className="text-destructive" onSelect={() => setDialog({ kind: 'remove-folder', folder })}>
        删除文件夹
      </DropdownMenuItem>
    </RowMenu>
  )
}
