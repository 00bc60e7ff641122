/*
 * Renders the conversation list, archived or active, and lets the arrow keys move between its
 * rows. The archive is one flat list. The active view has two modes: unfiltered, each folder loads
 * its own rows when open and a separate query brings those without a folder; filtered, or when the
 * folders cannot be read, one query brings everything and the rows are grouped here. While
 * conversations are being ticked, each mounted block of rows reports its ids to the shared state.
 */
import { ChatsCircleIcon } from '@phosphor-icons/react/ChatsCircle'
import { FolderIcon } from '@phosphor-icons/react/Folder'
import { PushPinIcon } from '@phosphor-icons/react/PushPin'
import { type KeyboardEvent, type ReactNode, useEffect } from 'react'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import type { AgentSessionFolder } from '#domain/agent/conversations/sessions.ts'
import { isLocalSession } from '../../conversations/chats.ts'
import { useAgentSessionFolders, useAgentSessions } from '../../conversations/list.ts'
import { useAgentState } from '../../state/state.ts'
import { FolderMenu, SessionGroup } from './session-group.tsx'
import { groupSessions, inDayGroups } from './session-groups.ts'
import { SessionRow } from './session-row.tsx'
import { useSessions } from './session-view.ts'

type SessionPages = ReturnType<typeof useAgentSessions>

/** The arrows lead from conversation to conversation, whatever stands between them. */
function moveAmongRows(event: KeyboardEvent<HTMLElement>) {
  // Undefined for any other key, which the guard below turns into an early return.
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-session-row]')]
  // Gives -1 when focus is on something other than a row, such as a group header or a checkbox, so
  // the arrows keep their usual effect there.
  const place = rows.indexOf(event.target as HTMLElement)
  if (!step || place < 0 || rows.length < 2) return
  // Keeps the arrow key from also scrolling the list.
  event.preventDefault()
  // Wraps at both ends. With three rows, down from the last gives 3 % 3 = 0, the first; up from
  // the first gives -1 % 3 = -1, which at() reads as the last.
  rows.at((place + step) % rows.length)?.focus()
}

/**
 * One key handler on the wrapper serves both views, since it looks the rows up in the DOM at each
 * key press. Rows in closed groups are not rendered and so are passed over.
 */
export function SessionList() {
  const { view } = useSessions()
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for controls
    <div role="group" aria-label={view === 'archived' ? '归档会话' : '历史会话'} onKeyDown={moveAmongRows}>
      {view === 'archived' ? <ArchivedSessions /> : <ActiveSessions />}
    </div>
  )
}

const Note = ({ children }: { children: string }) => (
  <p className="px-2 py-1.5 text-muted-foreground text-xs">{children}</p>
)

const Waiting = () => <LoadingIndicator label="正在加载会话" tone="muted" className="py-4" />

const Failed = ({ refetch }: Pick<SessionPages, 'refetch'>) => (
  <div role="alert" className="grid justify-items-start gap-2 px-2 py-2 text-sm">
    会话列表暂时无法加载
    <Button type="button" variant="outline" size="sm" onClick={() => void refetch()}>
      重新加载
    </Button>
  </div>
)

/**
 * Takes the whole result of a paged query, so callers spread it in. The button is disabled while a
 * page is on its way, so a second click does not ask for it again.
 */
const Earlier = ({ hasNextPage, isFetchingNextPage, fetchNextPage }: SessionPages) =>
  hasNextPage && (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      className="mt-1 w-full text-muted-foreground"
      disabled={isFetchingNextPage}
      onClick={() => void fetchNextPage()}
    >
      {isFetchingNextPage && <LoadingIndicator label="加载中" />}
      {isFetchingNextPage ? '加载中' : '加载更早会话'}
    </Button>
  )

interface RowsProps {
  /** The name of the group, by which the list knows which of its rows are on the screen. */
  group: string
  /**
   * May be a new array on every render; Rows compares the ids, not the array.
   */
  sessions: readonly AgentSession[]
}

function Rows({ group, sessions }: RowsProps) {
  const { selected, setRows } = useSessions()
  // Joined into a string so that the effect below compares by value. With the array as a
  // dependency it would run after every render, and its own setRows could set off the next one.
  // This relies on ids without spaces.
  const ids = sessions.map(({ id }) => id).join(' ')
  const isManaging = selected !== null
  useEffect(() => {
    // Outside managing mode nobody needs to know what is on screen, so nothing is recorded.
    if (!isManaging) return
    // Splitting an empty string gives one empty entry, which the filter removes, so a block
    // without rows records an empty list.
    setRows((rows) => ({ ...rows, [group]: ids.split(' ').filter(Boolean) }))
    // Takes this block's key out when it unmounts, when its ids change or when managing ends.
    // Group names must therefore differ, or one block would overwrite and remove another's entry.
    return () => setRows(({ [group]: _gone, ...others }) => others)
  }, [isManaging, setRows, group, ids])
  return sessions.map((session) => <SessionRow key={session.id} session={session} />)
}

const Heading = ({ children }: { children: string }) => (
  <h3 className="flex items-center gap-1 px-2 pt-2.5 pb-1 text-muted-foreground text-xs">{children}</h3>
)

/**
 * Each day gets its own group key, such as "unfiled 今天", because several Rows blocks are mounted
 * side by side. The clock is read at render, so a row changes its window at the next render and
 * not by itself.
 */
function RowsByDay({ group, sessions }: RowsProps) {
  if (sessions.length === 0) return <Note>暂无会话</Note>
  return inDayGroups(sessions, Date.now()).map(({ title, rows }) => (
    <section key={title} aria-label={title}>
      <Heading>{title}</Heading>
      <Rows group={`${group} ${title}`} sessions={rows} />
    </section>
  ))
}

/**
 * An error and rows already loaded can show together: the failure notice goes above the rows and
 * does not replace them. The empty note waits for an answer without an error.
 */
function ArchivedSessions() {
  const { filters } = useSessions()
  const list = useAgentSessions('archived', filters)
  if (list.isLoading) return <Waiting />
  return (
    <>
      {list.error && <Failed refetch={list.refetch} />}
      {list.data?.length === 0 && !list.error && <Note>暂无归档会话</Note>}
      <Rows group="archived" sessions={list.data ?? []} />
      <Earlier {...list} />
    </>
  )
}

/** Without a filter each folder reads its own conversations; what is searched for comes as one list. */
function ActiveSessions() {
  const { filters, isFiltered } = useSessions()
  const { data: folders = [], unfiledCount, ...reading } = useAgentSessionFolders()
  // If the folders cannot be read, the list falls back to the single query, as with a filter, so
  // conversations still show.
  const isByFolder = !isFiltered && !reading.error
  // By folder, this query asks for those in no folder, since each Folder component fetches its
  // own. Otherwise no folder is named.
  const list = useAgentSessions('active', { ...filters, folderId: isByFolder ? 'none' : undefined })
  const sessionId = useAgentState((state) => state.sessionId)
  // Waits for the folders too, because without them filed conversations would briefly be grouped
  // as unfiled.
  if (list.isLoading || reading.isLoading) return <Waiting />
  const sessions = list.data ?? []
  const { pinned, inFolder, unfiled } = groupSessions(sessions, folders)
  const isCurrent = ({ id }: AgentSession) => id === sessionId
  // Added to the unfiled count that comes with the folders: a count of 12 with 2 local
  // conversations loaded shows 14.
  const onThisMachine = unfiled.filter(({ id }) => isLocalSession(id)).length
  // By folder, empty folders stay, which keeps them as places to drop a conversation. In a single
  // list, only folders with a match among the loaded rows are shown.
  const shownFolders = isByFolder ? folders : folders.filter(({ id }) => inFolder(id).length > 0)
  // An empty list with folders still shows the folders, and a failed one shows the error below and
  // not this note.
  if (sessions.length + shownFolders.length === 0 && !list.error) {
    return <Note>{isFiltered ? '没有符合条件的会话' : '暂无历史会话'}</Note>
  }
  // In the by-folder mode the unfiled group is drawn even when empty, so a conversation can still
  // be dragged out of its folder. In the other mode it needs at least one row.
  return (
    <>
      {list.error && <Failed refetch={list.refetch} />}
      {pinned.length > 0 && (
        <section aria-label="固定">
          <h3 className="flex items-center gap-1 px-2 pt-2 pb-1 text-muted-foreground text-xs">
            <PushPinIcon aria-hidden className="size-3.5" />
            固定
          </h3>
          <Rows group="pinned" sessions={pinned} />
        </section>
      )}
      {shownFolders.map((folder) =>
        isByFolder ? (
          <Folder key={folder.id} folder={folder} />
        ) : (
          <FolderGroup
            key={folder.id}
            folder={folder}
            count={inFolder(folder.id).length}
            sessions={inFolder(folder.id)}
          >
            <RowsByDay group={folder.id} sessions={inFolder(folder.id)} />
          </FolderGroup>
        ),
      )}
      {(isByFolder || unfiled.length > 0) && (
        <SessionGroup
          id="__unfiled__"
          folderId={null}
          title="未分类"
          icon={ChatsCircleIcon}
          count={isByFolder ? unfiledCount + onThisMachine : unfiled.length}
          holdsCurrent={unfiled.some(isCurrent)}
        >
          <RowsByDay group="unfiled" sessions={unfiled} />
        </SessionGroup>
      )}
      <Earlier {...list} />
    </>
  )
}

interface FolderGroupProps extends Pick<RowsProps, 'sessions'> {
  folder: AgentSessionFolder
  /**
   * Separate from sessions, which may hold fewer: the folder's total is known before its pages are
   * loaded.
   */
  count: number
  children: ReactNode
}

/**
 * Shared by both modes, so a folder keeps the same header, closed state and drop target whether
 * its rows come from its own query or from the single list.
 */
function FolderGroup({ folder, count, sessions, children }: FolderGroupProps) {
  const { mayChange } = useSessions()
  const sessionId = useAgentState((state) => state.sessionId)
  return (
    <SessionGroup
      id={folder.id}
      folderId={folder.id}
      title={folder.name}
      icon={FolderIcon}
      count={count}
      holdsCurrent={sessions.some(({ id }) => id === sessionId)}
      menu={mayChange && <FolderMenu folder={folder} />}
    >
      {children}
    </SessionGroup>
  )
}

function Folder({ folder }: { folder: AgentSessionFolder }) {
  const { id, sessionCount = 0 } = folder
  const { isCollapsed } = useSessions()
  // The last argument holds only for an open folder that has conversations. The id must be the one
  // FolderGroup passes on as the group's id, or loading and display would disagree about whether
  // it is open.
  const list = useAgentSessions('active', { folderId: id }, sessionCount > 0 && !isCollapsed(id))
  // When the folder's count is zero, rows the query still holds are not shown, so header and
  // content agree.
  const sessions = sessionCount > 0 ? (list.data ?? []) : []
  return (
    <FolderGroup folder={folder} count={sessionCount} sessions={sessions}>
      {list.isLoading ? (
        <Waiting />
      ) : list.error ? (
        <Failed refetch={list.refetch} />
      ) : (
        <RowsByDay group={id} sessions={sessions} />
      )}
      <Earlier {...list} />
    </FolderGroup>
  )
}
