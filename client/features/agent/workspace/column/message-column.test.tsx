/*
 * Tests the conversation column as people use it: by roles, labels, keys and clicks, with the
 * service replaced by prepared answers. Most tests call openColumn, which draws the column within
 * its runtime and then puts messages into the shared agent state. Further changes to that state go
 * through act, so that the screen has caught up before it is read. Requests are checked through
 * the list that serve returns. Setup and teardown reset the stored data, the workspace scope and
 * the stubbed globals between tests.
 */
import { act, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { drawPictures } from '#client/core/testing/pictures.ts'
import { json, serve } from '#client/core/testing/service.ts'
import { setWorkspaceScope } from '#client/core/workspace/scope.ts'
import { Markdown } from '#client/shell/markdown.tsx'
import type { AgentMessage, AgentRun } from '#domain/agent/conversations/records.ts'
import type { AgentRunEvent } from '#domain/agent/conversations/stream.ts'
import type { StoredFile } from '#domain/files.ts'
import { AgentRuntimeProvider } from '../../runtime-provider.tsx'
import { changeDraft, setAgentState } from '../../state/state.ts'
import { MessageColumn } from './message-column.tsx'

// Returns the text unchanged, so that expectations can read the raw content, and counts its calls
// for the test on key presses. Vitest lifts this above the imports, which is why the column
// already gets the replacement.
vi.mock('#client/shell/markdown.tsx', () => ({ Markdown: vi.fn(({ children }) => children) }))

const file: StoredFile = {
  url: '/uploads/a',
  fileId: 'f',
  sha256: 'x',
  name: '合同.pdf',
  mimeType: '',
  sizeBytes: 2048,
}
/**
 * What openColumn grants by default. With 'ai:view' alone the conversation can be read, but there
 * is no box to ask in.
 */
const mayAsk = ['ai:view', 'ai:use']

/**
 * The extra fields are spread last, so they can override the defaults, as the review does with its
 * module.
 */
const said = (run_id: string, role: AgentMessage['role'], content: string, more = {}): AgentMessage => ({
  role,
  content,
  module: 'general',
  timestamp: '2026-03-03T01:05:00Z',
  run_id,
  ...more,
})
const risk = { clause_type: 'penalty', content: '违约金为 50%', reason: '违约金过高', suggestion: '降到 20%' }
/**
 * The reasoning has two lines and some Markdown on purpose: the closed button shows the first line
 * without the asterisks, and the second appears only once it is opened.
 */
const reviewed = said('r', 'assistant', '一项高风险', {
  module: 'contract_review',
  confidence: 'medium',
  reasoning: '**先看**违约金\n再看付款',
  risks: [{ ...risk, level: 'red' }],
})
/**
 * Debit and credit both come to 300. The second entry has no account name, so that the details
 * have to make do with its code.
 */
const drafted = said('v', 'assistant', '草稿', {
  entries: [
    { account_code: '5602', account_name: '管理费用', debit_amount: 300, credit_amount: 0, description: '办公费' },
    { account_code: '1001', debit_amount: 0, credit_amount: 300 },
  ],
})

/** The column of an open conversation. */
async function openColumn(messages: readonly AgentMessage[], permissions = mayAsk, company = {}) {
  // Set before drawing, so that the column finds a workspace scope from its first render on.
  setWorkspaceScope('u:w1')
  const view = openScreen(
    <AgentRuntimeProvider>
      <MessageColumn />
    </AgentRuntimeProvider>,
    permissions,
    { company },
  )
  // The messages are put in only after the log has appeared, so that they reach a column that is
  // already open.
  await waitFor(() => expect(screen.queryByRole('log')).not.toBeNull())
  // Tests rely on these ids: the closed chat is 'c', and the recoverable run belongs to session
  // 's'.
  act(() => setAgentState({ sessionId: 's', chatId: 'c', messages: [...messages] }))
  return view
}

/**
 * Spread into the answers of tests that serve their own, so that the request for preferences is
 * still met there. Streaming is on, which is why plain questions are expected at the stream
 * address.
 */
const answers = { 'GET /api/agent/preferences': () => json({ preferences: { streaming_enabled: true } }) }
// The phone bridge is stubbed as a global. Left in place, it would make later tests run as if on a
// phone.
afterEach(() => {
  vi.unstubAllGlobals()
})
// Drafts and choices could otherwise pass from one test to the next through the storage or the
// scope.
beforeEach(() => {
  localStorage.clear()
  setWorkspaceScope(null)
  serve(answers)
  vi.spyOn(console, 'error').mockReturnValue()
})

it('brings back a contract that was refused, with what its review should look at', async () => {
  // The refusal waits at the plain chat address and not at the stream, since that is where a
  // question with a contract goes.
  const sent = serve({ ...answers, 'POST /api/agent/chat': () => json({ code: 'NO', message: '额度已用完' }, 403) })
  const { user } = await openColumn([])
  // Puts the file into the draft as if already uploaded, so no upload has to be served.
  act(() => changeDraft({ attachments: [file] }))
  await user.click(screen.getByRole('button', { name: '配置本次上下文，已启用 3 项' }))
  // No case is open here, so the slot for it cannot be ticked.
  expect(screen.getByRole<HTMLButtonElement>('checkbox', { name: '当前案件' }).disabled).toBe(true)
  await user.click(screen.getByRole('button', { name: '审查选项' }))
  await user.click(screen.getByRole('radio', { name: '甲方' }))
  // The spaces at both ends matter: the request must carry the text trimmed, while the field must
  // later give it back as typed.
  await user.type(screen.getByRole('textbox', { name: '特别关注' }), ' 违约金 ')
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '发送' }))

  expect((await screen.findByRole('alert')).textContent).toBe('额度已用完')
  // The question itself was left empty, so the text sent is made up from the attached contract and
  // the point to look at.
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    question: '请审查这份合同，特别关注：违约金',
    review_perspective: 'party_a',
    review_custom_prompt: '违约金',
    attachment_urls: [file.url],
  })
  // After the refusal the attachment has to be back in the box, or people would have to upload the
  // contract again.
  expect(within(screen.getByRole('list', { name: '附件' })).getByText('合同.pdf')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: /配置本次上下文/ }))
  expect(screen.getByRole<HTMLTextAreaElement>('textbox', { name: '特别关注' }).value).toBe(' 违约金 ')
  expect(screen.getByRole('radio', { name: '甲方' }).getAttribute('aria-checked')).toBe('true')
})

// A cancelled question can only be tried again, an interrupted one can also be reconnected to, and
// a running one can be reconnected to or stopped.
it.each([
  { status: 'cancelled', offered: ['新分支重试'] },
  { status: 'interrupted', offered: ['重新连接', '新分支重试'] },
  { status: 'running', offered: ['重新连接', '停止运行'] },
] as const)('offers for a question that is $status what can still come of it', async ({ status, offered }) => {
  await openColumn([])
  // Only the fields that the card needs are given, hence the cast. The question becomes part of
  // the card's accessible name.
  const run = { id: 'r', sessionId: 's', question: '余额？', statusLabel: '', errorMessage: null } as AgentRun
  act(() => setAgentState({ pendingRuns: [{ ...run, status }] }))
  const card = screen.getByRole('region', { name: '执行恢复：余额？' })
  const buttons = within(card).getAllByRole('button')
  // Compares the names in order, so an extra button or a different sequence fails as well.
  expect(buttons.map((button) => button.getAttribute('aria-label') ?? button.textContent)).toEqual(offered)
})

it('says once why an answer has failed, and offers once what to do about it', async () => {
  // The same failure is told in three places: the text of the message, its event and the pending
  // run. They share the run id 'r', and the screen must still show the reason and the retry once.
  const event = { run_id: 'r', sequence: 1, stage: 'failed', status: 'failed', error: { message: '服务不可用' } }
  const module = 'interrupted'
  await openColumn([said('r', 'assistant', '服务不可用', { module, structured_events: [event as AgentRunEvent] })])
  const run = { id: 'r', status: 'failed', question: '余额？', errorMessage: '服务不可用' } as AgentRun
  act(() => setAgentState({ pendingRuns: [run] }))
  expect(screen.getAllByText('服务不可用')).toHaveLength(1)
  expect(screen.getAllByRole('button', { name: /重试/ })).toHaveLength(1)
})

it('sends by Enter, and begins a new line by Shift and Enter', async () => {
  // The answer never arrives, so the run stays open for the second half of the test.
  const sent = serve({ ...answers, 'POST /api/agent/chat/stream': () => new Promise<Response>(() => {}) })
  const { user } = await openColumn([])
  const prompt = screen.getByRole<HTMLTextAreaElement>('textbox', { name: '输入消息' })
  // Shift is held only for the first Enter, which gives a line break. The second Enter, without
  // Shift, sends both lines as one question.
  await user.type(prompt, '余额？{Shift>}{Enter}{/Shift}利润？{Enter}')
  await waitFor(() =>
    expect(sent.some(({ body }) => (body as { question?: string })?.question === '余额？\n利润？')).toBe(true),
  )
  // The next question can be written meanwhile, but not sent.
  await user.type(prompt, '还有{Enter}')
  // The text stays in the field because Enter sends nothing during a run. The count of one POST
  // below confirms it.
  expect(prompt.value).toBe('还有')
  expect(screen.getByRole('button', { name: '停止运行' })).toBeTruthy()
  expect(sent.filter(({ method }) => method === 'POST')).toHaveLength(1)
})

it('shows the details of an answer until its chat is left, a report before a voucher', async () => {
  // The messages belong to two runs: a voucher draft in 'v' and a contract review in 'r'. Each
  // brings its own button for details.
  const { user } = await openColumn([said('v', 'user', '记账'), drafted, reviewed])
  await user.click(screen.getByRole('button', { name: '查看详情' }))
  // Found as a dialog and not as a panel at the side, since the column measures less than the room
  // needed for both.
  const voucher = await screen.findByRole('dialog', { name: '凭证详情' })
  expect(voucher.textContent).toContain('管理费用办公费借：300.00')
  expect(voucher.textContent).toContain('1001贷：300.00')
  await user.keyboard('{Escape}')
  // Done twice, to show that closing the details does not keep the same report from being opened
  // again.
  for (const _ of ['opened', 'opened again']) {
    await user.click(screen.getByRole('button', { name: '查看审查详情' }))
    const report = await screen.findByRole('dialog', { name: '合同审查报告' })
    expect(report.textContent).toContain('违约金高风险违约金为 50%违约金过高建议：降到 20%')
    await user.keyboard('{Escape}')
    expect(screen.queryByRole('dialog')).toBeNull()
  }
  // Left open on purpose while the chat changes. The details must vanish with their chat and must
  // not return when chat 'c' is shown again.
  await user.click(screen.getByRole('button', { name: '查看审查详情' }))
  act(() => setAgentState({ chatId: 'd', messages: [drafted] }))
  expect(screen.queryByRole('dialog')).toBeNull()
  act(() => setAgentState({ chatId: 'c', messages: [reviewed] }))
  expect(screen.queryByRole('dialog')).toBeNull()
})

it('says of an answer what it is, how sure, and what led to it', async () => {
  const { user } = await openColumn([reviewed])
  expect(
    screen.getByText('合同审查 · 置信度：中 · AI 生成 · 以上内容由人工智能生成，仅供参考，不构成法律意见。'),
  ).toBeTruthy()
  // Found by the start of its name, as the first line of the reasoning follows within the same
  // button.
  const reasoning = screen.getByRole('button', { name: /^思考/ })
  expect(reasoning.textContent).toContain('先看违约金')
  await user.click(reasoning)
  expect(screen.getByText(/再看付款/)).toBeTruthy()
})

it('asks which workflow is meant, and goes on with the chosen one', async () => {
  const sent = serve({ ...answers, 'POST /api/agent/chat/stream': () => new Promise<Response>(() => {}) })
  // A bookkeeping workflow is active and still needs an amount, while the message points to a tax
  // filing. The box has to name all three in words.
  const unclear = { workflow_action: 'clarify', active_workflow: 'bookkeeping', pending_slots: ['amount'] }
  const asked = said('r', 'assistant', '要换吗？', {
    ...unclear,
    pending_switch: { intent: 'tax_filing', confidence: 1 },
  })
  const { user } = await openColumn([asked])
  const box = screen.getAllByRole('status').find((one) => one.textContent?.includes('需要确认流程'))
  expect(box?.textContent).toContain('当前：记账候选：报税待补：金额')
  expect(screen.getByRole('button', { name: '继续记账' })).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '切换到报税' }))
  // What is sent is a fixed sentence and not the label of the button, which names the workflow.
  await waitFor(() => expect(sent.at(-1)?.body).toMatchObject({ question: '切换到新流程' }))
})

// Two separate grounds: the person lacks the permission to ask, or the workspace has AI turned off
// although the person may ask.
it.each([
  { permissions: ['ai:view'], company: {}, reason: /没有提问的权限/ },
  { permissions: mayAsk, company: { ai_features_enabled: false }, reason: /已关闭 AI 功能/ },
])('offers no box where the service would refuse: $reason', async ({ permissions, company, reason }) => {
  await openColumn([reviewed], permissions, company)
  expect(screen.getByText(reason)).toBeTruthy()
  expect(screen.queryByRole('textbox')).toBeNull()
})

it('takes a photo along on phones', async () => {
  drawPictures()
  // Stands in for the phone's camera. It reports the format as jpeg, and the files are expected to
  // end in jpg.
  const takePhoto = vi.fn(async () => ({ base64String: 'AAAA', format: 'jpeg' }))
  const preferences = { set: async () => {} }
  vi.stubGlobal('zelmoraPhone', { platform: 'ios', preferences, takePhoto })
  serve({ ...answers, 'POST /api/storage/upload': () => json({ url: '/uploads/p' }) })
  const { user } = await openColumn([])
  await user.click(screen.getByRole('button', { name: '拍照' }))
  await screen.findByText(/^photo-.*jpg$/)
  await user.click(screen.getByRole('button', { name: '添加' }))
  await user.click(screen.getByRole('menuitem', { name: /相册与拍照/ }))
  // Expects two, because the photo taken by the first button stays attached while the second is
  // added from the menu.
  await waitFor(() => expect(screen.getAllByText(/^photo-.*jpg$/)).toHaveLength(2))
  // Flattening turns the argument lists into one row, so this checks the number of calls, their
  // order and their sources together.
  expect(takePhoto.mock.calls.flat()).toMatchObject([{ source: 'camera' }, { source: 'photos' }])
})

it('takes nothing for a chat that is closed', async () => {
  await openColumn([])
  // The id matches the chat that openColumn has opened, so the closed status applies to the column
  // on screen.
  act(() => setAgentState({ chats: [{ id: 'c', title: null, status: 'closed' }] }))
  for (const name of ['添加', '发送'])
    expect(screen.getByRole<HTMLButtonElement>('button', { name }).disabled).toBe(true)
  expect(screen.getByRole<HTMLTextAreaElement>('textbox', { name: '输入消息' }).disabled).toBe(true)
})

it('draws no message again for a key press', async () => {
  const { user } = await openColumn([reviewed, drafted])
  // Makes sure that the messages were drawn through the mock at all. Otherwise the last
  // expectation would hold for the wrong reason.
  expect(Markdown).toHaveBeenCalled()
  // Forgets the calls so far but keeps the replacement working, so that only drawing caused by
  // typing is counted.
  vi.mocked(Markdown).mockClear()
  await user.type(screen.getByRole('textbox', { name: '输入消息' }), '余额')
  expect(Markdown).not.toHaveBeenCalled()
})

it('leads back to the text field once a plan was decided by keyboard', async () => {
  // Pending and with an expiry far ahead, so that the plan can still be confirmed whenever the
  // test runs.
  const plan = {
    id: 'p',
    tool_name: 'create_account',
    risk_level: 'write',
    input_payload: {},
    preview_payload: { title: '新增会计科目', fields: [] },
    output_payload: null,
    status: 'pending',
    expires_at: '2099-01-01T00:00:00Z',
    confirmed_at: null,
    executed_at: null,
    cancelled_at: null,
    error_code: null,
    error_message: null,
  } as const
  serve({
    ...answers,
    'POST /api/agent/action-plans/p/confirm': () => json({ action_plan: { ...plan, status: 'completed' } }),
  })
  // The message carries the plan under both spellings of the field.
  const { user } = await openColumn([said('a', 'assistant', '请确认。', { actionPlan: plan, action_plan: plan })])
  // Focused and confirmed by Enter instead of a click, since the test is about where the keyboard
  // focus goes afterwards.
  screen.getByRole('button', { name: '确认执行' }).focus()
  await user.keyboard('{Enter}')
  await screen.findByText('已执行')
  // The confirm button held the focus before. Without a move to the text field, keyboard users
  // would lose their place.
  await waitFor(() => expect(document.activeElement).toBe(screen.getByRole('textbox', { name: '输入消息' })))
})
