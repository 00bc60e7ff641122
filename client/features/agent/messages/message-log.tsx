import {
  type ComponentType,
  type ReactNode,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { cn } from '#client/ui/cn.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator, LoadingLine } from '#client/ui/loading-indicator.tsx'
import { useFollowLatest } from '#client/ui/use-follow-latest.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { openAgain } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'

export interface LogMessageProps {
  message: AgentMessage
  onReveal: () => void
}

interface MessageLogProps {
  /** Draws a message. Memoised, since only the last one changes while an answer comes. */
  message: ComponentType<LogMessageProps>
  /** What stands where nothing has been asked yet. */
  empty: ReactNode
  /** Of the column in which people read. */
  className?: string
  /** Between the messages. */
  gap?: 'gap-4' | 'gap-5'
  /** What can still be done about the messages. */
  children?: ReactNode
}

/** The open conversation, kept at its end while its reader is there. */
export function MessageLog({ message, empty, className, gap = 'gap-4', children }: MessageLogProps) {
  const messages = useAgentState((state) => state.messages)
  const history = useAgentState((state) => state.history)
  const pendingRuns = useAgentState((state) => state.pendingRuns)
  const isThinking = useAgentState((state) => state.isLoading && state.messages.at(-1)?.role === 'user')
  const { scrollContainerRef, handleScroll, keepUp, followLatest } = useFollowLatest(messages)
  useFollowOwn(followLatest)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what can be done about them stands below the messages
  useLayoutEffect(keepUp, [pendingRuns, keepUp])
  useEffect(() => {
    // What stands beside and below it takes room from its end.
    const observer = new ResizeObserver(keepUp)
    if (scrollContainerRef.current) observer.observe(scrollContainerRef.current)
    return () => observer.disconnect()
  }, [keepUp, scrollContainerRef])
  return (
    <div
      ref={scrollContainerRef}
      role="log"
      aria-label="AI 会话消息"
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain"
      onScroll={handleScroll}
    >
      {history === 'loading' && <LoadingIndicator label="正在加载会话" tone="muted" className="py-8" />}
      {history === 'failed' && (
        <ErrorState
          variant="bare"
          title="会话加载失败"
          message="已保存的会话不受影响。"
          onRetry={() => void openAgain()}
        />
      )}
      {history === 'ready' && messages.length === 0 && empty}
      <div className={cn('grid grid-cols-1', gap, className)}>
        {history === 'ready' && <MessageList message={message} messages={messages} className={gap} onReveal={keepUp} />}
        {isThinking && <LoadingLine label="正在思考…" />}
        {children}
      </div>
    </div>
  )
}

/** What somebody has just asked or opened they want to see, wherever they had been reading. */
function useFollowOwn(followLatest: () => void): void {
  const begun = useAgentState(({ history, activeRunId }) => (history === 'loading' ? history : activeRunId))
  const before = useRef(begun)
  useEffect(() => {
    // A page that is shown again runs this once more, and stays where it was.
    if (begun && begun !== before.current) followLatest()
    before.current = begun
  }, [begun, followLatest])
}

/** So many are there at once when a long conversation opens; the older ones follow while nobody waits for them. */
const newest = 30

interface MessageListProps extends Pick<MessageLogProps, 'message' | 'className'>, Pick<LogMessageProps, 'onReveal'> {
  messages: readonly AgentMessage[]
}

function MessageList({ message: Message, messages, className, onReveal }: MessageListProps) {
  const isWhole = useDeferredValue(true, false)
  const isMeasured = useIsMeasured(isWhole)
  // biome-ignore lint/correctness/useExhaustiveDependencies: older ones have just come above the rest
  useLayoutEffect(onReveal, [isWhole, onReveal])
  return (
    <div
      className={cn(
        'grid grid-cols-1 empty:hidden *:[contain-intrinsic-size:auto_8rem]',
        isMeasured && '*:[content-visibility:auto]',
        className,
      )}
    >
      {(isWhole ? messages : messages.slice(-newest)).map((message) => (
        <Message key={`${message.run_id} ${message.role}`} message={message} onReveal={onReveal} />
      ))}
    </div>
  )
}

/**
 * Messages out of sight cost nothing once the browser knows how high they are: so a key press is drawn at once in a
 * conversation of hundreds. Before that their heights would be guessed, and the list would jump under its reader.
 */
function useIsMeasured(isWhole: boolean): boolean {
  const [isMeasured, setMeasured] = useState(false)
  useEffect(() => {
    if (!isWhole) return
    const timer = setTimeout(() => setMeasured(true), 500)
    return () => clearTimeout(timer)
  }, [isWhole])
  return isMeasured
}
