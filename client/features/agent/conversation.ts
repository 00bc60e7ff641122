/*
 * Sends questions to the agent, writes the answers into shared state, and follows runs that
 * outlast their request. sendMessage shows the question at once and fills its answer from the
 * stream or from a single reply; breakOff settles what is left when that fails. Runs still pending
 * are polled by recoverRuns through resumeRun, which starts only when nothing is being sent. Every
 * part that waits for the service can outlive the open conversation, so agentVersion is noted
 * beforehand and compared before conversation state is written. The rest decides on action plans,
 * and opens, forks and changes chats, mostly through switchToSession.
 */
import { setAgentStreamActive } from '#client/core/agent-activity.ts'
import { queryClient, refresh } from '#client/core/query/client.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { actionPlans, agentChat, agentRuns, agentSessions } from '#domain/agent/api.ts'
import type { PageDescriptor } from '#domain/agent/page-context.ts'
import {
  type AgentMessage,
  type AgentRun,
  type AgentSurface,
  actionPlanFromToolResult,
  assistantMessageFromRun,
  isLiveRun,
  normalizeAgentRun,
  type ReplyFields,
  type RunStatus,
  replyFieldsOf,
  runStatusLabel,
  type ServerRun,
} from '#domain/agent/records.ts'
import { type AgentStreamEvent, isRunEvent } from '#domain/agent/stream.ts'
import { describeFailure, failureFrom } from '#domain/failures.ts'
import { readAgentStream, streamTimedOut } from './read-stream.ts'
import {
  adopt,
  agentState,
  agentVersion,
  changeMessage,
  leaveConversation,
  setAgentState,
  setComposerDraft,
  showPlan,
  upsertRun,
} from './state.ts'

/** What is being sent, so that it can be stopped before anything has come back. */
let sending: { runId: string; stop: AbortController; isTaken: boolean } | undefined

/**
 * The surface also picks the mode that is sent along. Unless isStreamed is false, the answer is
 * streamed.
 */
interface Question {
  question: string
  surface: AgentSurface
  pageContext?: PageDescriptor | null
  isStreamed?: boolean
}

/**
 * The keys are the endings that breakOff chooses from. The text is shown below whatever had been
 * written of the answer, and module replaces 'streaming' on the message.
 */
const endings = {
  stopped: { text: '已停止生成。已保存您的问题，可稍后继续。', module: 'cancelled' },
  'timed-out': { text: '响应超时。已保存您的问题，请稍后重试。', module: 'timed-out' },
  interrupted: { text: '连接中断。已保存您的问题，可稍后继续。', module: 'interrupted' },
} as const

/** Answers whether the service has taken the question; if not, whoever asked keeps what was typed. */
export async function sendMessage({ question, surface, pageContext, isStreamed = true }: Question): Promise<boolean> {
  const { sessionId, chatId, chats, modes } = agentState()
  // With no chat open yet, chatId matches nothing in the list and the question goes through.
  if (chats.some(({ id, status }) => id === chatId && status !== 'active')) {
    setAgentState({ error: '请先恢复聊天，再继续发送消息' })
    return false
  }
  // One question at a time, since sending, the flags and activeRunId hold only one run. False lets
  // the caller keep the text.
  if (sending) return false
  // Chosen here and not by the service, so that both messages, the idempotency key and a
  // cancellation can name the run before any response.
  const runId = crypto.randomUUID()
  const stop = new AbortController()
  const sent = { runId, stop, isTaken: false }
  sending = sent
  // Compared after each wait: another value means that the conversation has been left and its
  // state must not be touched.
  const begun = agentVersion()
  const timestamp = new Date().toISOString()
  // The empty assistant message is the place that changeMessage later fills, found by its run_id.
  const shown: AgentMessage[] = [
    { role: 'user', content: question, module: 'general', timestamp, run_id: runId },
    { role: 'assistant', content: '', module: 'streaming', timestamp, run_id: runId },
  ]
  setAgentState(({ messages }) => ({
    messages: [...messages, ...shown],
    isStreaming: true,
    activeRunId: runId,
    lastRunId: runId,
    pendingRuns: [],
    error: null,
  }))
  setAgentStreamActive(true)
  const body = {
    question,
    session_id: sessionId,
    chat_id: chatId,
    new_conversation: sessionId === null,
    idempotency_key: runId,
    page_context: pageContext ? { ...pageContext } : null,
    runtime_context: { surface, mode: modes[surface] },
  }
  const options = { body, signal: stop.signal, retry: false, headers: { 'Idempotency-Key': runId } }
  try {
    if (isStreamed) {
      const response = await call(agentChat.stream, options)
      // The service begins to answer only what it has stored.
      sent.isTaken = true
      await followAnswer(runId, begun, response, stop.signal)
    } else {
      // isTaken stays false on this path, so a failure without a stop takes the question back.
      const { session_id, chat_id, ...answer } = await call(agentChat.send, options)
      // The service has answered, so the question counts as taken although there is nowhere left
      // to show it.
      if (begun !== agentVersion()) return true
      adopt({ sessionId: session_id, chatId: chat_id })
      changeMessage(runId, () => completed(answer.answer, answer))
    }
    void refresh(['agent'])
    return true
  } catch (error) {
    // After a change of conversation there are no messages to mend and the question counts as
    // taken; otherwise breakOff decides.
    return begun !== agentVersion() || breakOff(error, sent, question)
  } finally {
    // startNewConversation may have cleared sending, and a newer question may have filled it
    // since. Then the flags belong to that one and stay as they are. sending has to be cleared
    // before recoverRuns, which returns at once while it is set.
    if (sending?.runId === runId) {
      sending = undefined
      setAgentStreamActive(false)
      if (begun === agentVersion()) setAgentState({ isStreaming: false, activeRunId: null })
    }
    recoverRuns()
  }
}

/**
 * The reply's own fields are spread first, so content and module win over them. A plan is stored
 * under both of its names, and left out altogether when there is none, so that one shown earlier
 * is not overwritten.
 */
const completed = (
  content: string,
  reply: ReplyFields & { module?: string; action_plan?: AgentMessage['action_plan'] },
) => ({
  ...replyFieldsOf({ ...reply }),
  content,
  module: reply.module ?? 'general',
  ...(reply.action_plan && { actionPlan: reply.action_plan, action_plan: reply.action_plan }),
})

/**
 * Reads the stream to its end and resolves only after a done frame. Text and reasoning come in
 * pieces and are gathered here; each change writes the whole text so far, not the piece.
 */
async function followAnswer(runId: string, begun: number, response: Response, signal: AbortSignal): Promise<void> {
  let text = ''
  let reasoning = ''
  let reply: Record<string, unknown> = {}
  const events = new Map<number, Extract<AgentStreamEvent, { sequence: number }>>()
  let isDone = false
  const apply = (frame: AgentStreamEvent) => {
    // Frames of a conversation that was left are dropped, done among them. The stream then ends
    // with the error below, which sendMessage turns into true because the version has changed.
    if (begun !== agentVersion()) return
    if (isRunEvent(frame)) {
      // An event sent twice is known by its sequence and taken once.
      if (frame.run_id !== runId || events.has(frame.sequence)) return
      events.set(frame.sequence, frame)
      // Events may come out of order: 3, 1, 2 are shown as 1, 2, 3.
      const structured_events = [...events.values()].sort((one, other) => one.sequence - other.sequence)
      const plan = frame.payload?.action_plan
      changeMessage(runId, () => ({ structured_events, ...(plan && { actionPlan: plan, action_plan: plan }) }))
    } else if (frame.type === 'content') {
      // The first piece replaces a progress message, because the content is written from text
      // alone; from then on progress frames are ignored.
      text += frame.content
      changeMessage(runId, () => ({ content: text }))
    } else if (frame.type === 'reasoning') {
      reasoning += frame.reasoning
      changeMessage(runId, () => ({ reasoning }))
    } else if (frame.type === 'progress' && !text) changeMessage(runId, () => ({ content: frame.message }))
    else if (frame.type === 'metadata') {
      // Kept until done, when completed puts it on the message. A later metadata frame overrides
      // equal fields of an earlier one.
      reply = { ...reply, ...frame }
      if (frame.session_id && frame.chat_id) adopt({ sessionId: frame.session_id, chatId: frame.chat_id })
    } else if (frame.type === 'error') throw new ApiError(frame.error || 'Streaming failed', { code: 'AGENT_FAILED' })
    else if (frame.type === 'done') {
      isDone = true
      changeMessage(runId, () => completed(text, reply))
    }
  }
  await readAgentStream(response, apply, { signal })
  // A connection that closes quietly is a failure too. breakOff reports it as interrupted unless
  // the user had stopped it.
  if (!isDone) throw new Error('Agent stream ended before completion')
}

/** A question that the service refused is taken back; of any other it has kept the run, which can be found again. */
function breakOff(error: unknown, { runId, stop, isTaken }: NonNullable<typeof sending>, question: string): boolean {
  const isStopped = stop.signal.aborted
  // A question stopped before the service took it is not removed: it stays with the 'stopped'
  // ending, and the caller may clear the input.
  if (!isTaken && !isStopped) {
    setAgentState(({ messages }) => ({
      messages: messages.filter((message) => message.run_id !== runId),
      error: describeFailure(error).text,
    }))
    return false
  }
  const isLate = error instanceof Error && error.message === streamTimedOut
  // Stopping comes first, since the abort itself raises an error that would otherwise read as an
  // interruption.
  const ending = isStopped ? 'stopped' : isLate ? 'timed-out' : 'interrupted'
  const hasFailed = failureFrom(error).code === 'AGENT_FAILED'
  const { text, module } = endings[ending]
  // What had arrived stays, with the notice after a blank line. Empty content is filtered out, so
  // the notice then stands alone without leading line breaks.
  changeMessage(runId, ({ content }) => ({
    content: [content, hasFailed ? describeFailure(error).text : text].filter(Boolean).join('\n\n'),
    module,
  }))
  // The run is entered under the same id that the service was given, so a later upsert from
  // resumeRun concerns the same run. A stopped question gets no such entry.
  if (!isStopped) upsertRun(localRun(runId, question, hasFailed ? 'failed' : 'interrupted', text))
  return true
}

/**
 * Builds a run from what is known here, with null for times and data that only the service could
 * tell. The session id is empty if the stream broke before any was adopted.
 */
function localRun(id: string, question: string, status: RunStatus, errorMessage: string): AgentRun {
  const none = { responseData: null, startedAt: null, completedAt: null, cancelledAt: null }
  const run = { id, question, status, errorMessage, sessionId: agentState().sessionId ?? '', module: 'general' }
  const label = runStatusLabel(status)
  const now = new Date().toISOString()
  return { ...none, ...run, mode: 'agent', surface: 'copilot', statusLabel: label, errorCode: null, createdAt: now }
}

/**
 * Clearing sending right after the abort matters: the aborted request rejects only later, and
 * sendMessage then finds that the run is no longer its own and leaves the flags alone.
 */
export function startNewConversation(): void {
  sending?.stop.abort()
  sending = undefined
  setAgentStreamActive(false)
  leaveConversation()
}

/** Also before the first word has come: the run has borne the key of its question from the start. */
export async function cancelActiveRun(): Promise<void> {
  // Held in a constant because sending can change while the service is being asked.
  const active = sending
  if (!active) return
  await cancelRun(active.runId).catch((error: unknown) => {
    // Any other failure is passed on before the abort below, so the answer keeps streaming when
    // the run could not be cancelled.
    if (failureFrom(error).status !== 404) throw error
    // Not stored yet; it may be in the next moment.
    setTimeout(() => void cancelRun(active.runId).catch(() => {}), 1000)
  })
  // Last, so that the service is told first. The abort makes breakOff end the message as stopped.
  active.stop.abort()
}

export async function cancelRun(id: string): Promise<void> {
  const begun = agentVersion()
  try {
    const { run } = await call(agentRuns.cancel, { params: { id } })
    if (begun === agentVersion()) upsertRun(normalizeAgentRun(run))
  } catch (error) {
    // It ended a moment before: then its answer is what was wanted.
    if (failureFrom(error).code !== 'AGENT_RUN_ENDED') throw error
    // Fetches the finished run and puts its answer into the messages.
    await resumeRun(id)
  }
}

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

/** Follows a run for a while; null when its conversation is no longer open. */
export async function resumeRun(id: string): Promise<AgentRun | null> {
  const begun = agentVersion()
  let run: ServerRun | undefined
  // Five looks with 1.5 seconds after each live one, so about 7.5 seconds plus the requests. A run
  // still live after that is returned as it is, without a message.
  for (let polls = 0; polls < 5; polls += 1) {
    run = (await call(agentRuns.one, { params: { id } })).run
    if (begun !== agentVersion()) return null
    upsertRun(normalizeAgentRun(run))
    if (!isLiveRun(run)) break
    await pause(1500)
  }
  // Asked again because the conversation may have been left during the last pause.
  if (!run || begun !== agentVersion()) return null
  const message = isLiveRun(run) ? undefined : assistantMessageFromRun(run)
  if (message) {
    const { messages } = agentState()
    // The streamed message of this run is updated if it is there; otherwise the answer is
    // appended, so it never appears twice.
    if (messages.some(({ role, run_id }) => role === 'assistant' && run_id === id)) changeMessage(id, () => message)
    else setAgentState({ messages: [...messages, message] })
  }
  if (run.status === 'completed') {
    // Only completed runs leave the list; those that failed or were cancelled remain in it.
    setAgentState(({ pendingRuns }) => ({ pendingRuns: pendingRuns.filter((other) => other.id !== id) }))
  }
  return normalizeAgentRun(run)
}

/**
 * Counts the looks at each run for as long as the page lives, and is not reset when a conversation
 * is opened again.
 */
const attempts = new Map<string, number>()
/**
 * Runs being followed right now. recoverRuns is called from several places, and without this set
 * each call would start another poll of the same run.
 */
const recovering = new Set<string>()

/** Looks after what is still under way, forty times at most; a failed look counts and the next one comes all the same. */
export function recoverRuns(): void {
  if (sending) return
  // One look is a whole resumeRun of up to five polls. Forty of them make at most 200 requests, or
  // about five minutes of pauses.
  for (const { id } of agentState().pendingRuns.filter(isLiveRun)) {
    const count = attempts.get(id) ?? 0
    if (recovering.has(id) || count >= 40) continue
    attempts.set(id, count + 1)
    recovering.add(id)
    resumeRun(id)
      .catch(async (error: unknown) => {
        console.warn('[Agent Chat] Automatic run recovery failed:', error)
        // Holds back the next look, which would otherwise follow a failed request immediately.
        await pause(1500)
      })
      .finally(() => {
        // Has to come before recoverRuns, which would skip the run as still being followed.
        recovering.delete(id)
        recoverRuns()
      })
  }
}

/**
 * Marks the plan as pending while the service decides, then shows the plan that comes back. A
 * failure still reaches the caller.
 */
async function decide(id: string, action: 'confirm' | 'cancel'): Promise<void> {
  setAgentState({ pendingActionPlanId: id })
  try {
    const { action_plan: plan } = await call(actionPlans[action], { params: { id } })
    showPlan(plan)
    // Tools of all areas write, so everything on the screen is read anew.
    if (plan.status === 'completed') void queryClient.invalidateQueries()
  } catch (error) {
    // A refusal can carry the plan as it now stands. It is shown only if it is the plan that was
    // asked about.
    const plan = actionPlanFromToolResult(error)
    if (plan?.id === id) showPlan(plan)
    throw error
  } finally {
    // Another plan may have been marked in the meantime, and its mark must stay.
    if (agentState().pendingActionPlanId === id) setAgentState({ pendingActionPlanId: null })
  }
}
export const confirmActionPlan = (id: string): Promise<void> => decide(id, 'confirm')
export const cancelActionPlan = (id: string): Promise<void> => decide(id, 'cancel')

/**
 * True only once the history of the wanted chat is in place; false when loading failed or another
 * switch overtook it.
 */
export async function switchToSession(sessionId: string, chatId?: string): Promise<boolean> {
  const now = agentState()
  // Without a chatId any open chat of the session will do. A history that failed or is still
  // loading is fetched anew.
  if (now.sessionId === sessionId && (!chatId || now.chatId === chatId) && now.history === 'ready') return true
  startNewConversation()
  setAgentState({ sessionId, chatId: chatId ?? null, history: 'loading' })
  // Taken after the old conversation was left; a value from before would make this very load look
  // outdated.
  const begun = agentVersion()
  try {
    const { session } = await call(agentSessions.one, { params: { id: sessionId }, query: { chat: chatId } })
    if (begun !== agentVersion()) return false
    setAgentState({
      chatId: session.chatId,
      chats: session.chats,
      forkOrigin: session.forkOrigin,
      messages: session.messagesHistory,
      pendingRuns: session.pending_runs.map(normalizeAgentRun),
      lastRunId: session.last_run_id,
      history: 'ready',
    })
    recoverRuns()
    return true
  } catch (error) {
    console.error('[Agent Chat] Error loading session history:', error)
    if (begun === agentVersion()) setAgentState({ history: 'failed' })
    return false
  }
}

/**
 * Request ids of forks that have not yet succeeded. Trying again after a failure sends the same
 * id, so the service can tell a repetition from a second wish.
 */
const branchIds = new Map<string, string>()

async function fork(retried?: string) {
  const { sessionId, chatId } = agentState()
  if (!sessionId || !chatId) throw new Error('请先同步并选择要创建分支的聊天')
  // A plain fork and a retry have different keys: JSON writes the undefined run as null, as in
  // ["s","c",null].
  const key = JSON.stringify([sessionId, chatId, retried])
  const request_id = branchIds.get(key) ?? crypto.randomUUID()
  branchIds.set(key, request_id)
  const body = { version: 1, chat_id: chatId, request_id, ...(retried && { retry_run_id: retried }) } as const
  const branch = await call(agentSessions.fork, { params: { id: sessionId }, body })
  // Once the branch exists, the next fork of the same chat gets a new id.
  branchIds.delete(key)
  const isOpen = await switchToSession(branch.session.id, branch.session.chatId)
  if (!isOpen) throw new Error('分支已保存，但历史加载失败；请从会话列表打开分支')
  return branch
}

export const forkConversation = async () => (await fork()).session

/** The question comes back into the composer, in a branch that holds what was said before it. */
export async function retryRun(id: string): Promise<void> {
  const { retry_draft: draft } = await fork(id)
  // The draft must name the run that was retried, or a different question would land in the
  // composer. By now the branch is open, so the text goes into its draft.
  if (draft?.run_id !== id) throw new Error('重试草稿缺少执行来源，请重试')
  setComposerDraft(draft.question)
}

export async function createChat(): Promise<void> {
  const { sessionId } = agentState()
  if (!sessionId) throw new Error('请先创建云端会话')
  const { chat } = await call(agentSessions.addChat, { params: { id: sessionId } })
  await switchToSession(sessionId, chat.id)
}

export async function updateChat(chat: string, patch: { status?: 'active' | 'closed'; title?: string }): Promise<void> {
  const { sessionId, chatId } = agentState()
  if (!sessionId) throw new Error('请先同步云端会话')
  const { chats } = await call(agentSessions.updateChat, { params: { id: sessionId, chat }, body: patch })
  // The list belongs to the session that was open at the call, and must not replace that of
  // another.
  if (agentState().sessionId !== sessionId) return
  setAgentState({ chats })
  if (patch.status === 'active') await switchToSession(sessionId, chat)
  // Closing the open chat moves on to the first active one. If none is left, no chat is passed and
  // switchToSession returns at once when the history is ready, so the closed chat stays open and
  // sendMessage refuses questions.
  if (patch.status === 'closed' && chat === chatId) {
    await switchToSession(sessionId, chats.find(({ status }) => status === 'active')?.id)
  }
}
