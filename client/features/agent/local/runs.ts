/*
 * Takes a question to the agent on this machine and brings its answer into the open conversation.
 * `askLocally` checks that the agent is ready and the chat free, then `run` shows a waiting
 * message, starts the run in the registry and later fills that message by its run id. A run goes
 * on when its conversation is left; only the run whose id is `activeRunId` may change what is
 * shown. Outcomes that the service has not stored are sent again on registry changes, on a timer
 * and when the browser comes back online.
 */
import { create } from 'zustand'
import { setAgentStreamActive } from '#client/core/agent-activity.ts'
import { refresh } from '#client/core/cache/client.ts'
import {
  cancelOpenCodePrompt,
  currentOpenCodeConnection,
  getOpenCodeStatus,
  isLocalHarnessAvailable,
  openCodePrompt,
  retryNativeOutcome,
} from '#client/core/native/local-executor.ts'
import { isLocalExecutorRolloutEnabled } from '#client/core/platform/rollout.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { readStored, writeStored } from '#client/core/storage.ts'
import type { AgentMessage, AgentMode } from '#domain/agent/conversations/records.ts'
import { messageFieldsFromEnvelope, parseToolEnvelope } from '#domain/agent/envelope.ts'
import type { LocalRunResult } from '#domain/agent/local/desktop.ts'
import { adopt, agentState, changeMessage, openConversation, setAgentState, useAgentState } from '../state/state.ts'
import { isAwaitingSync, isUnderWay, type LocalRunRecord, LocalRunRegistryCache } from './run-registry.ts'
import type { AgentScope } from './scope.ts'
import { appendLocalTurn, findLocalSession } from './sessions.ts'

const registries = new LocalRunRegistryCache({ getItem: readStored, setItem: writeStored })

/** The runs on this machine of the person and company whose conversation is open. */
export const useLocalRuns = create<LocalRunRecord[]>(() => [])

/**
 * Null unless both ids are there. With a `person` of "u:w" the user id is "u"; the workspace id is
 * read from its own field, not from the second half.
 */
function presentScope(): AgentScope | null {
  const { scope } = agentState()
  const [userId] = scope?.person.split(':') ?? []
  return userId && scope?.workspaceId ? { userId, workspaceId: scope.workspaceId } : null
}

/** What was said in a conversation that stands on this machine alone; its turns have no runs to be known by. */
export const localMessages = (id: string): AgentMessage[] | undefined =>
  findLocalSession(presentScope(), id)?.messages.map((message, place) => ({
    run_id: `${id} ${Math.floor(place / 2)}`,
    ...message,
  }))

let stopListening = () => {}
/**
 * Moves the subscription to the registry of the present scope. The old one is stopped first, so
 * that runs still going for the former scope can't overwrite the list now shown. Without a scope
 * the cache gives its unscoped registry, which has no storage key and is never written.
 */
function followScope(): void {
  const scope = presentScope()
  stopListening()
  // The key holds the scope as JSON, such as {"userId":"u","workspaceId":"w"}, so it depends on
  // the order of the properties in `presentScope`. Another order would leave the stored runs
  // unfound.
  const registry = registries.activate(scope && `zelm_opencode_runs_v2:${JSON.stringify(scope)}`)
  // The `true` replaces the state. Without it zustand would merge the array into a plain object,
  // and `filter` and `find` would be gone.
  const show = () => useLocalRuns.setState(registry.list(), true)
  stopListening = registry.subscribe(() => {
    show()
    // This can't go round endlessly on failure: a failed retry changes no record and so notifies
    // nobody.
    void syncLocalRuns()
  })
  show()
  void syncLocalRuns()
}

const syncEvery = 30_000
if (isLocalHarnessAvailable()) {
  followScope()
  // Scopes are compared by reference, so changes to other parts of the state don't subscribe anew.
  useAgentState.subscribe(({ scope }, before) => scope !== before.scope && followScope())
  setInterval(() => void syncLocalRuns(), syncEvery)
  window.addEventListener('online', () => void syncLocalRuns())
}

/**
 * Ids of the runs whose outcome is on its way. The timer, the `online` event and registry changes
 * can start passes that overlap, and this keeps two of them from sending the same outcome at the
 * same time.
 */
const beingSent = new Set<string>()

/** Has the service take the outcomes that it couldn't take before, while it still does. */
export async function syncLocalRuns(): Promise<void> {
  const scope = presentScope()
  if (!scope) return
  const registry = registries.active
  for (const { id, result, workspaceKey } of registry.list().filter(isAwaitingSync)) {
    if (!result || beingSent.has(id) || workspaceKey !== scope.workspaceId) continue
    beingSent.add(id)
    // The scope may change while the service answers. Holding the registry keeps it from being
    // trimmed, so that the receipt lands in the one that is still in use.
    const release = registries.retain(registry)
    try {
      const stored = await retryNativeOutcome(scope.userId, scope.workspaceId, result)
      // The status is taken from the stored result, so the record follows the service even if its
      // status differs from the local one.
      registry.replaceTerminalResult(id, stored, stored.status)
      void refresh(['agent-sessions'])
    } catch {
      // The next pass tries again.
    } finally {
      beingSent.delete(id)
      release()
    }
  }
}

/**
 * A null session id matches no run, since a run's session id is a string from the start; before
 * admission it begins with "local:".
 */
const isOfChat =
  (sessionId: string | null, chatId: string | null) =>
  (run: LocalRunRecord): boolean =>
    run.sessionId === sessionId && run.chatId === chatId

/** Why a chat has to stay open for what this machine does for it. */
export function reasonToKeepChat(sessionId: string, chatId: string): string | undefined {
  const runs = useLocalRuns.getState().filter(isOfChat(sessionId, chatId))
  if (runs.some(isUnderWay)) return '此聊天仍有本地任务运行，请先停止或等待完成'
  return runs.some(isAwaitingSync) ? '此聊天有尚未同步的本地结果，请先完成同步' : undefined
}

/** Shows a run again that went on while another conversation was open. */
export function followLocalRun(): void {
  const { sessionId, chatId } = agentState()
  const run = useLocalRuns.getState().find((one) => isUnderWay(one) && isOfChat(sessionId, chatId)(one))
  // No question is passed, so only the waiting message is added.
  if (run) showUnderWay(run.id, [])
}

export const isFollowedLocally = (): boolean => {
  const { activeRunId } = agentState()
  return activeRunId !== null && registries.active.get(activeRunId) !== null
}

export async function cancelLocalRun(): Promise<void> {
  const id = agentState().activeRunId ?? ''
  const registry = registries.active
  // False can also mean that the run is unknown or has already ended. The record is therefore read
  // again, and only a run still under way counts as a failed stop.
  const isStopped = await registry.cancel(id)
  const run = registry.get(id)
  if (!isStopped && run && isUnderWay(run)) throw notPossible('本地执行端尚未确认停止，请重试')
}

function showUnderWay(runId: string, asked: AgentMessage[]): void {
  const waiting: AgentMessage = {
    role: 'assistant',
    content: '',
    module: 'local-opencode',
    timestamp: new Date().toISOString(),
    run_id: runId,
  }
  // The waiting message carries the run id, by which `changeMessage` finds it later. The same id
  // is taken out of `pendingRuns`, so the run isn't listed both as pending and as active.
  setAgentState(({ messages, pendingRuns }) => ({
    messages: [...messages, ...asked, waiting],
    pendingRuns: pendingRuns.filter(({ id }) => id !== runId),
    isLoading: true,
    isStreaming: true,
    activeRunId: runId,
    lastRunId: runId,
    error: null,
  }))
}

async function isExecutorReady({ workspaceId }: AgentScope): Promise<boolean> {
  if (!isLocalHarnessAvailable() || !isLocalExecutorRolloutEnabled(workspaceId)) return false
  // A status call that fails counts as not ready, so the person gets the ordinary refusal.
  const status = await getOpenCodeStatus().catch(() => null)
  return status?.phase === 'ready' && (currentOpenCodeConnection() !== null || status.pid !== null)
}

/** Under which the agent here knows a conversation; forgotten when it is left, unless the service has stored a turn. */
interface Known {
  localSessionId: string
  nativeSessionId?: string
}
/**
 * Keyed by the signal of the open conversation, so an entry can be collected together with its
 * signal and needs no clearing.
 */
const conversations = new WeakMap<AbortSignal, Known>()

/**
 * Looks first at what this visit already uses, then for a stored conversation with the same
 * service ids, and only then makes a new id. Later calls return the same object, into which `run`
 * writes the native session id; a copy would lose it for the next question.
 */
function knownAs(scope: AgentScope): Known {
  const { sessionId, chatId } = agentState()
  const left = openConversation()
  const known =
    conversations.get(left) ??
    ((sessionId && findLocalSession(scope, sessionId, chatId)) || { localSessionId: crypto.randomUUID() })
  conversations.set(left, known)
  return known
}

/** Asks the agent on this machine. Answers whether the question was taken, once it has been answered. */
export async function askLocally(question: string, mode: AgentMode): Promise<boolean> {
  const scope = presentScope()
  const left = openConversation()
  const isReady = scope && (await isExecutorReady(scope))
  // The person may have left the conversation during the wait. The state is read only after this,
  // so the ids and `isLoading` are current.
  if (left.aborted) return false
  const { sessionId, chatId, isLoading } = agentState()
  // `isLoading` tells only of what is shown; a run of this chat can also be under way without
  // being followed.
  const isBusy = useLocalRuns.getState().some((run) => isUnderWay(run) && isOfChat(sessionId, chatId)(run))
  if (!scope || !isReady || isLoading || isBusy) {
    const reason = isBusy ? '此聊天的本地任务尚未结束，请等待完成或停止' : '本地执行端不可用，请启动本地执行端后重试'
    setAgentState({ error: notPossible(reason) })
    return false
  }
  return run({ scope, question, mode, sessionId, chatId, left, known: knownAs(scope) })
}

/**
 * Settled once per question, because by the time the answer comes the open conversation may be
 * another one.
 */
interface Asking {
  scope: AgentScope
  question: string
  mode: AgentMode
  sessionId: string | null
  chatId: string | null
  left: AbortSignal
  known: Known
}

async function run({ scope, question, mode, sessionId, chatId, left, known }: Asking): Promise<boolean> {
  // One id for the request here, the run in the service and its messages.
  const id = crypto.randomUUID()
  const registry = registries.active
  // Held until the turn has been remembered, as an ended run alone no longer keeps its registry
  // from being trimmed.
  const release = registries.retain(registry)
  const isFollowed = () => agentState().activeRunId === id
  let isAdmitted = false
  showUnderWay(id, [
    { role: 'user', content: question, module: 'general', timestamp: new Date().toISOString(), run_id: id },
  ])
  setAgentStreamActive(true)
  try {
    const record = await registry.start({
      id,
      sessionId: sessionId ?? `local:${known.localSessionId}`,
      chatId: chatId ?? undefined,
      workspaceKey: scope.workspaceId,
      cancel: () => cancelOpenCodePrompt(id),
      // Without this a result that says "failed" would be recorded as completed. Cancelled results
      // are kept as well: otherwise `record.result` would be null after a stop, and the stop would
      // be shown as an error.
      classifyResult: ({ status }) => status,
      retainCancelledResult: true,
      execute: () => {
        const { workspaceDirectory } = currentOpenCodeConnection() ?? {}
        const request = {
          requestId: id,
          ...scope,
          ...known,
          ...(workspaceDirectory && { workspaceDirectory }),
          ...(sessionId && { sessionId }),
          ...(chatId && { chatId }),
          idempotencyKey: id,
          question,
          module: 'general' as const,
          mode,
        }
        return openCodePrompt(request, (admission) => {
          isAdmitted = true
          // Throws if the ids don't fit the run, for instance when the service names another
          // session than the one asked for.
          registry.bindAdmission(id, { ...admission, workspaceKey: scope.workspaceId })
          // If the conversation has been left, the one now open must not take over these ids.
          if (!left.aborted) adopt({ sessionId: admission.sessionId, chatId: admission.chatId })
        })
      },
    })
    // `start` resolves even when the agent's call failed, with a null result and the message in
    // `error`. Throwing it here brings both kinds of failure to the same `catch`.
    if (!record.result) throw new Error(record.error ?? '本地 Agent 未返回统一运行结果')
    if (record.result.nativeSessionId) known.nativeSessionId = record.result.nativeSessionId
    const answer = answerOf(record.result)
    if (isFollowed()) show(id, record.result, answer)
    // Also done for a run that is no longer followed, so its turn isn't lost from this machine; an
    // outcome the service hasn't stored is left out.
    if (record.result.persisted) remember({ scope, question, known }, record.result, answer)
  } catch (error) {
    const reason = error instanceof Error && error.message ? error.message : '本地 Harness 请求失败'
    if (isFollowed()) changeMessage(id, () => ({ content: `本地 Agent：${reason}`, module: 'local-opencode-error' }))
  } finally {
    release()
    setAgentStreamActive(false)
    // Checked once more, so that a run ending in the background doesn't clear the loading state of
    // another.
    if (isFollowed()) setAgentState({ isLoading: false, isStreaming: false, activeRunId: null })
    void refresh(['agent-sessions'])
  }
  // True from admission on, even if the run failed later; false means that the question was never
  // admitted.
  return isAdmitted
}

type Answer = Pick<AgentMessage, 'content' | 'module'> & Partial<AgentMessage>

function answerOf({ status, answer, intent, error }: LocalRunResult): Answer {
  if (status === 'cancelled') return { content: '本地运行已停止', module: 'cancelled' }
  if (status === 'failed') {
    return { content: error || '本地运行失败，请检查本地执行端后重试', module: 'local-opencode-error' }
  }
  if (answer === undefined) throw new Error('本地 Agent 完成回执缺少回答')
  const { content, envelope } = parseToolEnvelope(answer)
  // The envelope's fields are spread last and win over those before them.
  return { content, module: 'general', ...(intent && { intent }), ...messageFieldsFromEnvelope(envelope) }
}

function show(id: string, { status, persisted, error }: LocalRunResult, answer: Answer): void {
  changeMessage(id, () => answer)
  // A failure takes precedence. An answer that merely wasn't stored stays visible, with the error
  // beside it.
  if (status === 'failed') setAgentState({ error: notPossible(answer.content) })
  else if (!persisted) setAgentState({ error: notPossible(error || '本地运行已结束，但统一会话回执尚未确认') })
}

function remember(
  { scope, question, known }: Pick<Asking, 'scope' | 'question' | 'known'>,
  { sessionId, chatId, nativeSessionId }: LocalRunResult,
  { content, module: _, ...assistantData }: Answer,
): void {
  const { localSessionId } = known
  const ids = { localSessionId, cloudSessionId: sessionId, cloudChatId: chatId, nativeSessionId }
  try {
    appendLocalTurn({ scope, question, answer: content, module: 'general', assistantData, ...ids })
  } catch (error) {
    // The service has the answer, and the person sees it.
    console.warn('[Agent Chat] The local conversation could not be stored:', error)
  }
}
