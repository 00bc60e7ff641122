import { ArrowsInSimpleIcon } from '@phosphor-icons/react/ArrowsInSimple'
import { ArrowsOutSimpleIcon } from '@phosphor-icons/react/ArrowsOutSimple'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PaperPlaneRightIcon } from '@phosphor-icons/react/PaperPlaneRight'
import { XIcon } from '@phosphor-icons/react/X'
import { type FormEvent, type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react'
import { useAddress } from '#client/shell/address.tsx'
import { clampDockWidth, usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { useTabStore } from '#client/shell/tabs/tab-store.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useFollowLatest } from '#client/ui/use-follow-latest.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { PageDescriptor } from '#domain/agent/page-context.ts'
import { hasRunProgressDetail } from '#domain/agent/progress.ts'
import type { AgentMessage, AgentMode } from '#domain/agent/records.ts'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL, BuiltInRules, RULE_ANALYSIS_DISCLAIMER } from '#domain/ai/labels.ts'
import { ActionPlanCard } from './action-plan-card.tsx'
import { AgentModeSelect } from './agent-mode-select.tsx'
import { AgentChatTabs } from './chat-tabs.tsx'
import {
  cancelActionPlan,
  cancelActiveRun,
  confirmActionPlan,
  sendMessage,
  startNewConversation,
  switchToSession,
} from './conversation.ts'
import { pageDescriptorFor } from './page-descriptor.ts'
import { capturePageSnapshot } from './page-snapshot.ts'
import { RunRecoveryPanel, StopRunButton } from './run-controls.tsx'
import { RunProgressPanel } from './run-progress-panel.tsx'
import { useAgentRuntime } from './runtime.ts'
import { agentState, draftKey, setComposerDraft, useAgentState } from './state.ts'
import { StreamingText } from './streaming-text.tsx'
import { useConversationOf } from './use-conversation-of.ts'

/** The page in front, or the last one that was followed. */
function usePageContext(): PageDescriptor | null {
  const { pathname, search } = useAddress()
  const tab = useTabStore((state) => state.getActiveTab())
  const isFollowing = usePageAssistantDockStore((state) => state.followCurrentTab)
  const current = pageDescriptorFor({
    ...(tab && { id: tab.id, type: tab.type, title: tab.title, state: tab.state }),
    path: pathname + search,
  })
  const [pinned, setPinned] = useState(current)
  const key = JSON.stringify(current)
  if (isFollowing && current && key !== JSON.stringify(pinned)) setPinned(current)
  return isFollowing ? current : pinned
}

const keyboardStep = 24

/** `scope` names person and company, once it is known. */
export function PageAssistantDock({ scope }: { scope: string | null }) {
  const isReady = useConversationOf(scope)
  const { width, setWidth, setOpen } = usePageAssistantDockStore()
  const isMobile = useIsMobile()
  const [viewport, setViewport] = useState(window.innerWidth)
  const [isExpanded, setExpanded] = useState(false)
  useEffect(() => {
    const measure = () => setViewport(window.innerWidth)
    window.addEventListener('resize', measure)
    return () => window.removeEventListener('resize', measure)
  }, [])
  const { pathname } = useAddress()
  const opened = useRef(pathname)
  useEffect(() => {
    // On a phone the panel covers the page to which its link has led.
    if (isMobile && opened.current !== pathname) setOpen(false)
  }, [isMobile, pathname, setOpen])
  const shown = clampDockWidth(isExpanded ? viewport * 0.45 : width, viewport)
  const resize = (next: number) => setWidth(clampDockWidth(next, viewport))

  function drag(event: PointerEvent<HTMLElement>) {
    if (event.currentTarget.hasPointerCapture(event.pointerId)) resize(window.innerWidth - event.clientX)
  }
  function step(event: KeyboardEvent) {
    const by = { ArrowLeft: keyboardStep, ArrowRight: -keyboardStep }[event.key]
    if (by) resize(shown + by)
  }
  return (
    <aside
      aria-label="页面助手"
      className={cn(
        'flex flex-col border-l bg-background',
        isMobile ? 'fixed inset-0 z-50' : 'relative h-full shrink-0',
      )}
      style={isMobile ? undefined : { width: shown }}
    >
      {!isMobile && (
        // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
        <div
          role="separator"
          aria-orientation="vertical"
          aria-label="调整页面助手宽度"
          aria-valuenow={shown}
          tabIndex={0}
          className="focus-ring absolute inset-y-0 -left-1 z-10 w-2 cursor-col-resize touch-none"
          onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
          onPointerMove={drag}
          onKeyDown={step}
        />
      )}
      <header className="flex h-12 shrink-0 items-center gap-1 border-b pr-2 pl-3">
        <h2 className="flex-1 font-semibold text-sm">页面助手</h2>
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          aria-label="新对话"
          title="新对话"
          onClick={startNewConversation}
        >
          <NotePencilIcon aria-hidden />
        </Button>
        {!isMobile && (
          <Button
            type="button"
            variant="ghost"
            size="icon-sm"
            aria-label={isExpanded ? '缩小页面助手' : '展开页面助手'}
            onClick={() => setExpanded(!isExpanded)}
          >
            {isExpanded ? <ArrowsInSimpleIcon aria-hidden /> : <ArrowsOutSimpleIcon aria-hidden />}
          </Button>
        )}
        <Button type="button" variant="ghost" size="icon-sm" aria-label="关闭页面助手" onClick={() => setOpen(false)}>
          <XIcon aria-hidden />
        </Button>
      </header>
      <AgentChatTabs />
      <Messages />
      <Composer isReady={isReady} />
    </aside>
  )
}

function Messages() {
  const { messages, history, sessionId } = useAgentState()
  const { scrollContainerRef, handleScroll } = useFollowLatest(messages)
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
          onRetry={() => void (sessionId && switchToSession(sessionId))}
        />
      )}
      {history === 'ready' && messages.length === 0 && <Welcome />}
      <div className="grid gap-4">
        <RunRecoveryPanel />
        {messages.map((message) => (
          <Message key={`${message.run_id} ${message.role}`} message={message} />
        ))}
      </div>
    </div>
  )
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
        onClick={() => setComposerDraft(text)}
      >
        {text}
      </Button>
    ))}
  </div>
)

function Message({ message }: { message: AgentMessage }) {
  const pending = useAgentState((state) => state.pendingActionPlanId)
  const { role, content, structured_events: events, actionPlan } = message
  if (role === 'user') {
    return (
      <p className="max-w-[85%] justify-self-end whitespace-pre-wrap rounded-card bg-secondary px-3 py-2 text-sm">
        {content}
      </p>
    )
  }
  return (
    <div className="grid min-w-0 gap-2 text-sm">
      <StreamingText content={content} isStreaming={message.module === 'streaming'} />
      {events && hasRunProgressDetail(events) && <RunProgressPanel events={events} />}
      {actionPlan && (
        <ActionPlanCard
          actionPlan={actionPlan}
          isPending={pending === actionPlan.id}
          onConfirm={confirmActionPlan}
          onCancel={cancelActionPlan}
        />
      )}
      <p className="text-muted-foreground text-xs">
        {message.intent === BuiltInRules
          ? RULE_ANALYSIS_DISCLAIMER
          : `${AI_GENERATED_LABEL} · ${AI_DISCLAIMER_GENERAL}`}
      </p>
    </div>
  )
}

const placeholders: Record<AgentMode, string> = {
  ask: '询问当前页面…',
  plan: '描述需要规划的任务…',
  agent: '描述需要执行的任务…',
}

function Composer({ isReady }: { isReady: boolean }) {
  const page = usePageContext()
  const setMode = usePageAssistantDockStore((state) => state.setMode)
  const { isStreaming, activeRunId, error, modes, composerDraft: draft, isChatReadOnly: isReadOnly } = useAgentRuntime()
  const canSend = isReady && !isStreaming && !isReadOnly && draft.trim() !== ''

  async function send(event: FormEvent) {
    event.preventDefault()
    if (!canSend) return
    const question = draft.trim()
    const pageContext = page && { ...page, pageSnapshot: capturePageSnapshot(page) }
    setComposerDraft('')
    const isTaken = await sendMessage({ question, surface: 'copilot', pageContext })
    const { drafts: now } = agentState()
    if (!isTaken && !now[draftKey(agentState())]) setComposerDraft(question)
  }
  return (
    <form className="grid gap-2 border-t p-3" onSubmit={(event) => void send(event)}>
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
      <div className="flex items-center gap-2 text-muted-foreground text-xs">
        <AgentModeSelect compact value={modes.copilot} disabled={!isReady || isStreaming} onValueChange={setMode} />
        <span className="min-w-0 flex-1 truncate text-right">
          {page ? `当前标签：${page.title ?? page.routeKey} · 安全页面上下文` : '未附加页面上下文'}
        </span>
      </div>
      <div className="flex items-center gap-2">
        <Input
          name="agent-dock-prompt"
          aria-label="向 AI 助手提问"
          autoComplete="off"
          placeholder={placeholders[modes.copilot]}
          disabled={!isReady || isReadOnly}
          value={draft}
          onChange={({ target }) => setComposerDraft(target.value)}
        />
        {isStreaming && <StopRunButton key={activeRunId} iconOnly onStop={cancelActiveRun} />}
        <Button type="submit" size="icon" aria-label="发送" disabled={!canSend}>
          <PaperPlaneRightIcon aria-hidden weight="fill" />
        </Button>
      </div>
    </form>
  )
}
