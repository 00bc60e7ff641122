/*
 * Draws the conversation of the page assistant's panel: the log of messages, the examples of an
 * empty one, and what hangs below each message. MessageLog takes DockMessage as its component for
 * a message and Welcome for when there is none, while RunRecoveryPanel goes in as its child.
 * Decisions about plans and the choice of a mode go out to functions shared with other code, so
 * nothing here keeps state of its own.
 */
import { memo } from 'react'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { Button } from '#client/ui/button.tsx'
import { hasRunProgressDetail } from '#domain/agent/conversations/progress.ts'
import type { AgentMode } from '#domain/agent/conversations/records.ts'
import { References } from '../cards/references.tsx'
import { RunProgressPanel } from '../cards/run-progress-panel.tsx'
import { Message } from '../messages/message.tsx'
import { type LogMessageProps, MessageLog } from '../messages/message-log.tsx'
import { ModeOffer } from '../messages/mode-offer.tsx'
import { setModeForSurface } from '../page/surroundings.ts'
import { ActionPlanCard } from '../plans/action-plan-card.tsx'
import { cancelActionPlan, confirmActionPlan } from '../plans/decide-plan.ts'
import { changeDraft, useAgentState } from '../state/state.ts'
import { RunRecoveryPanel } from './run-controls.tsx'

export const Messages = () => (
  <MessageLog message={DockMessage} empty={<Welcome />} className="p-3">
    <RunRecoveryPanel />
  </MessageLog>
)

/**
 * Each text is also the key of its button, so no two may be alike. A click only puts it into the
 * draft; nothing is sent.
 */
const examples = ['银行存款还有多少？', '本月有哪些凭证待审核？', '支付办公费 300 元，今天，无附件']

const Welcome = () => (
  <div className="grid gap-2 px-3 py-9 text-center text-muted-foreground text-sm">
    <p>询问当前页面或账簿，也可以用一句话准备凭证。</p>
    {examples.map((text) => (
      <Button
        key={text}
        type="button"
        variant="outline"
        size="sm"
        className="justify-self-center"
        onClick={() => changeDraft({ text })}
      >
        {text}
      </Button>
    ))}
  </div>
)

/**
 * Both writes belong together: useCopilot compares the dock's mode with that in the agent state,
 * and the composer isn't ready while they differ.
 */
function setMode(mode: AgentMode): void {
  usePageAssistantDockStore.getState().setMode(mode)
  setModeForSurface('copilot', mode)
}

const DockMessage = memo(function DockMessage({ message, onReveal }: LogMessageProps) {
  const { structured_events: events = [], context_mode: contextMode, actionPlan } = message
  // Without a plan this compares with undefined, which has no effect, since the result is read
  // only where a plan is drawn.
  const isDeciding = useAgentState((state) => state.pendingActionPlanId === actionPlan?.id)
  return (
    <Message message={message} onReveal={onReveal}>
      {(contextMode || hasRunProgressDetail(events)) && (
        <RunProgressPanel events={events} contextMode={contextMode} contextMetadata={message.context_metadata} />
      )}
      <References message={message} />
      {actionPlan && (
        <ActionPlanCard
          actionPlan={actionPlan}
          isPending={isDeciding}
          onConfirm={confirmActionPlan}
          onCancel={cancelActionPlan}
        />
      )}
      <ModeOffer message={message} surface="copilot" onMode={setMode} />
    </Message>
  )
})
