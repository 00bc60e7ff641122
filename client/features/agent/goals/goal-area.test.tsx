import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, type SentRequest, serve } from '#client/core/testing/service.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { type AgentState, agentState, openFor, setAgentState, useAgentState } from '../state/state.ts'
import { useChatGoal } from './chat-goal.ts'
import { GoalArea } from './goal-area.tsx'

const started = {
  goalId: 'g',
  objective: '完成对账',
  status: 'active',
  tokenBudget: 20_000 as number | null,
  tokensUsed: 0,
  remainingTokens: 20_000,
  timeUsedSeconds: 60,
  timesContinued: 0,
}
let goal: typeof started | null
const said = (role: AgentMessage['role'], more: object = {}): AgentMessage => ({
  role,
  content: '好的',
  module: 'general',
  timestamp: '2026-03-03T01:05:00Z',
  run_id: 'r',
  ...more,
})
const open = { sessionId: 's', chatId: 'c', chats: [{ id: 'c', title: null, status: 'active' as const }] }

/** Each answer takes some of the budget, as the service counts it. */
const answered = () => {
  if (goal) Object.assign(goal, { tokensUsed: goal.tokensUsed + 120, timesContinued: goal.timesContinued + 1 })
  const done = { type: 'done', answer: '有进展', session_id: 's', chat_id: 'c' }
  return new Response(`data: ${JSON.stringify(done)}\n\n`, { headers: { 'content-type': 'text/event-stream' } })
}
const path = '/api/agent/chats/c/goal'
const change = ({ body }: SentRequest) => {
  goal = { ...started, ...goal, ...(body as object) }
  return json({ goal })
}
const service = {
  [`GET ${path}`]: () => json({ goal }),
  [`PUT ${path}`]: change,
  [`PATCH ${path}`]: change,
  'POST /api/agent/chat/stream': answered,
}
const askedIn = (sent: SentRequest[]) => sent.filter(({ path }) => path.includes('/agent/chat/'))
const readsIn = (sent: SentRequest[]) => sent.filter((one) => one.method === 'GET' && one.path === path)

function Shown(props: Pick<ComponentProps<typeof GoalArea>, 'isWanted' | 'onSet'>) {
  const chatId = useAgentState((state) => state.chatId)
  return <GoalArea chatId={chatId} read={useChatGoal(chatId)} {...props} />
}

function show(state: Partial<AgentState> = {}, isWanted = false) {
  openFor({ person: 'u:w1', workspaceId: 'w1', siteKey: 'cn' })
  setAgentState({ ...open, ...state })
  const onSet = vi.fn()
  return { ...openScreen(<Shown isWanted={isWanted} onSet={onSet} />, ['ai:view', 'ai:use']), onSet }
}

beforeEach(() => {
  goal = { ...started }
  vi.spyOn(console, 'error').mockReturnValue()
})

it('goes on three times by itself, and not again for a word of its person', async () => {
  const sent = serve(service)
  show({ messages: [said('user'), said('assistant')] })
  await waitFor(() => expect(askedIn(sent)).toHaveLength(3))
  const questions = askedIn(sent).map(({ body }) => (body as { question: string }).question)
  expect(questions.map((text) => /Tokens used: \d+/.exec(text)?.[0])).toEqual([
    'Tokens used: 0',
    'Tokens used: 120',
    'Tokens used: 240',
  ])
  await waitFor(() => expect(readsIn(sent).length).toBeGreaterThan(3))
  act(() => setAgentState({ messages: [said('user', { run_id: 'x' }), said('assistant', { run_id: 'x' })] }))
  await act(() => new Promise((done) => setTimeout(done, 50)))
  expect(askedIn(sent)).toHaveLength(3)
})

it('goes on once without a budget', async () => {
  goal = { ...started, tokenBudget: null }
  const sent = serve(service)
  show()
  await waitFor(() => expect(askedIn(sent)).toHaveLength(1))
  await act(() => new Promise((done) => setTimeout(done, 50)))
  expect(askedIn(sent)).toHaveLength(1)
})

it('gives way where another window knew better', async () => {
  const refused = () => json({ code: 'GOAL_AT_REST', message: '目标没有自动继续' }, 409)
  const sent = serve({ ...service, 'POST /api/agent/chat/stream': refused })
  show()
  await waitFor(() => expect(askedIn(sent)).toHaveLength(1))
  await act(() => new Promise((done) => setTimeout(done, 50)))
  expect(agentState()).toMatchObject({ error: null, messages: [], isLoading: false })
  expect(askedIn(sent)).toHaveLength(1)
})

const plan = { id: 'p', status: 'pending' } as AgentMessage['actionPlan'] & object
const run = { id: 'r', status: 'interrupted' } as AgentState['pendingRuns'][number]
it.each<[string, Partial<AgentState>]>([
  ['a stopped answer', { messages: [said('user'), said('assistant', { module: 'cancelled' })] }],
  ['a broken one', { messages: [said('user'), said('assistant', { module: 'interrupted' })] }],
  ['a question without an answer', { messages: [said('user')] }],
  ['an unfinished run', { pendingRuns: [run] }],
  ['a failure', { error: new Error('额度已用完') }],
  ['a plan to confirm', { messages: [said('assistant', { actionPlan: plan }), said('user'), said('assistant')] }],
  ['missing facts', { messages: [said('assistant', { pending_slots: ['amount'] })] }],
  ['a choice between workflows', { messages: [said('assistant', { workflow_action: 'clarify' })] }],
  ['a closed chat', { chats: [{ id: 'c', title: null, status: 'closed' }] }],
  ['a history that is not there', { history: 'failed' }],
])('rests over %s', async (_, state) => {
  const sent = serve(service)
  show(state)
  await screen.findByText('进行中的目标')
  await act(() => new Promise((done) => setTimeout(done, 20)))
  expect(askedIn(sent)).toEqual([])
  // All that held it is gone: this test would notice.
  act(() => setAgentState({ ...open, messages: [], pendingRuns: [], error: null, history: 'ready' }))
  await waitFor(() => expect(askedIn(sent).length).toBeGreaterThan(0))
})

it('believes the goal as it stands after the answer, not before', async () => {
  const sent = serve(service)
  show({ isLoading: true })
  await screen.findByText('进行中的目标')
  Object.assign(goal ?? {}, { status: 'complete' })
  act(() => setAgentState({ isLoading: false }))
  await screen.findByText('已完成的目标')
  expect(askedIn(sent)).toEqual([])
})

it('pauses, edits and resumes; a failure stands below it', async () => {
  goal = { ...started, timesContinued: 3 }
  const refused = () => json({ code: 'GOAL_BUDGET_SPENT', message: 'Token 预算已用完' }, 409)
  const sent = serve(service)
  const { user } = show()
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }))
  await press('暂停目标')
  await press('编辑目标')
  const field = screen.getByRole('textbox', { name: '目标内容' })
  expect(document.activeElement).toBe(field)
  await user.type(field, ' {Enter}')
  expect(sent.filter(({ method }) => method === 'PATCH')).toHaveLength(1)
  await press('编辑目标')
  await user.type(screen.getByRole('textbox', { name: '目标内容' }), '和报税{Enter}')
  await screen.findByRole('button', { name: '完成对账和报税' })
  serve({ ...service, [`PATCH ${path}`]: refused })
  await press('恢复目标')
  expect((await screen.findByRole('alert')).textContent).toBe('Token 预算已用完')
})

it('sets a goal before the first question, and keeps its words until that has worked', async () => {
  goal = null
  const session = { id: 's', chatId: 'c' }
  const failing = {
    ...service,
    'POST /api/agent/sessions': () => json({ session }),
    [`PUT ${path}`]: () => json({}, 500),
  }
  const sent = serve(failing)
  const { user, onSet } = show({ sessionId: null, chatId: null, chats: [] }, true)
  await user.click(screen.getByRole('button', { name: '设置长期目标' }))
  await user.type(screen.getByRole('textbox', { name: 'Token 预算（可选）' }), '1a2b')
  await user.type(screen.getByRole('textbox', { name: '目标内容' }), ' 完成对账 {Enter}')
  await waitFor(() => expect(sent.some(({ method }) => method === 'PUT')).toBe(true))
  const start = await screen.findByRole<HTMLButtonElement>('button', { name: '开始' })
  await waitFor(() => expect(start.disabled).toBe(false))
  // Escape drops a half-composed word, not what stands before it.
  fireEvent.keyDown(screen.getByRole('textbox', { name: '目标内容' }), { key: 'Escape', isComposing: true })
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: '目标内容' }).value).toBe(' 完成对账 ')

  const again = serve(service)
  await user.click(start)
  await screen.findByText('进行中的目标')
  expect(again.find(({ method }) => method === 'PUT')?.body).toEqual({ objective: '完成对账', token_budget: 12 })
  expect(onSet).toHaveBeenCalledOnce()
})
