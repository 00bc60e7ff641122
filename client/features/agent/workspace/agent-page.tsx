import { ListIcon } from '@phosphor-icons/react/List'
import { useEffect, useRef, useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useTaskBeside } from '../corrections/task-beside.tsx'
import { setLegalContext } from '../page/surroundings.ts'
import { useWantedSession } from '../panel/use-wanted-session.ts'
import { useOpenRuntime } from '../runtime.ts'
import { MessageColumn } from './column/message-column.tsx'
import { SessionDialogs } from './sidebar/session-dialogs.tsx'
import { SessionSheet } from './sidebar/session-sheet.tsx'
import { FoldedSidebar, SessionSidebar } from './sidebar/session-sidebar.tsx'
import { SessionViewProvider, useSessionView } from './sidebar/session-view.ts'
import { useConversationAddress } from './use-conversation-address.ts'

/** The page begins without a legal case; one that another page sets later stays when this one is shown again. */
function useNoLegalCase(isReady: boolean) {
  const isDone = useRef(false)
  useEffect(() => {
    if (!isReady || isDone.current) return
    isDone.current = true
    setLegalContext()
  }, [isReady])
}

/** Where there is no room for both, the task has the page until the person returns to the conversation. */
const besideTask = '@max-5xl:hidden @5xl:w-100 @5xl:flex-none'

/** The assistant's own page: all conversations, and the open one with room for what it brings. */
export default function AgentPage() {
  const isReady = useOpenRuntime()
  const isMobile = useIsMobile()
  const [chosenFold, setFolded] = useState<boolean>()
  const address = useConversationAddress({ isReady, onNew: () => sessions.showView('active') })
  const sessions = useSessionView(address)
  const task = useTaskBeside(address)
  const isFolded = chosenFold ?? task !== null
  useNoLegalCase(isReady)
  useWantedSession(isReady)
  return (
    <SessionViewProvider value={sessions}>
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
          <MessageColumn start={isMobile && <OpenSessions onClick={() => sessions.setSheetOpen(true)} />} />
        </section>
        {task}
      </div>
      {sessions.dialog && <SessionDialogs dialog={sessions.dialog} onClose={() => sessions.setDialog(null)} />}
    </SessionViewProvider>
  )
}

const OpenSessions = ({ onClick }: { onClick: () => void }) => (
  <Button
    type="button"
    variant="ghost"
    size="icon-sm"
    aria-label="打开会话列表"
    className="-ml-2 shrink-0"
    onClick={onClick}
  >
    <ListIcon aria-hidden />
  </Button>
)
