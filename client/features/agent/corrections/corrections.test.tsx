/*
 * Exercises the correction panel shown beside a conversation, and the small rules it rests on,
 * against handlers that stand in for the service. A test first fills the shared `tasks`, then
 * opens a screen; the list handler reads that variable when a request arrives, and `sent` gathers
 * the requests for later checks. The screen tests switch tasks through the address, while one
 * small component of its own follows how instructions are issued. The tables towards the end call
 * the polling, formatting and runtime rules directly, without drawing anything.
 */
import { screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { Link } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { formatTaxAmount } from './amounts.ts'
import { assertTaxCorrectionRuntime } from './execute-step.ts'
import { useTaskBeside } from './task-beside.tsx'
import { taskPollInterval, usePortalRecords } from './tasks.ts'

/**
 * The full set of permissions is what `open` falls back on; tests about restraint pass a shorter
 * list instead.
 */
const everything = ['tax:view', 'tax:manage', 'tax:file', 'audit:snapshot']
const pictures = { before_screenshot: '/uploads/default/a.png', after_screenshot: '/uploads/default/b.png' }
const receipt = { receipt_number: 'HZ-1', ...pictures }

/**
 * A complete task with neutral values: no steps, no receipt, differences of zero. `change` is
 * spread last and so wins, which lets a test name just the fields it depends on.
 */
const task = (change: Partial<TaxCorrectionTask>): TaxCorrectionTask => ({
  id: 'a',
  status: 'IMPORTING',
  version: 3,
  fiscal_year: 2025,
  workbook: null,
  workbook_source: { file_url: '/uploads/default/w.xlsx', sha256: 'hash' },
  account_reconciliation: { cashDifference: 0, closedAccountDifference: 0 },
  financial_reconciliation: { balanceDifference: 0 },
  field_mappings: [],
  browser_actions: [],
  current_action_id: null,
  user_handoff: null,
  submission_receipt: null,
  acceptance_result: null,
  quarterly_correction_available: null,
  archive: null,
  is_archiving: false,
  tax_authority: '国家税务总局深圳市税务局',
  ...change,
})

/**
 * Not reset between tests, so a test that opens the panel has to assign its own tasks before it
 * does.
 */
let tasks: TaxCorrectionTask[]
let sent: SentRequest[]
/**
 * Makes a handler whose check fails with a single blocker. Tasks a and b get different texts, so
 * the text on the screen tells whose answer is being shown.
 */
const preflight = (blocker: string) => () =>
  json({
    modelStatus: 'FAIL',
    blockers: [blocker],
    workbook: {
      accounts: [],
      financials: { cash: null, totalAssets: null, annualAverageAssetsWan: null },
      fieldMappings: [],
    },
  })

beforeEach(() => {
  const of = (id: string) => `GET /api/tax-correction-tasks/${id}`
  // Looks up `tasks[0]` only when called: the tests assign their tasks after this hook has run.
  const answer = () => json(tasks[0])
  sent = serve({
    'GET /api/tax-correction-tasks': () => json(tasks),
    [`${of('a')}/workbook-preflight`]: preflight('甲的问题'),
    [`${of('b')}/workbook-preflight`]: preflight('乙的问题'),
    [`${of('a')}/events`]: () => json([]),
    [`${of('b')}/events`]: () => json([]),
    'POST /api/storage/access-url': () => json({ url: 'https://example.com/a.png' }),
    'POST /api/tax-correction-tasks/a/acceptance-result': answer,
    'POST /api/tax-correction-tasks/a/submission-receipt': answer,
  })
})

/**
 * The links stay mounted next to the panel and change only the query, so moving between tasks
 * doesn't remount the whole screen.
 */
const Beside = () => (
  <>
    <Link to="?task=b">b</Link>
    <Link to="?task=a">a</Link>
    {useTaskBeside()}
  </>
)
const open = (query: string, permissions = everything) =>
  openScreen(<Beside />, permissions, { path: `/agent${query}` })

it('asks for nothing without a task in the address, or for people who may not see taxes', async () => {
  tasks = [task({})]
  open('')
  open('?task=a', ['ai:view'])
  // Gives the event loop one turn. Without it the empty `sent` would be checked before a request
  // that starts a little later could show up.
  await new Promise((done) => setTimeout(done))
  expect(sent).toEqual([])
})

it('asks for what belongs to the shown task, wherever it stands in the list', async () => {
  // Task b stands second on purpose: a panel that simply took the first of the list would show the
  // blocker of a.
  tasks = [task({}), task({ id: 'b', fiscal_year: 2024 })]
  open('?task=b')
  expect(await screen.findByText('乙的问题')).toBeDefined()
  expect(screen.getByRole('heading', { name: '2024 报税更正任务' })).toBeDefined()
  // Matches the addresses below task a, such as its preflight, but not the list request, which is
  // expected.
  expect(pathsOf(sent).filter((path) => path.includes('/a/'))).toEqual([])
})

const step = { id: '01 打开 年度申报更正', kind: '打开 年度申报更正', status: 'queued' as const }

/** Shows the key of the step in hand; a press lets its machine die. */
const IssuedKey = () => {
  // The run names the same step throughout; only its status changes with the press, so a new key
  // can come from nothing else.
  const [status, setStatus] = useState<'active' | 'interrupted'>('active')
  const runtime_run = { run_id: 'r', action_id: step.id, runtime: 'opencode', status }
  const { instruction } = usePortalRecords(task({ browser_actions: [step], current_action_id: step.id, runtime_run }))
  return (
    <button type="button" onClick={() => setStatus('interrupted')}>
      {instruction?.action.idempotency_key}
    </button>
  )
}

it('takes a step whose machine has fallen silent by a new instruction', async () => {
  // Every request for an instruction counts up, so the key on the button tells how many have been
  // issued: "key 1" at first, "key 2" after the interruption.
  let keys = 0
  serve({
    'GET /api/tax-correction-tasks/a/visual-instruction': () =>
      json({ task_id: 'a', action: { id: step.id, idempotency_key: `key ${++keys}` } }),
    'GET /api/tax-correction-tasks/a/portal-observation': () => json(null),
  })
  const { user } = openScreen(<IssuedKey />, everything)
  await user.click(await screen.findByRole('button', { name: 'key 1' }))
  // Checked at once after the press, without waiting: the old key has to be gone even before the
  // new one arrives, or a stale instruction could still be carried out.
  expect(screen.queryByText('key 1')).toBeNull()
  expect(await screen.findByText('key 2')).toBeDefined()
})

it('keeps what was typed with its task, also while a conversation or another task is looked at', async () => {
  const confirmed = { submission_authorization: { confirmed_at: '2026-05-01T00:00:00Z' } }
  const submitting = { status: 'WAITING_FOR_SUBMISSION_CONFIRMATION', ...confirmed } as const
  // Both tasks stand at the same point and so show the same field; an empty field for b can then
  // only mean that the text of a wasn't carried over.
  tasks = [task(submitting), task({ ...submitting, id: 'b' })]
  const { user } = open('?task=a')
  // Looked up afresh each time, as an element kept from before may belong to a panel that is no
  // longer shown.
  const field = () => screen.findByPlaceholderText<HTMLInputElement>('提交回执号')
  await user.type(await field(), 'HZ-1')
  await user.click(screen.getByRole('link', { name: 'b' }))
  expect((await field()).value).toBe('')
  // Closes the panel altogether, so the text has to outlive its field and not just a change of
  // task.
  await user.click(screen.getByRole('button', { name: '返回会话' }))
  expect(screen.queryByRole('region', { name: '报税更正任务' })).toBeNull()
  await user.click(screen.getByRole('link', { name: 'a' }))
  expect((await field()).value).toBe('HZ-1')
})

it('shows the line of the return from which the signed change comes', async () => {
  // The difference is given with the line: 6000.35 − 5000.1 = 1000.25. The test expects that
  // figure as the change to be signed, and both values of the line next to the field's name.
  const line = { form: 'A100000', field: '实际应纳所得税额', original_value: 5000.1, proposed_value: 6000.35 }
  const field = { ...line, difference: 1000.25, source: '账簿', evidence_status: '', portal_status: '' }
  const field_mappings = [{ ...field, user_confirmation_status: '' }]
  tasks = [task({ status: 'WAITING_FOR_SUBMISSION_CONFIRMATION', field_mappings })]
  open('?task=a')
  expect(await screen.findByText('¥1,000.25')).toBeDefined()
  expect(screen.getByText('实际应纳所得税额：¥5,000.10 → ¥6,000.35')).toBeDefined()
})

it('records a refusal of the tax office only with its reason', async () => {
  tasks = [task({ status: 'SUBMITTED', submission_receipt: receipt })]
  const { user } = open('?task=a')
  await user.type(await screen.findByPlaceholderText('受理号'), 'SL-1')
  await user.type(screen.getByPlaceholderText('受理前截图地址'), pictures.before_screenshot)
  await user.type(screen.getByPlaceholderText('受理后截图地址'), pictures.after_screenshot)
  const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
  // Number and both pictures are filled in but no reason: acceptance can be recorded, a refusal
  // can't until the reason is typed.
  expect([button('登记已受理结果').disabled, button('登记需更正结果').disabled]).toEqual([false, true])
  await user.type(screen.getByPlaceholderText('未受理原因（已受理可留空）'), '附表缺失')
  await user.click(button('登记需更正结果'))
  await waitFor(() => expect(pathsOf(sent)).toContain('POST /api/tax-correction-tasks/a/acceptance-result'))
  // `expected_version` is the version of the task as it was shown, 3 by default.
  expect(sent.find(({ path }) => path.endsWith('acceptance-result'))?.body).toEqual({
    expected_version: 3,
    acceptance_number: 'SL-1',
    accepted: false,
    reason: '附表缺失',
    ...pictures,
  })
})

it('leaves the submission to those who may file', async () => {
  tasks = [task({ status: 'SUBMITTED', submission_receipt: receipt })]
  open('?task=a', ['tax:view', 'tax:manage'])
  expect((await screen.findAllByText('您没有此项操作的权限')).length).toBeGreaterThan(0)
  // `:disabled` also matches a field inside a disabled fieldset, where the field's own `disabled`
  // property would stay false.
  expect(screen.getByPlaceholderText('受理号').matches(':disabled')).toBe(true)
})

// A list not yet known is asked for again, an empty or wholly archived one isn't, and a single
// task still under way keeps the reading going for all.
it.each([
  [undefined, 10_000],
  [[], false],
  [['ARCHIVED', 'ARCHIVED'], false],
  [['ARCHIVED', 'IMPORTING'], 10_000],
] as const)('tasks that stand as %j are read again after %s', (statuses, interval) => {
  // The `?.` hands `undefined` on as it is, which keeps the unknown list apart from the empty one.
  expect(taskPollInterval(statuses?.map((status) => ({ status, is_archiving: false })))).toBe(interval)
})

// Sealing shortens the interval from 10,000 to 1,000, although the status by itself says nothing
// of it.
it('reads a task again soon while its snapshot is being sealed', () => {
  expect(taskPollInterval([{ status: 'ACCEPTED', is_archiving: true }])).toBe(1000)
})

// Two decimals at least and three at most: 1234.5 is padded, 1.2345 is rounded. The minus goes
// before the currency sign, as −0.1 shows.
it.each([
  [1234.5, '¥1,234.50'],
  [1.2345, '¥1.235'],
  [0, '¥0.00'],
  [-0.1, '-¥0.10'],
  ['约 3 万', '约 3 万'],
  [null, '—'],
])('writes %j as %s', (value, text) => expect(formatTaxAmount(value)).toBe(text))

// `toThrow` with a string looks for it within the message, so a telling part is enough. The
// connected "codex" row shows that a connection to the local runtime doesn't help a step that
// belongs to another.
it.each([
  ['opencode', false, '请先在 Zelmora AI 设置中连接本地 Runtime'],
  ['codex', true, '任务会保留在原步骤'],
  ['other', true, '未注册报税更正 Runtime：other'],
])('no other runtime takes over a step of %s', (name, isConnected, reason) => {
  expect(() => assertTaxCorrectionRuntime('opencode', true)).not.toThrow()
  expect(() => assertTaxCorrectionRuntime(name, isConnected)).toThrow(reason)
})
