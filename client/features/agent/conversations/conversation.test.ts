/*
 * Tests a conversation from the question to the stored answer, against a service made up of the
 * replies given to serve(). The tests call the same functions as the screens would and then read
 * the shared agent state, so nothing is rendered. Replies that differ from one request to the next
 * stand in arrays and are taken with shift(), which makes their order the order of the requests.
 * Streamed answers are fed by hand, and vi.waitFor gives the reader time to take the frames in.
 * beforeEach opens the state for one person and workspace, from which each test starts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { queryClient } from '#client/core/cache/client.ts'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { json, serve } from '#client/core/testing/service.ts'
import { setWorkspaceScope } from '#client/core/workspace/scope.ts'
import type { AgentChat, AgentMessage, ServerRun } from '#domain/agent/conversations/records.ts'
import type { AgentStreamEvent } from '#domain/agent/conversations/stream.ts'
import type { StoredFile } from '#domain/files.ts'
import { selectSkillForNextRun, sendMessageForSurface, setPageContext } from '../page/surroundings.ts'
import { confirmActionPlan } from '../plans/decide-plan.ts'
import { agentState, changeDraft, draftIn, openFor, setAgentState } from '../state/state.ts'
import { retryRun, switchToSession, updateChat, withOwn } from './chats.ts'
import { recoverRuns, resumeRun } from './runs.ts'
import { cancelActiveRun } from './send.ts'

/**
 * 'broken' is no event of the service; it tells the helper below to let the connection fail.
 */
type Frame = AgentStreamEvent | { type: 'broken' }

/** An answer that comes frame by frame, as the test lets it. */
function streamed() {
  let stream: ReadableStreamDefaultController<Uint8Array> | undefined
  const body = new ReadableStream<Uint8Array>({
    // The constructor calls start synchronously, so `stream` is set before say can be used.
    start: (controller) => {
      stream = controller
    },
  })
  const say = (...frames: Frame[]) => {
    for (const frame of frames) {
      // An errored stream throws away chunks that nobody has read yet. A test that needs earlier
      // frames to count must wait for their effect before it says 'broken'.
      if ('type' in frame && frame.type === 'broken') stream?.error(new TypeError('network error'))
      else stream?.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(frame)}\n\n`))
    }
  }
  const response = new Response(body, { headers: { 'content-type': 'text/event-stream' } })
  return { response, say }
}

const place = { session_id: 's', chat_id: 'c' }
const named: Frame = { type: 'metadata', ...place }
/**
 * A run as the service reports it, still under way and without an answer; `more` overrides single
 * fields, such as the status and response_data of one that has ended.
 */
const run = (id: string, more: Partial<ServerRun> = {}): ServerRun => ({
  id,
  ...place,
  question: '余额？',
  module: 'general',
  mode: 'ask',
  surface: 'copilot',
  status: 'running',
  response_data: null,
  error_code: null,
  error_message: null,
  created_at: '',
  started_at: null,
  completed_at: null,
  cancelled_at: null,
  ...more,
})
const ask = (question: string, more: object = {}) => sendMessageForSurface('copilot', { question, ...more })
/**
 * Role and text in one string each, so that one comparison checks content, order and number of the
 * messages.
 */
const shown = () => agentState().messages.map(({ role, content }) => `${role}: ${content}`)
const file: StoredFile = { url: '/uploads/a', fileId: 'f', sha256: 'x', name: 'a.pdf', mimeType: '', sizeBytes: 1 }
/**
 * Rejects as fetch does when no response comes at all, which leaves open whether the request
 * arrived. A refusal is a json() reply with an error status instead.
 */
const network = () => Promise.reject(new TypeError('Failed to fetch'))

/** The next question is asked under this id. */
const nextRun = (id: string) =>
  vi.spyOn(crypto, 'randomUUID').mockReturnValueOnce(id as ReturnType<typeof crypto.randomUUID>)

beforeEach(() => {
  storeWorkspaceId('w')
  openFor({ person: 'u:w', workspaceId: 'w', siteKey: 'hk' })
  // Several tests provoke failures that are logged, as a failed load in chats.ts is; the spies
  // keep them out of the test output.
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => {
  // Some tests switch to fake timers; going back here keeps the next one from waiting on a clock
  // that nobody moves.
  vi.useRealTimers()
  vi.restoreAllMocks()
  queryClient.clear()
})

it('shows an answer as it arises, and asks the next question in the same chat', async () => {
  const answers = [streamed(), streamed()]
  const sent = serve({ 'POST /api/agent/chat/stream': () => (answers.shift() as ReturnType<typeof streamed>).response })
  // Taken out before the first request shifts the array, so `say` feeds the first answer. The
  // second stream stays silent.
  const [{ say }] = answers as [ReturnType<typeof streamed>]
  setPageContext({ routeKey: 'accounts', kind: 'read_only', capabilities: [], actions: [], followCurrentTab: true })
  const first = ask('余额？')
  // Typed after the question was sent but before the service has named the conversation, so it is
  // stored without a session id and must move along once the name comes.
  changeDraft({ text: '还有', attachments: [file] })
  say(named, { type: 'progress', message: '正在查询' })
  // The progress text stands in for the answer until the first piece of content takes its place;
  // the pieces after that are joined, '3' and ' 元' giving '3 元'.
  await vi.waitFor(() => expect(shown()).toEqual(['user: 余额？', 'assistant: 正在查询']))
  say(
    { type: 'reasoning', reasoning: '看科目' },
    { type: 'content', content: '3' },
    { type: 'content', content: ' 元' },
  )
  await vi.waitFor(() => expect(shown()[1]).toBe('assistant: 3 元'))
  say({ type: 'sources', sources: [{ title: '总账' }] }, { type: 'done' })
  expect(await first).toBe(true)
  expect(agentState().messages[1]).toMatchObject({
    reasoning: '看科目',
    sources: [{ title: '总账' }],
    module: 'general',
  })
  expect(agentState()).toMatchObject({ isLoading: false, sessionId: 's', chatId: 'c' })
  // Typed before the conversation had a name.
  expect(draftIn(agentState())).toMatchObject({ text: '还有', attachments: [file] })

  // Not awaited, as its stream never ends. The bodies are read in the same tick, so the question
  // has to be sent before ask first gives way.
  void ask('利润？')
  const [one, two] = sent.map(({ body }) => body as Record<string, unknown>)
  expect(one).toMatchObject({
    new_conversation: true,
    page_context: { routeKey: 'accounts' },
    runtime_context: { surface: 'copilot', mode: 'ask', site_key: 'hk', workspace_id: 'w' },
    context_envelope: { enabled_slots: ['page'], reason: 'action_required' },
  })
  // The first question can't name a conversation that doesn't exist yet; the second carries the
  // ids that came with the metadata frame.
  expect(one).not.toHaveProperty('session_id')
  expect(two).toMatchObject({ ...place, new_conversation: false })
})

it('replaces what was said by the answer that the service stands for', async () => {
  const { response, say } = streamed()
  serve({ 'POST /api/agent/chat/stream': () => response })
  const asked = ask('试用期多久？')
  say(named, { type: 'reasoning', reasoning: '大概一年' }, { type: 'content', content: '先查一查。' })
  // An answer inside a metadata frame is the final wording: it replaces the streamed text instead
  // of being added to it, and the reasoning shown so far goes too.
  say({ type: 'metadata', answer: '最长六个月。' }, { type: 'done' })
  await asked
  expect(shown()).toEqual(['user: 试用期多久？', 'assistant: 最长六个月。'])
  expect(agentState().messages[1]?.reasoning).toBeFalsy()
})

it('gives back what the service refuses, with its reason and the chosen skill', async () => {
  serve({
    'POST /api/agent/chat/stream': () => json({ code: 'AI_DISABLED', message: '当前工作区已关闭 AI 功能' }, 403),
  })
  selectSkillForNextRun({ id: 'tax' })
  // False means that the question wasn't taken: its message is withdrawn, no run is left pending,
  // and the skill is chosen again for the next attempt.
  expect(await ask('余额？')).toBe(false)
  expect(agentState()).toMatchObject({ messages: [], pendingRuns: [], isLoading: false })
  expect(agentState().error?.message).toBe('当前工作区已关闭 AI 功能')
  expect(agentState().contextProfile.skills).toEqual([{ id: 'tax', source: 'cloud' }])
})

it('keeps a question whose answer broke off, and ends its progress', async () => {
  const { response, say } = streamed()
  serve({ 'POST /api/agent/chat/stream': () => response })
  const asked = ask('余额？')
  // Two messages are the question and the still empty place of its answer; from then on the state
  // also holds the id of the run.
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  // The id is made on this side, so the event has to borrow it from the state to belong to this
  // run.
  const id = agentState().activeRunId ?? ''
  const event = { agent_event_version: 1, run_id: id, sequence: 1, stage: 'processing', status: 'running' } as const
  say(named, { type: 'content', content: '3' }, event)
  // Waits until content and event have been read, since breaking the stream would discard them if
  // they were still queued.
  await vi.waitFor(() => expect(agentState().messages[1]?.structured_events).toHaveLength(1))
  say({ type: 'broken' })
  // True although the answer broke off: the question is kept as an interrupted run, and the text
  // received so far stays above the notice.
  expect(await asked).toBe(true)
  expect(shown()[1]).toBe('assistant: 3\n\n连接中断。已保存您的问题，可稍后继续。')
  expect(agentState().messages[1]?.structured_events?.at(-1)?.payload).toEqual({ connection_status: 'interrupted' })
  expect(agentState().pendingRuns).toMatchObject([
    { id, sessionId: 's', status: 'interrupted', errorCode: 'AGENT_STREAM_INTERRUPTED', surface: 'copilot' },
  ])
})

it('goes on by itself to the answer of a question whose stream broke off', async () => {
  nextRun('broken')
  const { response, say } = streamed()
  // The first look at the run fails, the second finds it still running, and those after that get
  // the completed run. Neither of the first two may end the search.
  const looks = [network, () => json({ run: run('broken') })]
  const ended = run('broken', { status: 'completed', response_data: { answer: '3 元' } })
  serve({
    'POST /api/agent/chat/stream': () => response,
    'GET /api/agent/runs/broken': () => (looks.shift() ?? (() => json({ run: ended })))() as Response,
  })
  const asked = ask('余额？')
  say(named, { type: 'broken' })
  await asked
  // Real time passes between the looks, more than the one second that waitFor allows by default.
  await vi.waitFor(() => expect(shown()).toEqual(['user: 余额？', 'assistant: 3 元']), { timeout: 10_000 })
})

it('asks once what is sent again after nobody knew whether it had arrived', async () => {
  const { response, say } = streamed()
  const answers = [network, network, () => response]
  const sent = serve({ 'POST /api/agent/chat/stream': () => (answers.shift() ?? network)() })
  // Both attempts fail without a reply, so the service may or may not have them. They are
  // different questions and need different keys.
  expect([await ask('余额？'), await ask('另一个')]).toEqual([false, false])
  // The same text as the second attempt, so it must go out under that attempt's key, by which the
  // service can tell a repetition.
  const again = ask('另一个')
  say(named, { type: 'done' })
  expect(await again).toBe(true)
  const [first, second, third] = sent
    .filter(({ method }) => method === 'POST')
    .map(({ body }) => body as { idempotency_key: string })
  expect(third?.idempotency_key).toBe(second?.idempotency_key)
  expect(second?.idempotency_key).not.toBe(first?.idempotency_key)
})

it('finds the answer to files whose way back was lost', async () => {
  // Fixes the id of the run, so that the path under which its answer is looked up is known
  // beforehand.
  nextRun('r')
  const response_data = { answer: '这是一张发票' }
  const sent = serve({
    'POST /api/agent/chat': network,
    'GET /api/agent/runs/r': () => json({ run: run('r', { status: 'completed', response_data }) }),
  })
  expect(await ask('看看', { attachments: [file] })).toBe(true)
  expect(sent[0]?.body).toMatchObject({ attachment_urls: [file.url], attachments: [file] })
  expect(shown()).toEqual(['user: 看看', 'assistant: 这是一张发票'])
})

it('shows an answer that was stopped as stopped, not as failed', async () => {
  const { response, say } = streamed()
  serve({ 'POST /api/agent/chat/stream': () => response })
  const asked = ask('余额？')
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  const id = agentState().activeRunId ?? ''
  const event = { agent_event_version: 1, run_id: id, sequence: 1, stage: 'processing', status: 'running' } as const
  // Arrives as an error frame; the code alone tells a stopped answer from a failed one.
  say(named, event, { type: 'error', error: '已取消', code: 'AGENT_RUN_CANCELLED' })
  expect(await asked).toBe(true)
  expect(agentState().messages[1]).toMatchObject({ module: 'cancelled' })
  expect(agentState().messages[1]?.structured_events?.at(-1)).toMatchObject({ stage: 'cancelled' })
})

it('stops a question before anything has come back, and says that it is kept once it is', async () => {
  nextRun('r')
  // The service doesn't know the run at first, because stopping overtook the question. The 404
  // must lead to another attempt, which then finds the run cancelled.
  const answers = [
    () => json({ code: 'NOT_FOUND', message: '任务不存在' }, 404),
    () => json({ run: run('r', { status: 'cancelled' }) }),
  ]
  serve({
    'POST /api/agent/chat/stream': () => streamed().response,
    'POST /api/agent/runs/r/cancel': () => (answers.shift() ?? network)() as Response,
  })
  const asked = ask('余额？')
  await cancelActiveRun()
  expect(await asked).toBe(true)
  expect(shown()[1]).toBe('assistant: 已停止生成。已保存您的问题，可稍后继续。')
  expect(agentState().pendingRuns).toMatchObject([{ id: 'r', status: 'cancelled', statusLabel: '已取消' }])
  // The next question goes on where this one was kept.
  expect(agentState()).toMatchObject({ sessionId: 's', chatId: 'c' })
})

it('shows the answer of a run that ended just before it was stopped', async () => {
  nextRun('r')
  const ended = run('r', { status: 'completed', response_data: { answer: '3 元' } })
  serve({
    'POST /api/agent/chat/stream': () => streamed().response,
    'POST /api/agent/runs/r/cancel': () => json({ code: 'AGENT_RUN_ENDED', message: '任务已经结束', run: ended }, 409),
    'GET /api/agent/runs/r': () => json({ run: ended }),
  })
  const asked = ask('余额？')
  await cancelActiveRun()
  await asked
  expect(shown()[1]).toBe('assistant: 3 元')
})

/**
 * A conversation with two active chats. The one message names the chat it was loaded for, which
 * shows whose history is on screen; its run id 'r' ties it to the runs of the tests below.
 */
const session = (chatId: string, more: object = {}) => ({
  id: 's',
  chatId,
  forkOrigin: null,
  chats: ['c', 'd'].map((id) => ({ id, title: null, status: 'active' })),
  messagesHistory: [{ role: 'user', content: `in ${chatId}`, module: 'general', timestamp: '', run_id: 'r' }],
  pending_runs: [],
  last_run_id: null,
  ...more,
})

it('tells a history that is loading from one that failed and from an empty one', async () => {
  // A 403 and not a 404, since a 404 would leave the conversation and take its id out of the
  // state.
  const answers = [() => json({}, 403), () => json({ session: session('c', { messagesHistory: [] }) })]
  serve({ 'GET /api/agent/sessions/s': () => (answers.shift() ?? network)() as Response })
  const standing = () => [agentState().history, agentState().sessionId]
  expect(standing()).toEqual(['ready', null])
  const opening = switchToSession('s')
  // Read before the reply is awaited: the id and 'loading' are set synchronously.
  expect(standing()).toEqual(['loading', 's'])
  expect(await opening).toBe(false)
  expect(standing()).toEqual(['failed', 's'])
  // The same id once more. As its history isn't 'ready', the call loads it again instead of
  // returning at once, and an empty history counts as ready.
  expect(await switchToSession('s')).toBe(true)
  expect(standing()).toEqual(['ready', 's'])
})

it('shows the conversation that was opened last, and nothing that comes late for another', async () => {
  const { response, say } = streamed()
  serve({
    'POST /api/agent/chat/stream': () => response,
    'GET /api/agent/sessions/s': ({ path }) => json({ session: session(path.endsWith('=d') ? 'd' : 'c') }),
  })
  const asked = ask('余额？')
  const [first, second] = [switchToSession('s', 'c'), switchToSession('s', 'd')]
  say({ type: 'content', content: 'late' }, { type: 'done' })
  // The first switch gives false because the second overtook it, though its own reply was in
  // order. The question counts as asked, but its late content appears nowhere.
  expect(await Promise.all([asked, first, second])).toEqual([true, false, true])
  expect(shown()).toEqual(['user: in d'])
})

it('takes in what was said in another window, and keeps what only this one knows', () => {
  // 'q1' becomes a question and 'a1' an answer, both of run '1': the first letter gives the role
  // and the rest the run id.
  const said = (text: string): AgentMessage[] =>
    text.split(' ').map((one) => ({
      role: one.startsWith('q') ? 'user' : 'assistant',
      content: one,
      module: 'general',
      timestamp: '',
      run_id: one.slice(1),
    }))
  // The first list is what the service has, the second what this window shows. q3 a3 come from
  // elsewhere, while a2 and q9 a9 are known only here and must survive.
  const after = withOwn(said('q1 a1 q2 q3 a3'), said('q1 a1 q2 a2 q9 a9'))
  expect(after.map(({ content }) => content).join(' ')).toBe('q1 a1 q2 a2 q3 a3 q9 a9')
})

it('shows the newest plan when one is confirmed that has given way in another window', async () => {
  const plan = (status: string, error_code: string | null = null) => ({
    id: 'p',
    tool_name: 'apply_journal_entry',
    risk_level: 'write',
    status,
    error_code,
    input_payload: {},
    preview_payload: {},
    output_payload: null,
    expires_at: '',
    confirmed_at: null,
    executed_at: null,
    cancelled_at: null,
    error_message: null,
  })
  // The text serves as run id too, so that the two answers belong to different runs.
  const said = (content: string) => ({ role: 'assistant', content, module: 'general', timestamp: '', run_id: content })
  // Each load takes the next history: at first the pending plan, then, after the confirmation was
  // refused, the same answer without its plan and a newer one behind it.
  const histories = [[{ ...said('300 元'), actionPlan: plan('pending') }], [said('300 元'), said('500 元')]]
  const action_plan = plan('invalidated', 'ACTION_PLAN_SUPERSEDED')
  serve({
    'GET /api/agent/sessions/s': () => json({ session: session('c', { messagesHistory: histories.shift() }) }),
    'POST /api/agent/action-plans/p/confirm': () =>
      json({ code: 'ACTION_PLAN_SETTLED', message: '', action_plan }, 409),
  })
  await switchToSession('s')
  // The confirmation itself still fails for its caller; the reloading goes on beside it, which is
  // why the next line waits.
  await expect(confirmActionPlan('p')).rejects.toThrow()
  await vi.waitFor(() => expect(shown()).toEqual(['assistant: 300 元', 'assistant: 500 元']))
})

it('follows what was still under way, also after a failed look', async () => {
  vi.useFakeTimers()
  const answers = [
    network,
    () => json({ run: run('r') }),
    () => json({ run: run('r', { status: 'completed', response_data: { answer: '3 元' } }) }),
  ]
  serve({
    'GET /api/agent/sessions/s': () => json({ session: session('c', { pending_runs: [run('r')] }) }),
    'GET /api/agent/runs/r': () => (answers.shift() ?? network)() as Response,
  })
  await switchToSession('s')
  // switchToSession has already started this; a second call must not change the outcome.
  recoverRuns()
  await vi.advanceTimersByTimeAsync(60_000)
  // An empty array shows that the looks went on past the lost reply and past the one that was
  // still running.
  expect(answers).toEqual([])
  expect(shown()).toEqual(['user: in c', 'assistant: 3 元'])
})

it('follows a run that somebody has connected to again until it ends', async () => {
  vi.useFakeTimers()
  const whole = { status: 'completed', response_data: { answer: '3 元' } } as const
  let looks = 0
  serve({
    'GET /api/agent/sessions/s': () => json({ session: session('c') }),
    'GET /api/agent/runs/r': () => json({ run: run('r', ++looks > 12 ? whole : {}) }),
  })
  await switchToSession('s')
  void resumeRun('r')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toEqual(['user: in c', 'assistant: 3 元'])
  // Exactly 13: it neither gives up early nor looks again once the run has ended.
  expect(looks).toBe(13)
})

it('prepares a retry in a branch, under the same key until it stands', async () => {
  const branch = { session: { id: 'b', chatId: 'e' } }
  // The first reply brings no draft, which counts as a failure even though the branch itself was
  // made; the second is complete.
  const drafts = [{}, { retry_draft: { run_id: 'r', question: '余额？', module: 'general', attachments: [file] } }]
  const sent = serve({
    'GET /api/agent/sessions/s': () => json({ session: session('c') }),
    'GET /api/agent/sessions/b': () => json({ session: { ...session('e'), id: 'b' } }),
    'POST /api/agent/sessions/s/fork': () => json({ ...branch, ...drafts.shift() }),
  })
  // A fork needs an open conversation with a known chat, so this has to come first.
  await switchToSession('s')
  await expect(retryRun('r')).rejects.toThrow('重试草稿缺少执行来源，请重试')
  expect(await retryRun('r')).toMatchObject({ sessionId: 'b', chatId: 'e', question: '余额？' })
  expect(agentState().sessionId).toBe('b')
  expect(draftIn(agentState())).toMatchObject({ text: '余额？', attachments: [file] })
  const keys = sent
    .filter(({ method }) => method === 'POST')
    .map(({ body }) => (body as { request_id: string }).request_id)
  // Two posts with one request id between them: the failed attempt left its id in place for the
  // next.
  expect(new Set(keys).size).toBe(1)
})

it('takes no question into a chat that is closing, and goes on in another', async () => {
  const chats: AgentChat[] = [
    { id: 'c', title: null, status: 'closed' },
    { id: 'd', title: null, status: 'active' },
  ]
  serve({
    'GET /api/agent/sessions/s': ({ path }) => json({ session: session(path.endsWith('=d') ? 'd' : 'c') }),
    'PATCH /api/agent/sessions/s/chats/c': () => json({ chats }),
  })
  await switchToSession('s')
  // Not awaited: the chat is marked as closing before the request is answered, and the next two
  // checks depend on that moment.
  const closing = updateChat('c', { status: 'closed' })
  expect(await ask('余额？')).toBe(false)
  expect(agentState().error?.message).toBe('此聊天正在关闭，请等待确认')
  await expect(updateChat('c', { title: '税务' })).rejects.toThrow('此聊天正在关闭，请等待确认')
  await closing
  // In the chats that came back 'd' is the first active one, so the window moves there by itself.
  expect(agentState().chatId).toBe('d')
  // Puts the window back on the closed chat by hand, to show that a closed chat refuses questions
  // with a reason other than that of one still closing.
  setAgentState({ chats, chatId: 'c' })
  expect(await ask('余额？')).toBe(false)
  expect(agentState().error?.message).toBe('请先恢复聊天，再继续发送消息')
})

it('leaves nothing of one company for the next', () => {
  changeDraft({ text: '工资' })
  setWorkspaceScope('u:other')
  // Besides the draft, the scope and the open conversation must be gone as well, or a later
  // question could still refer to them.
  expect(agentState()).toMatchObject({ drafts: {}, scope: null, sessionId: null })
})
