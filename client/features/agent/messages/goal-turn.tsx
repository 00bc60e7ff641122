/*
 * Draws a divider in place of a question that a goal's automatic continuation has sent, with its
 * running number and the limit. The number isn't stored but counted from the messages in the
 * shared state.
 */
import { TargetIcon } from '@phosphor-icons/react/Target'
import { GOAL_AUTO_CONTINUE_LIMIT, objectiveIn } from '#domain/agent/conversations/goal-continuation.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { useAgentState } from '../state/state.ts'

const line = 'h-px flex-1 bg-border'

/** What a goal has asked by itself: that it went on is all there is to know. */
export function GoalTurn({ message: { role, content, run_id: runId } }: { message: AgentMessage }) {
  const objective = objectiveIn(content)
  const turn = useAgentState(({ messages }) => {
    // Finds the first message of this run; if there is none, the place is -1, the slice is empty
    // and the count is 0.
    const place = messages.findIndex((message) => message.run_id === runId)
    // Only questions with the same objective count: after goals A, B and A, the last one shows 2.
    const isSame = (message: AgentMessage) => message.role === 'user' && objectiveIn(message.content) === objective
    return messages.slice(0, place + 1).filter(isSame).length
  })
  return (
    <p data-message-role={role} className="flex items-center gap-3 text-muted-foreground text-xs">
      <span aria-hidden className={line} />
      <TargetIcon aria-hidden className="-mr-1.5 size-3.5" />
      按目标自动继续 · 第 {turn} 次，最多 {GOAL_AUTO_CONTINUE_LIMIT} 次
      <span aria-hidden className={line} />
    </p>
  )
}
