import { createContext, useContext, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { agentSessionListApi, type ConversationAction } from '#domain/agent/conversations/list.ts'
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import type { AgentSessionFolder } from '#domain/agent/conversations/sessions.ts'
import { useBatchAgentSessions, useCreateAgentSession } from '../../conversations/changes.ts'
import { switchToSession } from '../../conversations/chats.ts'
import { agentState, moveDraft } from '../../state/state.ts'

type Source = AgentSession['source'] | 'all'
type RunState = Exclude<AgentSession['runState'], 'idle'> | 'all'

const everything = { search: '', source: 'all' as Source, runState: 'all' as RunState }

/** What stands in a dialog over the list. */
export type SessionDialog =
  | { kind: 'new-folder' | 'directory' }
  | { kind: 'rename-folder' | 'remove-folder'; folder: AgentSessionFolder }
  | { kind: 'rename'; session: AgentSession }

const toggled = (set: ReadonlySet<string>, id: string): ReadonlySet<string> =>
  set.has(id) ? new Set([...set].filter((other) => other !== id)) : new Set([...set, id])

const nothing: ReadonlySet<string> = new Set()

interface Ways {
  leaveTask: () => void
  startFreshConversation: () => void
}

/** How the list of conversations stands, and what leads from it: the same for the sidebar and the phone's sheet. */
export function useSessionView({ leaveTask, startFreshConversation }: Ways) {
  const mayChange = usePermissions().may(agentSessionListApi.create)
  const [view, setView] = useState<AgentSession['status']>('active')
  const [filters, setFilters] = useState(everything)
  const [collapsed, setCollapsed] = useState(nothing)
  const [selected, setSelected] = useState<ReadonlySet<string> | null>(null)
  /** Rows on the screen, by their group: “全选” takes no conversation that nobody sees. */
  const [rows, setRows] = useState<Readonly<Record<string, readonly string[]>>>({})
  const [dragged, setDragged] = useState<AgentSession | null>(null)
  const [dialog, setDialog] = useState<SessionDialog | null>(null)
  const [isSheetOpen, setSheetOpen] = useState(false)
  const creation = useCreateAgentSession()
  const batch = useBatchAgentSessions()
  const visible = Object.values(rows).flat()

  function showView(next: AgentSession['status']) {
    setView(next)
    if (next !== view) setSelected(selected && nothing)
  }
  const toggleSelected = (id: string) => setSelected((before) => before && toggled(before, id))
  function openSession(id: string) {
    setSheetOpen(false)
    if (selected) {
      toggleSelected(id)
      return
    }
    leaveTask()
    void switchToSession(id)
  }
  function createConversation(folderId?: string) {
    setSheetOpen(false)
    const open = ({ session: { id: sessionId, chatId } }: { session: AgentSession }) => {
      showView('active')
      leaveTask()
      // What was written before there was a conversation for it.
      moveDraft({ sessionId: null, chatId: null }, { sessionId, chatId: chatId ?? null })
      void switchToSession(sessionId, chatId)
      usePageAssistantDockStore.getState().summon()
    }
    creation.mutate({ body: { folder_id: folderId ?? null } }, { onSuccess: open })
  }
  /** Of conversations that are gone none stays open. */
  function leaveGone(ids: readonly string[], next?: string) {
    const { sessionId } = agentState()
    if (!sessionId || !ids.includes(sessionId)) return
    if (next) void switchToSession(next)
    else startFreshConversation()
  }
  function runBatchSessionAction(action: ConversationAction) {
    if (!selected?.size) return
    const next = visible.find((id) => !selected.has(id))
    const done = ({ affectedSessionIds }: { affectedSessionIds: string[] }) => {
      if (action !== 'restore') leaveGone(affectedSessionIds, next)
      setSelected(null)
    }
    batch.mutate({ action, sessionIds: [...selected] }, { onSuccess: done })
  }
  return {
    mayChange,
    view,
    showView,
    filters,
    isFiltered: filters.search.trim() !== '' || filters.source !== 'all' || filters.runState !== 'all',
    filterBy: (change: Partial<typeof everything>) => setFilters((before) => ({ ...before, ...change })),
    isCollapsed: (group: string) => collapsed.has(group),
    toggleGroup: (group: string) => setCollapsed(toggled(collapsed, group)),
    selected,
    setSelected,
    toggleSelected,
    toggleManaging: () => setSelected(selected ? null : nothing),
    visible,
    setRows,
    dragged,
    setDragged,
    dialog,
    setDialog,
    isSheetOpen,
    setSheetOpen,
    openSession,
    createConversation,
    isCreating: creation.isPending,
    leaveGone,
    runBatchSessionAction,
    isBatchRunning: batch.isPending,
  }
}

const SessionView = createContext<ReturnType<typeof useSessionView> | null>(null)
export const SessionViewProvider = SessionView.Provider

export function useSessions() {
  const view = useContext(SessionView)
  if (!view) throw new Error('the list of conversations belongs to its page')
  return view
}
