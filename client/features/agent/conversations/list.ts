/*
 * Lists conversations page by page from the service and blends in those kept on this machine.
 * `useAgentSessions` builds one `Wanted` record from its arguments, scope and workspace; `pageOf`
 * turns it into query parameters, while `localEntries` applies the same wishes in memory. Every
 * query here is keyed under `sessionFamily`, so a realtime conversation message refreshes
 * conversations and folders together. Lists pass through a normaliser, and entries for which it
 * gives undefined are dropped.
 */
import { useInfiniteQuery } from '@tanstack/react-query'
import { keepPrevious, refresh } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { onRealtimeMessage } from '#client/shell/notifications/realtime-socket.ts'
import { agentSessionListApi, sessionFoldersApi } from '#domain/agent/conversations/list.ts'
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import { normalizeAgentSession, normalizeSessionFolder } from '#domain/agent/conversations/sessions.ts'
import { type AgentScope, useAgentScope } from '../local/scope.ts'
import { listLocalSessions } from '../local/sessions.ts'
import { isLocalSession } from './chats.ts'

/** The conversations, their folders, and what is told of each. */
export const sessionFamily = 'agent-sessions'

/** An answer has begun or ended, here or in another window. */
onRealtimeMessage('conversation', () => void refresh([sessionFamily]))

/**
 * The value `all` means no filter: `pageOf` leaves such a parameter out, and `localEntries` lets
 * every session pass it.
 */
interface SessionFilters {
  search?: string
  source?: AgentSession['source'] | 'all'
  runState?: AgentSession['runState'] | 'all'
  /** Only those of this folder; `none` for all others. */
  folderId?: string | undefined
}

/**
 * The filters with their defaults filled in. `folderId` alone may stay undefined, which asks for
 * conversations whatever their folder.
 */
interface Wanted extends Required<Omit<SessionFilters, 'folderId'>>, Pick<SessionFilters, 'folderId'> {
  state: AgentSession['status']
  scope: AgentScope | null
  jurisdiction: AgentSession['jurisdiction']
}

const known = (values: readonly unknown[]): AgentSession[] =>
  values.map((value) => normalizeAgentSession(value, new Date())).filter((session) => session !== undefined)

/** Conversations that stand on this machine, as far as they are asked for. */
function localEntries({ scope, state, search, source, runState, folderId, jurisdiction }: Wanted): AgentSession[] {
  // Local conversations count as unfiled: they appear for `none` or without a folder filter, but
  // not inside a named folder.
  if (folderId && folderId !== 'none') return []
  const text = search.trim().toLowerCase()
  // The session is spread after the workspace's jurisdiction, so its own value wins. An empty
  // search matches everything, because every string includes ''.
  return known(listLocalSessions(scope, state))
    .map((session) => ({ ...(jurisdiction && { jurisdiction }), ...session }))
    .filter(
      (session) =>
        [session.customName, session.sessionName].join(' ').toLowerCase().includes(text) &&
        (source === 'all' || source === 'local') &&
        (runState === 'all' || runState === session.runState),
    )
}

async function pageOf(wanted: Wanted, cursor: string | null, signal: AbortSignal) {
  const { state, search, source, runState, folderId } = wanted
  const { items, pagination } = await call(agentSessionListApi.list, {
    signal,
    query: {
      state,
      page_size: 50,
      search: search.trim() || undefined,
      source: source === 'all' ? undefined : source,
      run_state: runState === 'all' ? undefined : runState,
      folder_id: folderId,
      sort: 'activity',
      direction: 'desc',
      cursor: cursor ?? undefined,
    },
  })
  // What the service knows it tells itself: here a copy would outlive the conversation.
  const onlyHere = cursor === null ? localEntries(wanted).filter(({ id }) => isLocalSession(id)) : []
  // Local entries join the first page only, where the cursor is null; repeated on later pages they
  // would come back with every load. A first page can therefore hold more than the 50 asked for.
  return { items: [...known(items), ...onlyHere], nextCursor: pagination.has_more ? pagination.next_cursor : null }
}

/**
 * A person's conversations, page by page. When the service can't be asked, `error` says so and `refetch` tries again;
 * `data` then holds what stands on this machine.
 */
export function useAgentSessions(
  state: AgentSession['status'] = 'active',
  { search = '', source = 'all', runState = 'all', folderId }: SessionFilters = {},
  isNeeded = true,
) {
  const scope = useAgentScope()
  const jurisdiction = useWorkspace().currentWorkspace?.jurisdiction_profile.jurisdiction
  const wanted: Wanted = { scope, state, search, source, runState, folderId, jurisdiction }
  const { data, ...query } = useInfiniteQuery({
    queryKey: [sessionFamily, scope?.workspaceId, scope?.userId, state, search, source, runState, folderId],
    queryFn: ({ pageParam, signal }) => pageOf(wanted, pageParam, signal),
    initialPageParam: null as string | null,
    // A null cursor tells the query that there is no further page.
    getNextPageParam: ({ nextCursor }) => nextCursor,
    enabled: scope !== null && isNeeded,
    retry: 1,
    staleTime: 30_000,
    // Index 3 of the key is `state`, so the key's order matters here. While a changed search
    // loads, the former list may stay on screen; after a change of state it may not, or
    // conversations of one state would show under another.
    placeholderData: (previous, before) => (before?.queryKey[3] === state ? keepPrevious(previous, before) : undefined),
  })
  // Pages already loaded win over an error. The local list steps in only when there are none, and
  // while the first load is under way the result stays undefined.
  const items = data?.pages.flatMap((page) => page.items) ?? (query.error ? localEntries(wanted) : undefined)
  // A conversation that moves between two page loads can arrive twice. The Map keeps the first
  // position but the last value: a, b, a2 with a2 sharing the id of a gives a2, b.
  return { ...query, data: items && [...new Map(items.map((session) => [session.id, session])).values()] }
}

export function useAgentSessionFolders() {
  const { data, ...query } = useRead(sessionFamily, sessionFoldersApi.list)
  const folders = data?.folders.map(normalizeSessionFolder).filter((folder) => folder !== undefined)
  // The count is 0 before anything has loaded as well; `data` being undefined tells the two apart.
  return { ...query, data: folders, unfiledCount: data?.unfiled_count ?? 0 }
}
