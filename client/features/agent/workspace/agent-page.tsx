import { ListIcon } from '@phosphor-icons/react/List'
import { memo, type ReactNode, useEffect, useRef, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useTaskBeside } from '../corrections/task-beside.tsx'
import { setLegalContext } from '../page/surroundings.ts'
import { useOpenRuntime } from '../runtime.ts'
import { MessageColumn } from './column/message-column.tsx'
import { CompanyMarks } from './company-marks.tsx'
import { SessionSheet } from './sidebar/session-sheet.tsx'
import { FoldedSidebar, SessionSidebar } from './sidebar/session-sidebar.tsx'
import { SessionViewProvider, useSessions, useSessionView } from './sidebar/session-view.ts'
import { skillCatalog } from './skills-beside.tsx'
import { useConversationAddress } from './use-conversation-address.ts'
import { useHandedFiles } from './use-handed-files.ts'

const SessionDialogs = lazyPart(async () => (await import('./sidebar/session-dialogs.tsx')).SessionDialogs)

/** The page begins without a legal case; one that another page sets later stays when this one is shown again. */
function useNoLegalCase(isReady: boolean) {
  const isDone = useRef(false)
  useEffect(() => {
    if (!isReady || isDone.current) return
    isDone.current = true
    setLegalContext()
  }, [isReady])
}

/** Holds what the list and the address share, so that neither draws the open conversation anew. */
function Sessions({ children }: { children: ReactNode }) {
  const isReady = useOpenRuntime()
  const address = useConversationAddress({ isReady, onNew: () => sessions.showView('active') })
  const sessions = useSessionView(address)
  useNoLegalCase(isReady)
  useHandedFiles(isReady)
  return (
    <SessionViewProvider value={sessions}>
      {children}
      {sessions.dialog && <SessionDialogs dialog={sessions.dialog} onClose={() => sessions.setDialog(null)} />}
    </SessionViewProvider>
  )
}

/** The assistant's own page: all conversations, and the open one with room for what it brings. */
const AgentPage = () => (
  <Sessions>
    <Columns />
  </Sessions>
)
export default AgentPage

/** Where there is no room for both, the task has the page until the person returns to the conversation. */
const besideTask = '@max-5xl:hidden @5xl:w-100 @5xl:flex-none @6xl:w-110'

function Columns() {
  const isMobile = useIsMobile()
  const task = useTaskBeside()
  const [chosenFold, setFolded] = useState<boolean>()
  const isFolded = chosenFold ?? task !== null
  return (
    <div className="@container flex h-full min-h-0">
      <h2 className="sr-only">AI 工作台</h2>
      {isMobile ? (
        <SessionSheet />
      ) : isFolded ? (
        <FoldedSidebar onUnfold={() => setFolded(false)} />
      ) : (
        <SessionSidebar onFold={() => setFolded(true)} />
      )}
      <section aria-label="会话" className={cn('flex min-w-0 flex-1', task && besideTask)}>
        <Conversation />
      </section>
      {task}
    </div>
  )
}

/** Nothing that happens beside it draws it anew. */
const Conversation = memo(function Conversation() {
  const isMobile = useIsMobile()
  return <MessageColumn start={isMobile && <OpenSessions />} marks={<CompanyMarks />} skillCatalog={skillCatalog} />
})

function OpenSessions() {
  const { setSheetOpen } = useSessions()
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon-sm"
      aria-label="打开会话列表"
      className="-ml-2 shrink-0"
      onClick={() => setSheetOpen(true)}
    >
      <ListIcon aria-hidden />
    </Button>
  )
}
