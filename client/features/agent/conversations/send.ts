/*
 * Sends a question and brings its answer, or its failure, into the open conversation. `send`
 * checks whether sending is possible, hands local questions over to the local runner, and
 * otherwise shows the question before it streams or awaits the answer. A failure goes through
 * `breakOff`, which finds out whether the service has the question and so decides between taking
 * it back and keeping a broken run. The shared `sending` record lets `cancelActiveRun` reach the
 * current send, and `unsure` keeps run ids for repeated questions.
 */
import { setAgentStreamActive } from '#client/core/agent-activity.ts'
import { refresh } from '#client/core/cache/client.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { agentChatApi, agentRunsApi } from '#domain/agent/api.ts'
import {
  type AgentMessage,
  type AgentRun,
  runStatusLabel,
  type ServerRun,
} from '#domain/agent/conversations/records.ts'
import { type AgentRunEvent, runCancelled } from '#domain/agent/conversations/stream.ts'
import type { AgentRuntimeContext } from '#domain/agent/page/context-runtime.ts'
import type { PageDescriptor } from '#domain/agent/page/page-context.ts'
import { classifyError, describeFailure, failureFrom, isRefusal } from '#domain/failures.ts'
import type { StoredFile } from '#domain/files.ts'
import { askLocally, cancelLocalRun, isFollowedLocally } from '../local/runs.ts'
import { prefersStreaming } from '../preferences.ts'
import { applyDraftFromReply } from '../state/drafts.ts'
import {
  adopt,
  agentState,
  changeMessage,
  isReadOnly,
  keyOfPlace,
  openConversation,
  setAgentState,
  upsertRun,
} from '../state/state.ts'
import { answerWriter, completed } from './answer.ts'
import { readAgentStream, streamTimedOut } from './read-stream.ts'
import { cancelRun, pause, recoverRuns, showRun } from './runs.ts'

export interface Question {
  question: string
  attachments?: readonly StoredFile[]
  /** Of a contract's review: for whom it is read, and what to look at besides. */
  reviewPerspective?: 'party_a' | 'neutral' | 'party_b'
  reviewInstructions?: string
  /** What a form of the conversation was filled with. */
  structuredInput?: { kind: string; [field: string]: unknown }
  legalContext?: object | null
  pageContext?: PageDescriptor | null
}

interface Sending {
  /** The key of the send is the run's id: it can be stopped before anything has come back. */
  runId: string
  /** The conversation in which it was asked. */
  place: string
  question: string
  context: AgentRuntimeContext
  stop: AbortController
  /** Aborted when the conversation is left. */
  left: AbortSignal
  /** The service has stored the question. */
  isTaken: boolean
}
/**
 * The latest send. Leaving a conversation doesn't end its send, so an older one may still finish
 * after this has been replaced; whoever clears it compares first.
 */
let sending: Sending | undefined

/**
 * The last question of each conversation, until somebody knows whether it has arrived: sent again, it keeps its key and
 * is asked once.
 */
const unsure = new Map<string, { content: string; runId: string }>()

/**
 * Asking the same content again in the same place gives the earlier id, so a question whose fate
 * is unknown isn't run twice. Changed content gets a new id and replaces the remembered one.
 */
function keyFor(place: string, content: string): string {
  const before = unsure.get(place)
  if (before?.content === content) return before.runId
  const runId = crypto.randomUUID()
  unsure.set(place, { content, runId })
  return runId
}

/**
 * The ids are compared because a later question may have taken this place; a late ending must not
 * delete the key of that one.
 */
function settle({ place, runId }: Sending): void {
  if (unsure.get(place)?.runId === runId) unsure.delete(place)
}

/**
 * Gives the text to show, or undefined when the question may go out. The limits on request types
 * apply to local runs alone: an attachment, for instance, stops a local question but not one for
 * the service.
 */
function reasonNotToSend(asked: Question, { agent_source: source }: AgentRuntimeContext): string | undefined {
  const { chatId, closingChatId } = agentState()
  if (isReadOnly(agentState())) return '请先恢复聊天，再继续发送消息'
  if (chatId && chatId === closingChatId) return '此聊天正在关闭，请等待确认'
  if (source !== 'local') return undefined
  const isPlain = !asked.legalContext && !asked.structuredInput && !asked.attachments?.length && prefersStreaming()
  if (!isPlain) return '本地执行端暂不支持当前请求类型'
  return asked.pageContext ? '本地执行端暂不支持带页面上下文的请求，请关闭页面上下文后重试' : undefined
}

/** Answers whether the service has taken the question; if not, whoever asked keeps what was put together. */
export async function send(asked: Question, context: AgentRuntimeContext): Promise<boolean> {
  // One question at a time. This returns without an error message, since the answer under way is
  // already on screen.
  if (agentState().isLoading) return false
  const reason = reasonNotToSend(asked, context)
  if (reason) {
    setAgentState({ error: notPossible(reason) })
    return false
  }
  if (context.agent_source === 'local') return askLocally(asked.question, context.mode)
  const { question, attachments = [], structuredInput } = asked
  const place = keyOfPlace(agentState())
  const { skills } = context.context_envelope
  // A chosen skill forces streaming even when the preference is off. Attachments or structured
  // input rule it out in either case.
  const isStreamed = !structuredInput && attachments.length === 0 && (prefersStreaming() || skills.length > 0)
  const runId = keyFor(place, JSON.stringify([question, attachments, structuredInput]))
  // Taken before the first await, so the signal belongs to the conversation in which the question
  // was asked and not to one opened later.
  const left = openConversation()
  const sent: Sending = { runId, place, question, context, stop: new AbortController(), left, isTaken: false }
  sending = sent
  showQuestion(sent, attachments, isStreamed)
  setAgentStreamActive(isStreamed)
  try {
    await (isStreamed ? streamAnswer(sent, bodyOf(asked, sent)) : awaitAnswer(sent, bodyOf(asked, sent)))
    return true
  } catch (error) {
    // The await matters: without it the finally block would run before `breakOff` has settled
    // `isTaken` and changed the messages.
    return await breakOff(error, sent)
  } finally {
    if (sent.isTaken) settle(sent)
    // A newer send may be running by now; its record and its activity flag must stay.
    if (sending === sent) {
      sending = undefined
      setAgentStreamActive(false)
    }
    // Once the conversation has been left, the state describes another one, whose loading flags
    // are not this send's to reset.
    if (!left.aborted) setAgentState({ isLoading: false, isStreaming: false, activeRunId: null, activeSkill: null })
    void refresh(['agent-sessions'])
    // Comes after `isLoading` is reset, because `recoverRuns` returns at once while that is set.
    recoverRuns()
  }
}

/**
 * Both messages carry the run id: `breakOff` removes the pair by it, and the answer finds its
 * message by it. The module `streaming` marks the empty answer as not yet finished.
 */
function showQuestion(
  { runId, question, context }: Sending,
  attachments: readonly StoredFile[],
  isStreaming: boolean,
): void {
  const timestamp = new Date().toISOString()
  const files = attachments.length > 0 && { attachments: [...attachments] }
  const shown: AgentMessage[] = [
    { role: 'user', content: question, module: 'general', timestamp, run_id: runId, ...files },
    { role: 'assistant', content: '', module: 'streaming', timestamp, run_id: runId },
  ]
  setAgentState(({ messages }) => ({
    messages: [...messages, ...shown],
    isLoading: true,
    isStreaming,
    activeRunId: runId,
    activeSkill: context.context_envelope.skills[0] ?? null,
    lastRunId: runId,
    pendingRuns: [],
    error: null,
  }))
}

/**
 * Reads the session from the state at the moment of sending. With no session the ids are left
 * undefined and `new_conversation` is true.
 */
function bodyOf(asked: Question, { runId, context }: Sending) {
  const { sessionId, chatId } = agentState()
  const { attachments = [], legalContext, pageContext } = asked
  return {
    question: asked.question,
    session_id: sessionId ?? undefined,
    chat_id: chatId ?? undefined,
    new_conversation: sessionId === null,
    idempotency_key: runId,
    ...(attachments.length > 0 && {
      attachment_urls: attachments.map(({ url }) => url),
      attachments: [...attachments],
    }),
    review_perspective: asked.reviewPerspective,
    review_custom_prompt: asked.reviewInstructions,
    structured_input: asked.structuredInput,
    legal_context: legalContext ? { ...legalContext } : undefined,
    page_context: pageContext ? { ...pageContext } : undefined,
    runtime_context: { ...context },
    context_profile: { ...context.context_profile },
    context_envelope: context.context_envelope,
  }
}
type Body = ReturnType<typeof bodyOf>

/** Whoever leaves the conversation lets the answer go, but not the question: it arrives, or comes back to them. */
const wayOf = (sent: Sending) => ({
  signal: sent.stop.signal,
  retry: false,
  headers: { 'Idempotency-Key': sent.runId },
})

async function streamAnswer(sent: Sending, body: Body): Promise<void> {
  const response = await call(agentChatApi.stream, { body, ...wayOf(sent) })
  // The service begins to answer only what it has stored.
  sent.isTaken = true
  const answer = answerWriter(sent.runId)
  // The request itself listens to `stop` alone, while the reading also ends when the conversation
  // is left. The question thus still reaches the service, and only its answer is dropped here.
  await readAgentStream(response, answer.write, { signal: AbortSignal.any([sent.stop.signal, sent.left]) })
  // A stream can close without a `done` frame. Thrown here, that takes the same path as a lost
  // connection.
  if (!answer.isDone()) throw new Error('Agent stream ended before completion')
}

async function awaitAnswer(sent: Sending, body: Body): Promise<void> {
  const { session_id, chat_id, answer, ...reply } = await call(agentChatApi.send, { body, ...wayOf(sent) })
  sent.isTaken = true
  // The question has arrived, but its answer must not be written into whichever conversation is
  // open now.
  if (sent.left.aborted) return
  if (session_id && chat_id) adopt({ sessionId: session_id, chatId: chat_id })
  changeMessage(sent.runId, (message) => completed(message, answer, reply))
  applyDraftFromReply(sent.runId)
}

const endings = {
  cancelled: { text: '已停止生成。已保存您的问题，可稍后继续。', code: null },
  'timed-out': { text: '响应超时。已保存您的问题，请稍后重试。', code: 'AGENT_STREAM_TIMEOUT' },
  interrupted: { text: '连接中断。已保存您的问题，可稍后继续。', code: 'AGENT_STREAM_INTERRUPTED' },
} as const

/** A question that the service refused is taken back; of any other it has kept the run, which can be found again. */
async function breakOff(error: unknown, sent: Sending): Promise<boolean> {
  // The order counts: first settle whether the question was stored, then forget the key of a
  // refused one, and only then look at whether the conversation was left. The result must be right
  // for the caller even when nothing may be shown any more.
  const { runId, stop, left } = sent
  const isStopped = stop.signal.aborted || failureFrom(error).code === runCancelled
  // The service is asked only when it is really open whether the question arrived; a stopped one
  // counts as taken.
  const run = sent.isTaken || isStopped ? undefined : await storedRun(runId, error)
  sent.isTaken ||= isStopped || run !== undefined
  // After a refusal the next attempt gets a new id. If the run was merely not found, the key
  // stays, and the same question goes out under its old id.
  if (isRefusal(error)) settle(sent)
  if (left.aborted) return sent.isTaken
  if (!sent.isTaken) {
    // Filtering by run id takes away the question and its empty answer together.
    setAgentState(({ messages }) => ({
      messages: messages.filter((message) => message.run_id !== runId),
      error: error instanceof Error ? error : new Error(String(error)),
    }))
    return false
  }
  if (!isStopped) console.error('[Agent Chat] Streaming request failed:', error)
  const { message, code } = failureFrom(error)
  const isLate = message === streamTimedOut || classifyError(error) === 'TIMEOUT'
  const kind = isStopped ? 'cancelled' : isLate ? 'timed-out' : 'interrupted'
  const failure = code === 'AGENT_FAILED' ? describeFailure(error).text : run?.error_message
  const text = failure ?? endings[kind].text
  // Only an unfinished or empty message is changed; a complete answer that `showRun` has put in
  // meanwhile stays. Text received so far is kept, with the notice after a blank line: `abc`
  // becomes `abc`, a blank line, then the notice.
  changeMessage(runId, ({ content, module, structured_events: events }) =>
    module === 'streaming' || !content
      ? { content: [content, text].filter(Boolean).join('\n\n'), module: kind, ...ended(events, kind, failure) }
      : {},
  )
  if (run) showRun(run)
  else if (!isStopped) upsertRun(brokenRun(sent, failure ? 'failed' : 'interrupted', text, endings[kind].code))
  return true
}

/** After a failure that leaves open whether the question has arrived. */
async function storedRun(id: string, error: unknown): Promise<ServerRun | undefined> {
  // A refusal already says that nothing was stored. If the lookup itself fails, the result is
  // undefined too, and the question counts as not taken.
  if (isRefusal(error)) return undefined
  return call(agentRunsApi.one, { params: { id }, retry: false }).then(
    ({ run }) => run,
    () => undefined,
  )
}

/** Without a last event the progress of an answer that broke off would go on for ever. */
function ended(events: readonly AgentRunEvent[] = [], kind: keyof typeof endings, failure: string | null = null) {
  const last = events.at(-1)
  if (!last) return {}
  const closing: Partial<AgentRunEvent> = failure
    ? { stage: 'failed', status: 'failed', label: undefined, error: { message: failure } }
    : kind === 'cancelled'
      ? { stage: 'cancelled', status: 'cancelled', label: undefined }
      : { payload: { connection_status: 'interrupted' } }
  // The closing event copies the last one and overrides what has changed, with the next number:
  // after sequence 7 comes 8. Setting `label` to undefined clears the copied label.
  return { structured_events: [...events, { ...last, ...closing, sequence: last.sequence + 1 }] }
}

/**
 * Describes the run from what is known here when the service couldn't supply it. The session id is
 * empty if the conversation never got one.
 */
function brokenRun(
  { runId, question, context }: Sending,
  status: 'failed' | 'interrupted',
  errorMessage: string,
  errorCode: string | null,
): AgentRun {
  return {
    id: runId,
    sessionId: agentState().sessionId ?? '',
    question,
    module: 'general',
    mode: context.mode,
    surface: context.surface,
    status,
    statusLabel: runStatusLabel(status),
    responseData: null,
    errorCode,
    errorMessage,
    createdAt: new Date().toISOString(),
    startedAt: null,
    completedAt: null,
    cancelledAt: null,
  }
}

/** Until the question is stored there is nothing to stop; it will be in the next moment, or the service refuses it. */
export async function cancelActiveRun(): Promise<void> {
  if (isFollowedLocally()) return cancelLocalRun()
  const active = sending
  // Ends when the send is over, by success or refusal, because `sending` then no longer holds this
  // record.
  while (active && sending === active) {
    try {
      await cancelRun(active.runId)
      // Comes after the cancellation is confirmed. Aborting first would drop the connection while
      // the run might go on in the service.
      active.stop.abort()
      return
    } catch (error) {
      // A 404 means that the run isn't stored yet, so the loop asks again after 300 ms. Other
      // failures go to the caller, and the answer keeps running.
      if (failureFrom(error).status !== 404) throw error
      await pause(300)
    }
  }
}
