import { memo, useDeferredValue, useLayoutEffect } from 'react'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { Button } from '#client/ui/button.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useFollowLatest } from '#client/ui/use-follow-latest.ts'
import { AgentModeCatalogue } from '#domain/agent/conversations/modes.ts'
import { hasRunProgressDetail } from '#domain/agent/conversations/progress.ts'
import type { AgentMessage, AgentMode } from '#domain/agent/conversations/records.ts'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL, BuiltInRules, RULE_ANALYSIS_DISCLAIMER } from '#domain/ai/labels.ts'
import { openAgain } from '../conversations/chats.ts'
import { sendMessageForSurface, setModeForSurface } from '../page/surroundings.ts'
import { ActionPlanCard } from '../plans/action-plan-card.tsx'
import { cancelActionPlan, confirmActionPlan } from '../plans/decide-plan.ts'
import { agentState, changeDraft, useAgentState } from '../state/state.ts'
import { RunRecoveryPanel } from './run-controls.tsx'
import { RunProgressPanel } from './run-progress-panel.tsx'
import { StreamingText } from './streaming-text.tsx'

export function Messages() {
  const messages = useAgentState((state) => state.messages)
  const history = useAgentState((state) => state.history)
  const pendingRuns = useAgentState((state) => state.pendingRuns)
  const { scrollContainerRef, handleScroll, keepUp } = useFollowLatest(messages)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what can be done about them stands below the messages
  useLayoutEffect(keepUp, [pendingRuns, keepUp])
  return (
    <div
      ref={scrollContainerRef}
      role="log"
      aria-label="AI 会话消息"
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-3 py-3"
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
      {history === 'ready' && messages.length === 0 && <Welcome />}
      <div className="grid grid-cols-1 gap-4">
        {history === 'ready' && <MessageList messages={messages} onReveal={keepUp} />}
        <RunRecoveryPanel />
      </div>
    </div>
  )
}

/** So many are there at once when a long conversation opens; the older ones follow while nobody waits for them. */
const newest = 30

function MessageList({ messages, onReveal }: { messages: readonly AgentMessage[]; onReveal: () => void }) {
  const isWhole = useDeferredValue(true, false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: older ones have just come above the rest
  useLayoutEffect(onReveal, [isWhole, onReveal])
  return (isWhole ? messages : messages.slice(-newest)).map((message) => (
    <Message key={`${message.run_id} ${message.role}`} message={message} onReveal={onReveal} />
  ))
}

const examples = ['银行存款还有多少？', '本月有哪些凭证待审核？', '支付办公费 300 元，今天，无附件']

const Welcome = () => (
  <div className="grid gap-2 py-6 text-center text-muted-foreground text-sm">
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

/** Of answers that are still being written, in the service or on this machine. */
const waiting = ['streaming', 'local-opencode']

/** Where only asking is possible: the same question once more, in the way that prepares a plan. */
function ModeOffer({ message: { run_id: runId, pending_switch: offered } }: { message: AgentMessage }) {
  const setMode = usePageAssistantDockStore((state) => state.setMode)
  const isLoading = useAgentState((state) => state.isLoading)
  const isLast = useAgentState((state) => state.messages.at(-1)?.run_id === runId)
  const mode = AgentModeCatalogue.find(({ value }) => value === offered?.intent)
  if (!mode || !isLast) return null
  function goOn(value: AgentMode) {
    const asked = agentState().messages.find(({ role, run_id }) => role === 'user' && run_id === runId)
    if (!asked) return
    setMode(value)
    setModeForSurface('copilot', value)
    void sendMessageForSurface('copilot', { question: asked.content, attachments: asked.attachments ?? [] })
  }
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      className="justify-self-start"
      disabled={isLoading}
      onClick={() => goOn(mode.value)}
    >
      切换到“{mode.label}”并继续
    </Button>
  )
}

/** Only the last one changes while an answer comes. */
const Message = memo(function Message({ message, onReveal }: { message: AgentMessage; onReveal: () => void }) {
  const { role, content, structured_events: events = [], context_mode: contextMode, actionPlan } = message
  const isDeciding = useAgentState((state) => state.pendingActionPlanId === actionPlan?.id)
  if (role === 'user') {
    return (
      <div className="grid max-w-[85%] gap-1 justify-self-end rounded-card bg-secondary px-3 py-2 text-sm">
        <StreamingText role={role} content={content} />
        {message.attachments?.map(({ url, name }) => (
          <AttachmentLink
            key={url}
            href={url}
            target="_blank"
            className="focus-ring truncate rounded-button text-primary text-xs underline-offset-4 hover:underline"
            title={name}
          >
            {name}
          </AttachmentLink>
        ))}
      </div>
    )
  }
  return (
    <div className="grid min-w-0 gap-2 text-sm">
      <StreamingText role={role} content={content} isStreaming={waiting.includes(message.module)} onReveal={onReveal} />
      {(contextMode || hasRunProgressDetail(events)) && (
        <RunProgressPanel events={events} contextMode={contextMode} contextMetadata={message.context_metadata} />
      )}
      {actionPlan && (
        <ActionPlanCard
          actionPlan={actionPlan}
          isPending={isDeciding}
          onConfirm={confirmActionPlan}
          onCancel={cancelActionPlan}
        />
      )}
      <ModeOffer message={message} />
      <p className="text-muted-foreground text-xs">
        {message.intent === BuiltInRules
          ? RULE_ANALYSIS_DISCLAIMER
          : `${AI_GENERATED_LABEL} · ${AI_DISCLAIMER_GENERAL}`}
      </p>
    </div>
  )
})
