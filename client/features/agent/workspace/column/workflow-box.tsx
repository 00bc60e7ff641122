/*
 * Shows under an answer what the assistant's workflow is waiting for, read from the fields of that
 * message. For an unclear task it can offer two buttons, and pressing one sends a fixed sentence
 * as the next question on the workspace surface.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { continueWorkflow, switchWorkflow } from '#domain/agent/conversations/page-sentences.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { WorkflowActionLabels, WorkflowLabels } from '#domain/agent/conversations/workflow-labels.ts'
import { bookkeepingSlotField } from '#domain/agent/drafts/slots.ts'
import { labelOf } from '#domain/options.ts'
import { useIsNewest } from '../../cards/use-answer.ts'
import { sendMessageForSurface } from '../../page/surroundings.ts'
import { useAgentState } from '../../state/state.ts'

const nameOf = (workflow: string): string => labelOf(WorkflowLabels, workflow)

/**
 * The answer to a choice is an ordinary message, so the conversation itself carries the decision.
 */
const choose = (question: string) => void sendMessageForSurface('workspace', { question })

/** Names the task for which the assistant still needs facts, or lets people choose where it is unsure of the task. */
export function WorkflowBox({ message }: { message: AgentMessage }) {
  const isLoading = useAgentState((state) => state.isLoading)
  const isNewest = useIsNewest(message)
  const { workflow_action: action, active_workflow: active, pending_slots: slots = [] } = message
  const isUnclear = action === 'clarify'
  // Drawn in two cases: the action is `clarify`, or bookkeeping is active with at least one slot
  // open. Another workflow with open slots gives nothing. The hooks stand above this return
  // because they must run on each drawing.
  if (!action || !(isUnclear || (active === 'bookkeeping' && slots.length > 0))) return null
  const intent = message.pending_switch?.intent
  // Different slots can share a label, so the set keeps each label once, in the order of its first
  // appearance.
  const missing = [...new Set(slots.map((slot) => bookkeepingSlotField(slot).label))].join('、')
  // The buttons need a candidate to switch to and the newest answer: choosing under an older one
  // would reply to a question the conversation has passed.
  return (
    <div
      role="status"
      className="flex flex-wrap items-center gap-x-3 gap-y-1.5 rounded-card border px-3 py-2 text-muted-foreground text-xs"
    >
      <ToneBadge tone={isUnclear ? 'destructive' : 'neutral'}>{labelOf(WorkflowActionLabels, action)}</ToneBadge>
      {active && <span>当前：{nameOf(active)}</span>}
      {intent && <span>候选：{nameOf(intent)}</span>}
      {missing && <span>待补：{missing}</span>}
      {message.clarification_reason && <p className="w-full text-foreground text-sm">{message.clarification_reason}</p>}
      {isUnclear && intent && isNewest && (
        <div className="flex w-full flex-wrap gap-2">
          <Button type="button" size="sm" variant="outline" disabled={isLoading} onClick={() => choose(switchWorkflow)}>
            切换到{nameOf(intent)}
          </Button>
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={isLoading}
            onClick={() => choose(continueWorkflow)}
          >
            继续{active ? nameOf(active) : '当前流程'}
          </Button>
        </div>
      )}
    </div>
  )
}
