/*
 * Exercises local runs through the functions the chat page uses, with the desktop bridge replaced
 * by a single mock and the service by canned responses. A prompt sent to the mock is admitted at
 * once, then parked in `prompts` until the test answers it. A test can therefore look at the state
 * while a run is under way, open another conversation, and only then choose the outcome. The setup
 * before each test puts the mock, the storage and the agent status back to a working state.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

/**
 * Has to run ahead of the imports: runs.ts decides at its top level whether to follow the scope
 * and start its timer, so a bridge set up later would go unnoticed.
 */
const invoke = vi.hoisted(() => {
  const called = vi.fn()
  // Both are read when the page loads.
  window.zelmoraDesktop = { invoke: called }
  vi.stubEnv('VITE_LOCAL_EXECUTOR_PERCENTAGE', '100')
  return called
})

import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { storeTokens } from '#client/core/request/tokens.ts'
import { accessToken, json, serve } from '#client/core/testing/service.ts'
import type { LocalRunRequest, LocalRunResult } from '#domain/agent/local/desktop.ts'
import { startNewConversation, switchToSession, updateChat } from '../conversations/chats.ts'
import { cancelActiveRun } from '../conversations/send.ts'
import { sendMessageForSurface, setAgentSource } from '../page/surroundings.ts'
import { agentState, openFor } from '../state/state.ts'
import { isAwaitingSync } from './run-registry.ts'
import { syncLocalRuns, useLocalRuns } from './runs.ts'
import { readLocalSessions } from './sessions.ts'

const scope = { userId: '11111111-1111-4111-8111-111111111111', workspaceId: '22222222-2222-4222-8222-222222222222' }
const sessionId = '33333333-3333-4333-8333-333333333333'
const chatId = '44444444-4444-4444-8444-444444444444'
const ready = { phase: 'ready', port: 4096, pid: 7, restartCount: 0 }

/** What the agent here is asked, each to be answered when the test says so. */
const prompts: { request: LocalRunRequest; answer: (result: Partial<LocalRunResult>) => void }[] = []
/**
 * Serves both as the base of a prompt's answer and as the service's reply to a retry.
 */
const isOver = (run: object) => ({ ...run, status: 'completed' as const, persisted: true })
let status: object = ready
let retried: (result: LocalRunResult) => LocalRunResult

beforeEach(() => {
  localStorage.clear()
  prompts.length = 0
  status = ready
  retried = isOver as typeof retried
  storeTokens(accessToken(scope.userId))
  storeWorkspaceId(scope.workspaceId)
  serve({ [`GET /api/agent/sessions/${sessionId}`]: () => json({ session: stored }) })
  invoke.mockReset()
  // Stands in for the whole bridge by command name; whatever is not matched by the checks on
  // `command` is treated as a prompt.
  invoke.mockImplementation(async (command: string, { onEvent, request }) => {
    if (command === 'opencode_status') return status
    if (command === 'opencode_prompt_cancel') {
      // The prompt is answered before the cancel reports success, so the run's result arrives
      // while its cancel is still pending. The registry waits for that cancel before it settles
      // the final status.
      prompts.at(-1)?.answer({ status: 'cancelled', answer: undefined })
      return true
    }
    if (command === 'opencode_native_outcome_retry') return retried(request.result)
    const ids = { runId: request.idempotencyKey, sessionId, chatId, jurisdiction: 'CN' as const }
    // Admission is reported before the prompt is listed, so once `isAsked` passes, the page
    // already has the ids of the session and chat.
    onEvent({ type: 'admitted', ...ids })
    return new Promise((done) => {
      // What the test passes is spread last and so wins over the defaults: completed, persisted
      // and an empty answer.
      const answer = (result: Partial<LocalRunResult>) => done({ ...isOver(ids), answer: '', ...result })
      prompts.push({ request, answer })
    })
  })
  // `presentScope` in runs.ts takes the user id from the part of `person` before the colon.
  openFor({ person: `${scope.userId}:${scope.workspaceId}`, workspaceId: scope.workspaceId, siteKey: 'cn' })
  setAgentSource('local')
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  vi.restoreAllMocks()
})

const question = { role: 'user', content: '有哪些合同？', module: 'general', timestamp: '' }
const stored = {
  id: sessionId,
  chatId,
  forkOrigin: null,
  chats: [{ id: chatId, title: null, status: 'active' }],
  messagesHistory: [question],
  pending_runs: [],
  last_run_id: null,
}
const ask = (text: string) => sendMessageForSurface('workspace', { question: text })
const isAsked = (times: number) => vi.waitFor(() => expect(prompts).toHaveLength(times))
const shown = () => agentState().messages.map(({ content }) => content)

it('answers in the same conversation, with the plan to confirm, and goes on with the same agent', async () => {
  const first = ask('有哪些合同？')
  await isAsked(1)
  expect(agentState()).toMatchObject({ sessionId, chatId, isLoading: true, activeRunId: prompts[0]?.request.requestId })
  prompts[0]?.answer({ answer: '两份。', nativeSessionId: 'native' })
  expect(await first).toBe(true)
  const second = ask('付第一份')
  await isAsked(2)
  // The native session id came with the first answer and returns here because both questions share
  // one `Known` object in runs.ts.
  expect(prompts[1]?.request).toMatchObject({ ...scope, sessionId, chatId, nativeSessionId: 'native', mode: 'agent' })
  expect(prompts[1]?.request.localSessionId).toBe(prompts[0]?.request.localSessionId)
  prompts[1]?.answer({ answer: JSON.stringify({ action_plan: { id: 'p' } }) })
  await second
  expect(shown()).toEqual(['有哪些合同？', '两份。', '付第一份', '已生成业务操作计划，请确认后执行。'])
  expect(agentState().messages.at(-1)?.actionPlan?.id).toBe('p')
  expect(readLocalSessions(scope)).toMatchObject([{ cloudSessionId: sessionId, totalTurns: 2 }])
})

// Either condition is enough to refuse: the wrong phase, or a ready phase with neither a pid nor a
// connection.
it.each([
  { ...ready, phase: 'stopped' },
  { ...ready, pid: null },
])('gives the question back when the agent isn’t running: %j', async (present) => {
  status = present
  expect(await ask('你好')).toBe(false)
  expect(agentState().error?.message).toBe('本地执行端不可用，请启动本地执行端后重试')
  // The check comes before the question is shown, so there is nothing to take back and no prompt
  // was sent.
  expect([shown(), prompts]).toEqual([[], []])
})

it('shows an answer that the service couldn’t store yet, and has it stored later, but not after its time', async () => {
  const late = { persisted: false, leaseExpiresAt: '2999-01-01T00:00:00Z' }
  const asked = ask('你好')
  await isAsked(1)
  // Set before the prompt is answered, because the end of the run notifies the registry's
  // listeners, which start a sync straight away.
  retried = () => {
    throw new Error('offline')
  }
  prompts[0]?.answer({ answer: '好的', ...late })
  await asked
  expect(shown()).toEqual(['你好', '好的'])
  expect(agentState().error?.message).toBe('本地运行已结束，但统一会话回执尚未确认')
  expect(useLocalRuns.getState().filter(isAwaitingSync)).toHaveLength(1)
  await expect(updateChat(chatId, { status: 'closed' })).rejects.toThrow('尚未同步的本地结果')
  retried = isOver as typeof retried
  await syncLocalRuns()
  expect(useLocalRuns.getState().filter(isAwaitingSync)).toEqual([])

  const lapsed = ask('再问')
  await isAsked(2)
  // With its lease in the past the outcome no longer counts as awaiting sync, so no retry is made
  // and the chat may be closed.
  prompts[1]?.answer({ answer: '好的', ...late, leaseExpiresAt: '2020-01-01T00:00:00Z' })
  await lapsed
  // Forgets the calls made so far but keeps the implementation, so the check below sees only what
  // the sync does.
  invoke.mockClear()
  await syncLocalRuns()
  expect(invoke).not.toHaveBeenCalled()
  const sent = serve({
    [`PATCH /api/agent/sessions/${sessionId}/chats/${chatId}`]: () => json({ chats: stored.chats }),
  })
  await updateChat(chatId, { status: 'closed' })
  expect(sent).not.toHaveLength(0)
})

it('goes on while another conversation is open, and is followed again on return', async () => {
  const asked = ask('有哪些合同？')
  await isAsked(1)
  startNewConversation()
  expect(agentState()).toMatchObject({ messages: [], isLoading: false })
  await switchToSession(sessionId, chatId)
  expect(agentState()).toMatchObject({ isLoading: true, activeRunId: prompts[0]?.request.requestId })
  await expect(updateChat(chatId, { status: 'closed' })).rejects.toThrow('仍有本地任务运行')
  startNewConversation()
  const other = ask('另一个')
  await isAsked(2)
  // The first run ends while the second is followed. Its answer must not reach the screen, where
  // the empty text is the second run's waiting message.
  prompts[0]?.answer({ answer: '两份。' })
  await asked
  expect(shown()).toEqual(['另一个', ''])
  await cancelActiveRun()
  await other
  expect(shown()).toEqual(['另一个', '本地运行已停止'])
  expect(agentState()).toMatchObject({ isLoading: false, activeRunId: null })
})

it('shows an answer also where the storage is full', async () => {
  // Failures to store end as warnings in `persist` and `remember`, so they must neither fail the
  // run nor set an error.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  const asked = ask('你好')
  await isAsked(1)
  prompts[0]?.answer({ answer: '好的' })
  await asked
  expect(shown()).toEqual(['你好', '好的'])
  expect(agentState().error).toBeNull()
})
