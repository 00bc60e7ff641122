/*
 * Offers the actions for one conversation: pin, rename, move, archive or restore, and delete. Most
 * items send their change at once through a mutation; renaming only opens the shared dialog. What
 * is offered depends on the view, since moving and archiving belong to active conversations and
 * restoring to archived ones. It renders only items, so the caller supplies the menu around them.
 */
import { DropdownMenuItem, DropdownMenuSeparator } from '#client/ui/dropdown-menu.tsx'
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import {
  useArchiveAgentSession,
  useDeleteAgentSession,
  useMoveAgentSession,
  usePinAgentSession,
  useRestoreAgentSession,
} from '../../conversations/changes.ts'
import { useAgentSessionFolders } from '../../conversations/list.ts'
import { useSessions } from './session-view.ts'

/** What can be done with one conversation. */
export function SessionMenu({ session }: { session: AgentSession }) {
  const { id, pinned } = session
  const { view, setDialog, leaveGone } = useSessions()
  const pin = usePinAgentSession()
  const archive = useArchiveAgentSession()
  const restore = useRestoreAgentSession()
  const removal = useDeleteAgentSession()
  // Archiving and deleting take the conversation out of the current list, so leaveGone is told its
  // id, but only once the change has succeeded. Restoring passes no such callback.
  const leave = { onSuccess: () => leaveGone([id]) }
  return (
    <>
      <DropdownMenuItem onSelect={() => pin.mutate({ params: { id }, body: { pinned: !pinned } })}>
        {pinned ? '取消固定' : '固定对话'}
      </DropdownMenuItem>
      <DropdownMenuItem onSelect={() => setDialog({ kind: 'rename', session })}>重命名</DropdownMenuItem>
      {view === 'active' && <Destinations session={session} />}
      <DropdownMenuSeparator />
      {view === 'active' ? (
        <DropdownMenuItem onSelect={() => archive.mutate(id, leave)}>归档</DropdownMenuItem>
      ) : (
        <DropdownMenuItem onSelect={() => restore.mutate(id)}>恢复</DropdownMenuItem>
      )}
      <DropdownMenuItem className="text-destructive" onSelect={() => removal.mutate(id, leave)}>
        删除
      </DropdownMenuItem>
    </>
  )
}

/**
 * Leaves out the folder the conversation is already in, and offers the way out of folders only if
 * it is in one. With folders A and B and a conversation in A, the items are unfiled and B.
 */
function Destinations({ session: { id, folderId } }: { session: AgentSession }) {
  const { data: folders = [] } = useAgentSessionFolders()
  const move = useMoveAgentSession()
  const moveTo = (folder_id: string | null) => move.mutate({ params: { id }, body: { folder_id } })
  // Also the case while the folders are not loaded. Returning before the separator keeps two
  // dividers from standing together.
  if (folders.length === 0) return null
  return (
    <>
      <DropdownMenuSeparator />
      {folderId && <DropdownMenuItem onSelect={() => moveTo(null)}>移至未分类</DropdownMenuItem>}
      {folders
        .filter((folder) => folder.id !== folderId)
        .map((folder) => (
          <DropdownMenuItem key={folder.id} onSelect={() => moveTo(folder.id)}>
            移至“{folder.name}”
          </DropdownMenuItem>
        ))}
    </>
  )
}
