/*
 * Holds one exchange with the assistant and shows it above the question field. A submitted
 * question goes into the local message list first and then to the chat hook, whose reply is added
 * as an answer with its sources, confidence and ids. The hook keeps the session id and this
 * component keeps the messages, so both have to be cleared together to begin anew. The answers
 * carry their own evidence panel, where feedback and an appeal refer to the ids that came with the
 * reply.
 */
import { PaperPlaneRightIcon } from '@phosphor-icons/react/PaperPlaneRight'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type FormEvent, type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { showSuccess } from '#client/core/errors/report.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { AppealButton } from '#client/features/governance/index.ts'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { Markdown } from '#client/shell/markdown.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ComplianceEvidencePanel } from '#client/ui/compliance-evidence-panel.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator, LoadingLine } from '#client/ui/loading-indicator.tsx'
import { useImeEnterGuard } from '#client/ui/use-ime-enter-guard.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { complianceApi } from '#domain/legal/questions/api.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import { useComplianceChat, useComplianceFeedback } from './questions.ts'

/**
 * The last four fields come with a reply. A user's message has only its role and content.
 */
interface ComplianceChatMessage {
  id: number
  role: 'user' | 'assistant'
  content: string
  sources?: readonly ComplianceSource[]
  confidence?: string | undefined
  diagnosticId?: string | undefined
  conversationId?: string | undefined
}

/** Asks the assistant about the law. What was said is gone once the screen is left; the assistant's own list keeps it. */
export function Conversation() {
  // An empty id means that no workspace is chosen, and then the field and the button are both
  // disabled.
  const hasWorkspace = useWorkspaceId() !== ''
  const [messages, setMessages] = useState<readonly ComplianceChatMessage[]>([])
  const [typed, setTyped] = useState('')
  const { allowsEnterSubmit, compositionHandlers } = useImeEnterGuard()
  const { mutate, isPending, sessionId, startNewConversation } = useComplianceChat()
  // The id is the position in the list: with two messages present the next gets id 2. This stays
  // unique because messages are only appended or cleared together. The updater form matters for
  // the answer, which arrives after later renders and must join the list as it is then.
  const add = (message: Omit<ComplianceChatMessage, 'id'>) =>
    setMessages((before) => [...before, { id: before.length, ...message }])
  // Blanks around the question are neither sent nor shown, and a question of blanks alone counts
  // as empty.
  const question = typed.trim()
  const canSend = hasWorkspace && question !== '' && !isPending
  const field = useRef<HTMLInputElement>(null)
  const isMobile = useIsMobile()
  // A ref and not state, since noting the last value must not cause another render.
  const wasPending = useRef(false)
  // Waiting took the focus from the field. On phones it would bring the keyboard up over the answer.
  useEffect(() => {
    // Acts only when waiting has just ended. Focus rests on the body when the disabled field has
    // lost it; if the reader has meanwhile gone to a link or button, it stays there.
    if (wasPending.current && !isPending && !isMobile && document.activeElement === document.body) {
      field.current?.focus({ preventScroll: true })
    }
    // Has to come after the comparison, which needs the value of the run before.
    wasPending.current = isPending
  }, [isPending, isMobile])

  function send(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    if (!canSend) return
    // Shown before the reply is there. Only a success adds an answer, so after a failure the
    // question stands without one.
    add({ role: 'user', content: question })
    setTyped('')
    mutate(question, {
      onSuccess: ({ answer, sources, confidence, diagnostic_id: diagnosticId, session_id: conversationId }) =>
        add({ role: 'assistant', content: answer, sources, confidence, diagnosticId, conversationId }),
    })
  }
  // Forgets the session as well as the messages; otherwise the next question would continue the
  // old conversation under an empty screen. Its button is disabled while an answer is pending, so
  // no late answer falls into the emptied list.
  function startOver() {
    startNewConversation()
    setMessages([])
    setTyped('')
    showSuccess('已开启新对话')
  }
  // With an input method, Enter may merely confirm the characters being composed. Stopping the
  // key's default keeps the browser from submitting the form at that moment.
  const guardEnter = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && !allowsEnterSubmit(event)) event.preventDefault()
  }
  return (
    <Card>
      <CardBar title="AI 法律问答" note={sessionId && '会话中'}>
        {messages.length > 0 && (
          <Button type="button" variant="outline" size="sm" disabled={isPending} onClick={startOver}>
            <PlusIcon aria-hidden />
            新对话
          </Button>
        )}
      </CardBar>
      {messages.length > 0 ? (
        <Messages messages={messages} isPending={isPending} />
      ) : (
        <p className="px-table-cell-x pt-3 text-muted-foreground text-sm">
          回答只依据知识库中已审核的条目，并附上可以打开的法律原文；没有依据时会直接说明。
        </p>
      )}
      <form className="flex gap-2 p-2" onSubmit={send}>
        <Input
          ref={field}
          aria-label="法律问题"
          autoComplete="off"
          placeholder="输入法律问题，如：试用期最长多久？"
          maxLength={20_000}
          disabled={!hasWorkspace || isPending}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={guardEnter}
          {...compositionHandlers}
        />
        <Button type="submit" size="icon" aria-label="发送" disabled={!canSend}>
          {isPending ? <LoadingIndicator label="正在回答" /> : <PaperPlaneRightIcon aria-hidden weight="fill" />}
        </Button>
      </form>
    </Card>
  )
}

function Messages({ messages, isPending }: { messages: readonly ComplianceChatMessage[]; isPending: boolean }) {
  const container = useRef<HTMLElement>(null)
  const question = useRef<HTMLParagraphElement>(null)
  // A long answer is read from its beginning.
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is new is below
  useLayoutEffect(() => {
    // The section is positioned, so offsetTop counts from its top. A question at 600 px scrolls to
    // 584, which leaves 16 px above it. Being a layout effect, it runs before the browser paints,
    // and the jump isn't seen.
    if (container.current && question.current) container.current.scrollTop = question.current.offsetTop - 16
  }, [messages])
  // Only this message gets the ref. It is compared by identity, so asking the same words twice
  // still marks the later one.
  const lastQuestion = messages.findLast(({ role }) => role === 'user')
  return (
    <section
      ref={container}
      aria-label="问答"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a long conversation scrolls, also by keyboard
      tabIndex={0}
      className="focus-ring -outline-offset-2 relative grid max-h-[65dvh] gap-4 overflow-y-auto border-b p-4 text-sm"
    >
      {messages.map((message) =>
        message.role === 'user' ? (
          <p
            key={message.id}
            ref={message === lastQuestion ? question : undefined}
            className="ml-auto max-w-[85%] whitespace-pre-wrap rounded-card bg-muted px-3 py-2"
          >
            <span className="sr-only">你：</span>
            {message.content}
          </p>
        ) : (
          <Answer key={message.id} message={message} />
        ),
      )}
      {isPending && <LoadingLine label="AI 正在思考…" />}
      <p className="text-muted-foreground text-xs">以上内容由 AI 基于法律知识库整理，仅供参考，不构成法律意见。</p>
    </section>
  )
}

const confidences = {
  high: { label: '高可信度', tone: 'success' },
  medium: { label: '中等可信度', tone: 'warning' },
  low: { label: '低可信度', tone: 'destructive' },
} as const

function Answer({ message }: { message: ComplianceChatMessage }) {
  const { may } = usePermissions()
  const sendFeedback = useComplianceFeedback()
  const { content, sources = [], confidence, diagnosticId, conversationId } = message
  // A value outside the three known ones is shown as low, never as something better. With no
  // confidence at all the lookup also ends at low, but the badge is then left out.
  const { label, tone } = confidences[confidence as keyof typeof confidences] ?? confidences.low
  return (
    <div className="grid min-w-0 gap-3">
      <p className="flex items-center gap-2 font-medium">
        AI 回答
        {confidence && <ToneBadge tone={tone}>{label}</ToneBadge>}
      </p>
      <Markdown>{content}</Markdown>
      <ComplianceEvidencePanel
        sources={sources}
        diagnosticId={diagnosticId}
        Link={ExternalLink}
        onFeedback={may(complianceApi.feedback) ? (id, body) => sendFeedback({ params: { id }, body }) : undefined}
        besideFeedback={<AppealButton conversationId={conversationId} />}
      />
    </div>
  )
}
