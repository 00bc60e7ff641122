/*
 * Checks the cards of an answer, first as plain data from buildResultCards, then on screen with a
 * served set of replies. The helpers build answers, drafts and plans that agree with each other,
 * and open puts them into the shared agent state before rendering. The later tests follow a draft
 * through completion, editing, a new check and booking, and look at which requests went out and in
 * what order.
 */
import { act, screen, within } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { providePages } from '#client/shell/pages.ts'
import type { AgentMessage, VoucherLineProposal } from '#domain/agent/conversations/records.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { planWith } from '#domain/testing/action-plan.ts'
import { applyDraftFromReply } from '../state/drafts.ts'
import { openFor, setAgentState, useAgentState } from '../state/state.ts'
import { buildResultCards } from './build-result-cards.ts'
import { ResultCards } from './result-cards.tsx'

const answer = (more: Partial<AgentMessage> = {}): AgentMessage => ({
  role: 'assistant',
  content: '请补充',
  module: 'bookkeeping',
  timestamp: '',
  run_id: 'r1',
  ...more,
})

const line = (code: string, debit: number, credit = 0): VoucherLineProposal => ({
  account_code: code,
  debit_amount: debit,
  credit_amount: credit,
})
/**
 * Balanced to the cent, but not as floating-point numbers: 0.1 + 0.2 is not 0.3 there.
 */
const entries = [line('5602', 0.1), line('5601', 0.2), line('1001', 0, 0.3)]

/**
 * Lacks the number of attachments, both in the voucher's head and among the pending slots, so the
 * card has one thing to ask for.
 */
const draft = (more: Partial<AgentMessage> = {}): AgentMessage =>
  answer({
    draft_session_id: 'd',
    draft_entry_id: 'a',
    voucher: { entryDate: '2026-12-24', description: '购买办公用品' },
    entries,
    pending_slots: ['attachment_count'],
    ...more,
  })

/** What the service makes of the draft, with all of its facts. */
const planOf = (id: string, description = '购买办公用品', status: ActionPlan['status'] = 'pending') =>
  planWith({
    id,
    status,
    input_payload: {
      draft_session_id: 'd',
      id: 'a',
      source_entry_ids: ['a'],
      entry_date: '2026-12-24',
      description,
      attachment_count: 1,
      lines: [{ account_code: '5602', account_name: '管理费用', debit: '300.00', credit: '0.00' }],
    },
  })
/**
 * A complete draft with its plan, given under both spellings as the message type allows. The head
 * repeats the plan's date, description and count, so the two agree until a test edits the draft.
 */
const planned = () => {
  const actionPlan = planOf('p1')
  const voucher = { entryDate: '2026-12-24', description: '购买办公用品', attachmentCount: 1 }
  return draft({ voucher, pending_slots: [], actionPlan, action_plan: actionPlan })
}

/** As the page shows them: each message of the conversation with its cards. */
const Conversation = () =>
  useAgentState((state) => state.messages).map((message) => (
    <ResultCards key={`${message.run_id} ${message.role}`} message={message} />
  ))

/**
 * The messages must be in the state first, because applyDraftFromReply is handed no more than a
 * run id. The screen opens with the rights to use the assistant and to create vouchers.
 */
function open(...messages: AgentMessage[]) {
  setAgentState({ messages })
  for (const { run_id } of messages) applyDraftFromReply(run_id ?? '')
  return openScreen(<Conversation />, ['ai:use', 'invoices:create'])
}

// State and session storage outlive a single test, so each one starts from an emptied storage and
// a newly opened workspace. The two stub pages let links to these paths count as known.
beforeEach(() => {
  sessionStorage.clear()
  storeWorkspaceId('w1')
  openFor({ person: 'u:w1', workspaceId: 'w1', siteKey: 'cn' })
  const page = { Page: () => null, load: async () => undefined }
  providePages({ '/journal-entries': page, '/invoices/new': page })
})

it('makes a card of each thing that an answer brings, in a fixed order', () => {
  const card = { kind: 'query_result', id: '1', title: '凭证', summary: '3 张' } as const
  const message = draft({
    actionPlan: planOf('p'),
    risks: [{ level: 'red' }, { level: 'yellow' }],
    sources: [{ title: '增值税法' }],
    result_cards: [card, { ...card, id: '2', href: '/\\evil.example' }],
  })
  const cards = buildResultCards(message)
  const kinds = ['voucher_draft', 'action_plan', 'bookkeeping_slot_form', 'contract_review', 'legal_sources']
  // Two query results went in and one comes out: isQueryResultCard refuses the second, whose href
  // starts with a slash and a backslash.
  expect(cards.map(({ kind }) => kind)).toEqual([...kinds, 'query_result'])
  // No review id was given, hence "latest"; the one red and one yellow risk are counted apart.
  expect(cards[3]).toMatchObject({ id: 'contract-review-latest', summary: '1 项高风险，1 项注意事项' })
  expect(buildResultCards({ ...message, role: 'user' })).toEqual([])
  // The same slots are still pending, but outside bookkeeping they bring up no form.
  expect(buildResultCards({ ...message, module: 'general' }).map(({ kind }) => kind)).not.toContain(kinds[2])
})

// The second case is 10000 cents against 9950, a gap of 50 cents shown as ¥0.50.
it.each([
  [entries, '3 条分录，借贷平衡'],
  [[line('5602', 100), line('1001', 0, 99.5)], '2 条分录，借贷差额 ¥0.50'],
])('adds up the lines %j to the cent', (lines, summary) => {
  expect(buildResultCards(draft({ entries: lines }))[0]).toMatchObject({ summary })
})

/** The answer is a long time coming. */
const asked = () => {
  // Never resolves, so the page stays busy and a second click meets an answer under way.
  const answer = () => new Promise<Response>(() => undefined)
  return serve({ 'POST /api/agent/chat': answer, 'POST /api/agent/chat/stream': answer })
}
/**
 * Requests without a question add an empty list, which flatMap drops.
 */
const questionsIn = (sent: ReturnType<typeof serve>) =>
  sent.flatMap(({ body }) => (body as { question?: string } | undefined)?.question ?? [])

it('asks for what a draft lacks, once', async () => {
  const sent = asked()
  const { user } = open(draft())
  const card = screen.getByRole('group', { name: '凭证草稿' })
  for (const text of ['另有 1 条分录', '保存前请补充：原始凭证张数']) expect(card.textContent).toContain(text)
  // The missing count is asked for in the draft card itself, so the separate form would ask twice.
  expect(screen.queryByRole('form', { name: '补充记账信息' })).toBeNull()
  // Zero attachments is a real answer and must not be taken for an empty field.
  await user.type(within(card).getByRole('textbox', { name: '原始凭证张数' }), '0')
  // The second click must not send the question again.
  await user.dblClick(within(card).getByRole('button', { name: '重新校验' }))
  // The sentence repeats the date and description the draft already had, along with the new count
  // of 0.
  expect(questionsIn(sent)).toEqual([
    '请基于上一份凭证草稿补全并重新生成可确认方案。凭证日期：2026-12-24；业务摘要：购买办公用品；原始凭证张数：0。未提供的信息请继续明确追问，不要使用默认值。',
  ])
})

it('takes typed facts for the newest answer alone, and keeps them while another one is on its way', async () => {
  const sent = asked()
  const slots = { pending_slots: ['amount', 'remark_note'], content: '' }
  const { user } = open(answer(slots), answer({ ...slots, run_id: 'r2' }))
  // getByRole fails on more than one match, so this also proves that the older answer r1 has no
  // form of its own.
  const form = screen.getByRole('form', { name: '补充记账信息' })
  const submit = within(form).getByRole('button', { name: '提交并继续' })
  // Nothing is typed yet, so this submit must send nothing.
  await user.click(submit)
  expect(sent).toEqual([])
  await user.type(within(form).getByRole('spinbutton', { name: '金额' }), '12.50')
  await user.type(within(form).getByRole('textbox', { name: 'remark note' }), ' 尾款 ')
  await user.dblClick(submit)
  const questions = sent.filter(({ method }) => method === 'POST')
  // The values arrive parsed: "12.50" as the number 12.5, and the remark without its outer spaces.
  // One entry in the list shows that the double click sent one question.
  expect(questions.map(({ body }) => (body as { structured_input: object }).structured_input)).toEqual([
    { kind: 'bookkeeping_slot_values', values: { amount: 12.5, remark_note: '尾款' } },
  ])
  // The raw text is still there while the answer is awaited, with its trailing zero.
  expect(within(form).getByRole<HTMLInputElement>('spinbutton').value).toBe('12.50')
  // A newer answer r3 takes the place of r2, and as it has no pending slots the form goes.
  act(() => setAgentState(({ messages }) => ({ messages: [...messages, answer({ run_id: 'r3' })], isLoading: false })))
  expect(screen.queryByRole('form', { name: '补充记账信息' })).toBeNull()
})

it('takes back the plan of a draft that was changed, and books what was checked last', async () => {
  // Filled in when the check is requested, so the test decides when that answer arrives and can
  // look at the page in between.
  let check: (answer: Response) => void = () => undefined
  const sent = serve({
    'POST /api/agent/action-plans/p1/cancel': () => json({ action_plan: planOf('p1', undefined, 'cancelled') }),
    'POST /api/agent/tools/propose_journal_entry/invoke': () => new Promise<Response>((done) => (check = done)),
    'POST /api/agent/action-plans/p2/confirm': () =>
      json({ action_plan: { ...planOf('p2', '打印纸', 'completed'), output_payload: { entryNumber: '记-1' } } }),
  })
  const { user } = open(planned())
  expect(screen.getByRole('group', { name: '凭证草稿' }).textContent).toContain('2026-12-24购买办公用品附件 1 张')
  await user.click(screen.getByRole('button', { name: '展开填写' }))
  const dialog = within(screen.getByRole('dialog'))
  const description = dialog.getByRole<HTMLInputElement>('textbox', { name: '业务摘要' })
  await user.clear(description)
  await user.type(description, '打印纸')
  await user.click(dialog.getByRole('button', { name: '校验并预览' }))
  // The order matters: the old plan is withdrawn before a new one is asked for, so two plans never
  // stand open for one draft.
  expect(sent.map(({ path }) => path.split('/').at(-1))).toEqual(['cancel', 'invoke'])
  // Whatever was typed now would be lost with the answer.
  expect(description.matches(':disabled')).toBe(true)
  // The new plan p2 carries the changed description, and confirming from here on goes to p2, the
  // one route for confirm that is served.
  await act(async () => check(json({ action_plan: planOf('p2', '打印纸') })))
  await user.click(dialog.getByRole('button', { name: '确认记账' }))
  expect(await screen.findByText(/已执行/)).toBeTruthy()
  expect(screen.queryByRole('dialog')).toBeNull()
})

it('confirms no plan that says something else than the draft', async () => {
  // Withdrawing the plan fails, so p1 is still pending on the service while the draft already says
  // something else.
  const sent = serve({ 'POST /api/agent/action-plans/p1/cancel': () => json({ error: '稍后再试' }, 503) })
  const { user } = open(planned())
  await user.click(screen.getByRole('button', { name: '展开填写' }))
  await user.type(screen.getByRole('textbox', { name: '业务摘要' }), '两包')
  await user.click(screen.getByRole('button', { name: '退出填写' }))
  await user.click(screen.getByRole('button', { name: '确认记账' }))
  expect((await screen.findByRole('alert')).textContent).toMatch(/草稿在此方案之后有修改/)
  // The alert alone wouldn't be enough; no confirm request may have left the page either.
  expect(sent.some(({ path }) => path.endsWith('/confirm'))).toBe(false)
})
