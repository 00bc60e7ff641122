import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { objectiveIn } from '#domain/agent/conversations/goal-continuation.ts'
import { isWordless } from '#domain/agent/conversations/page-sentences.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { aboutAnswer } from './about-answer.ts'
import { GoalTurn } from './goal-turn.tsx'
import { MessageActions } from './message-actions.tsx'
import { MessageAttachmentList } from './message-attachments.tsx'
import { ReasoningDisclosure } from './reasoning-disclosure.tsx'
import { StreamingText } from './streaming-text.tsx'

/** Of answers that are still being written, in the service or on this machine. */
const waiting = ['streaming', 'local-opencode']
export const isStreamingMessage = ({ role, module }: AgentMessage): boolean =>
  role === 'assistant' && waiting.includes(module)

interface MessageProps {
  message: AgentMessage
  /** After each piece that has come into sight. */
  onReveal: () => void
  /** What an answer has brought beside its text. */
  children?: ReactNode
}

/** A question or its answer, wherever the conversation is shown. */
export function Message(props: MessageProps) {
  const { message } = props
  if (message.role === 'assistant') return <Answer {...props} />
  return objectiveIn(message.content) === undefined ? <Question message={message} /> : <GoalTurn message={message} />
}

/** What a message draws beyond its text, such as a focus ring, is cut off at the edge of its box. */
const room = '-mx-3 px-3'

function Question({ message }: Pick<MessageProps, 'message'>) {
  const { role, content, timestamp, attachments = [] } = message
  const hasWords = content !== '' && !isWordless(message)
  return (
    <div
      data-message-role={role}
      className={cn(
        'group/message relative grid max-w-[85%] justify-items-end gap-1.5 justify-self-end text-sm mouse:-mb-6 mouse:pb-6 mouse:last:mb-0',
        room,
      )}
    >
      <MessageAttachmentList attachments={attachments} />
      {hasWords && (
        <>
          <div className="rounded-card bg-secondary px-3 py-2">
            <StreamingText role={role} content={content} />
          </div>
          <MessageActions
            text={content}
            timestamp={timestamp}
            clock="start"
            // Fingers can't hover, so on their devices it always shows.
            className="mouse:absolute mouse:right-3 mouse:bottom-0 max-md:-my-2 mouse:opacity-0 transition-opacity duration-micro focus-within:opacity-100 group-last/message:opacity-100 group-hover/message:opacity-100"
          />
        </>
      )}
    </div>
  )
}

function Answer({ message, onReveal, children }: MessageProps) {
  const { role, content, reasoning, timestamp } = message
  const isStreaming = isStreamingMessage(message)
  const isThinking = isStreaming && !content
  return (
    <div data-message-role={role} className={cn('grid min-w-0 grid-cols-1 gap-2 text-sm', room)}>
      {reasoning?.trim() && <ReasoningDisclosure text={reasoning} running={isStreaming} />}
      {isThinking ? (
        <LoadingLine label="正在思考…" />
      ) : (
        <StreamingText role={role} content={content} isStreaming={isStreaming} onReveal={onReveal} />
      )}
      {children}
      <div className={cn('flex items-center gap-2 text-muted-foreground text-xs', isThinking && 'hidden')}>
        {!isStreaming && content && <MessageActions text={content} timestamp={timestamp} clock="end" />}
        <p className="min-w-0">{aboutAnswer(message)}</p>
      </div>
    </div>
  )
}
