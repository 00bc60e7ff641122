/*
 * Runs whole steps through the real dispatcher, transport and runtime; the agent, the desktop
 * bridge and the service are played by fakes. The fake agent answers from a list of pages, and the
 * fake service counts the task's version up with each change. The tests then compare the order,
 * versions and keys of the requests with what was done in the portal.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { storeTokens } from '#client/core/request/tokens.ts'
import { accessToken, json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import type { LocalRunRequest, LocalRunResult } from '#domain/agent/local/desktop.ts'
import { createDesktopPortalTransport } from './transport.ts'
import { VisualPortalRuntime } from './visual-runtime.ts'
import { dispatchVisualInstruction } from './visual-step.ts'

const id = '11111111-1111-4111-8111-111111111111'
const field = { form: '资产负债表', field: '货币资金' }
/**
 * Version 4 agrees with `expectedVersion` in `take` and with the counter set before each test; a
 * step is refused when instruction and task differ.
 */
const instruction = {
  task_id: 'task',
  expected_version: 4,
  action: {
    id: 'open-correction',
    kind: '打开更正',
    idempotency_key: 'key',
    observation_idempotency_prefix: 'seen:',
    allowed_field_updates: [field],
  },
  visual_protocol: { max_tax_tabs: 3 },
}
/**
 * `expectedPage` is what the second look has to show, so pages called `更正` in the tests below
 * stand for an act that worked.
 */
const target = { kind: 'click', target: 'viewport:120,240', semantic: '打开财务报表更正', expectedPage: '更正' }
const ended = {
  status: 'completed',
  persisted: true,
  runId: id,
  sessionId: id,
  chatId: id,
  jurisdiction: 'CN',
} as const

/** A desktop application whose agent sees these pages, one after the other, and the last one ever after. */
function portal(pages: object[], { located = target as object, tabs = 1, ...result }: Given = {}) {
  const asked: LocalRunRequest[] = []
  const runner = vi.fn(async (request: LocalRunRequest): Promise<LocalRunResult> => {
    asked.push(request)
    // Questions to the locator are told by their wording and don't use up a page. Other questions
    // take the next page until one is left: `首页`, `更正` gives `首页` once and `更正` from then on.
    const reply = request.question.includes('视觉定位器') ? located : pages.length > 1 ? pages.shift() : pages[0]
    return { ...ended, answer: JSON.stringify(reply), ...result }
  })
  const replies: Record<string, unknown> = {
    tax_correction_browser_portal_capture: { screenshotDataUrl: 'data:image/png;base64,AAAA' },
    tax_correction_browser_status: { tabs: Array(tabs).fill({ tabId: 'tab-1', pageFingerprint: '门户' }) },
  }
  // A command without an entry in `replies` answers undefined, which will do for those whose
  // result isn't used.
  const invoke = vi.fn(async (command: string, _: unknown) => replies[command])
  window.zelmoraDesktop = { invoke }
  const runtime = new VisualPortalRuntime(runner, { userId: id, workspaceId: 'w1', workspaceDirectory: '/books' })
  // `undefined` keeps the transport's own upload, so pictures really pass through the faked
  // storage route.
  const transport = createDesktopPortalTransport(runtime, undefined, instruction.action.allowed_field_updates)
  // `more` comes last, so a test can replace the run, the version or the instruction.
  const take = (more: object = {}) =>
    dispatchVisualInstruction({
      taskId: 'task',
      workspaceId: 'w1',
      expectedVersion: 4,
      instruction,
      transport,
      runtimeRunId: 'run',
      ...more,
    })
  const commands = () => invoke.mock.calls.map(([command]) => command.replace('tax_correction_browser_', ''))
  return { take, invoke, asked, commands }
}
/**
 * What isn't `located` or `tabs` overrides the result of the agent's run, such as `persisted:
 * false`.
 */
type Given = { located?: object; tabs?: number } & Partial<LocalRunResult>

const tasks = '/api/tax-correction-tasks/task'
let sent: SentRequest[]
let version: number
/**
 * Counts first and answers then: from 4, the first change brings 5.
 */
const changed = () => json({ version: ++version })
const answers = {
  'POST /api/storage/upload': () => json({ url: `/uploads/${sent.length}` }),
  // Not JSON on purpose of the case: an observation's answer is neither needed nor allowed to stop
  // the step.
  [`POST ${tasks}/portal-observation`]: () => new Response('noted'),
  [`POST ${tasks}/runtime-lifecycle`]: changed,
  [`POST ${tasks}/visual-action-result`]: changed,
}
const reports = (name: string) => sent.filter(({ path }) => path.endsWith(name)).map(({ body }) => body)

beforeEach(() => {
  storeTokens(accessToken('ann'))
  // Somebody looks at another company while the step runs.
  storeWorkspaceId('w2')
  // Set back for each test, since the expected versions below are counted from 4.
  version = 4
  sent = serve(answers)
})

it('does one issued act between two looks, and reports what it saw', async () => {
  const { take, invoke, asked } = portal([
    { page: '首页' },
    { page: '更正', fieldUpdates: [{ ...field, portalStatus: '已开放' }] },
  ])
  // Both calls are made before either has ended. They share one outcome, that of the first run, so
  // the portal is touched once and `second` appears nowhere.
  const [outcome, same] = await Promise.all([take(), take({ runtimeRunId: 'second' })])
  expect(same).toBe(outcome)
  // The start brings version 5 and the result 6; the two observations between them don't count.
  expect(outcome).toMatchObject({ kind: 'completed', task: { version: 6 }, runtimeRunId: 'run' })
  expect(pathsOf(sent).map((path) => path.split('/').at(-1))).toEqual([
    'runtime-lifecycle',
    'upload',
    'portal-observation',
    'upload',
    'portal-observation',
    'visual-action-result',
  ])
  // `w1` throughout, pictures included, although `w2` is the company at hand.
  expect(sent.map(({ headers }) => headers.get('x-workspace-id'))).toEqual(Array(6).fill('w1'))
  // The arguments are compared in full, so `expectedPage` slipping through to the desktop would
  // fail here.
  expect(invoke).toHaveBeenCalledWith('tax_correction_browser_portal_action', {
    taskId: 'task',
    runtimeRunId: 'run',
    action: {
      actionId: 'open-correction',
      idempotencyKey: 'key',
      kind: 'click',
      target: 'viewport:120,240',
      semantic: '打开财务报表更正',
    },
  })
  expect(reports('portal-observation')).toMatchObject([
    {
      idempotency_key: 'seen:run:before',
      page: '首页',
      timed_out: false,
      runtime: { name: 'opencode', run_id: 'run' },
    },
    { idempotency_key: 'seen:run:after', page: '更正', tax_tabs: [{ id: 'tab-1', page: '门户', status: 'kept' }] },
  ])
  // The result carries 5, which the start has brought. `note` is expected as an empty text
  // although the page gave none.
  expect(reports('visual-action-result')).toMatchObject([
    {
      expected_version: 5,
      idempotency_key: 'key',
      executed_actions: [{ kind: 'click', target: 'viewport:120,240', verified_by_after_screenshot: true }],
      field_updates: [{ ...field, portal_status: '已开放', note: '' }],
    },
  ])
  expect(asked[0]).toMatchObject({ module: 'tax-correction-visual', mode: 'agent', workspaceDirectory: '/books' })
})

const typed = (text: string) => ({ ...target, kind: 'type', text })
// `acts` says how often the portal was touched before the step gave up: 0 where the first look or
// the locator stopped it, 1 where the look afterwards didn't confirm the act. A trailing blank in
// `更正 ` is enough to miss the expected page. With a missing login, `kind` depends on the later
// look: `needs_user` if it still shows none, otherwise `blocked`.
it.each([
  { pages: [{ page: '首页', blockingLayers: ['温馨提示'] }], reason: '温馨提示' },
  { pages: [{ page: '首页', timedOut: true }], reason: '门户动作超时，已先完成视觉诊断：未识别原因' },
  { pages: [{ page: '登录', authenticated: false }], reason: '当前税务会话尚未认证', kind: 'needs_user' },
  { pages: [{ page: '登录', authenticated: false }, { page: '首页' }], reason: '当前税务会话尚未认证' },
  { pages: [{ page: '首页' }], located: { target: null }, reason: '视觉未识别到' },
  { pages: [{ page: '首页' }, { page: '更正 ' }], reason: '动作后页面未视觉确认到“更正”', acts: 1 },
  { pages: [{ page: '首页' }, { page: '更正', timedOut: true }], reason: '未诊断的门户阻塞层', acts: 1 },
  { pages: [{ page: '更正' }], located: typed('2025-12-31'), reason: '输入框最终值为 2025-12-31', acts: 1 },
])('leaves the page to the person: $reason', async ({ pages, located, reason, kind = 'blocked', acts = 0 }) => {
  // Copied, because the fake agent takes pages off the list it is given.
  const { take, commands, invoke } = portal([...pages], { located })
  const outcome = await take()
  // Three changes from 4: started brings 5, the result 6 and the interruption 7.
  expect(outcome).toMatchObject({ kind, task: { version: 7 }, reason: expect.stringContaining(reason) })
  expect(commands().filter((command) => command === 'portal_action')).toHaveLength(acts)
  expect(invoke).toHaveBeenCalledWith('tax_correction_browser_speak_handoff', {
    message: expect.stringContaining(reason),
  })
  expect(reports('visual-action-result')).toMatchObject([
    { expected_version: 5, executed_actions: [], blocking_overlay: expect.stringContaining(reason) },
  ])
  expect(reports('runtime-lifecycle')).toMatchObject([
    { expected_version: 4, transition: 'started' },
    { expected_version: 6, transition: 'interrupted' },
  ])
})

// A typed date has to be seen again as `inputDate`; for an amount such as `88000.00` the expected
// page is enough. One page serves for both looks here.
it.each([
  { located: typed('2025-12-31'), after: { page: '更正', inputDate: '2025-12-31' } },
  { located: typed('88000.00'), after: { page: '更正' } },
])('counts what was typed as done: $located.text', async ({ located, after }) => {
  expect(await portal([after], { located }).take()).toMatchObject({ kind: 'completed' })
})

// These failures come from different places, namely the tabs, the agent's run, the target and the
// field updates, yet each strikes before the portal is touched.
it.each([
  { error: 'Desktop 税务门户标签页拓扑无效', given: { tabs: 4 } },
  { error: '视觉 Runtime 未完成统一 Agent 运行', given: { persisted: false } },
  { error: '模型没有回答', given: { status: 'failed' as const, error: '模型没有回答' } },
  { error: '高风险门户目标', given: { located: { ...target, semantic: '正式提交' } } },
  { error: '签发字段范围', page: { page: '更正', fieldUpdates: [{ ...field, form: '利润表', portalStatus: '已改' }] } },
])('a failure ends the step with a word to the service: $error', async ({ error, given, page = { page: '更正' } }) => {
  const { take, commands } = portal([page], given)
  // A run that was interrupted is reported as `resumed` instead of `started`.
  await expect(take({ runtimeRunStatus: 'interrupted' })).rejects.toThrow(error)
  expect(commands()).not.toContain('portal_action')
  // No result was sent in between, so the interruption carries the 5 that the resumption brought.
  expect(reports('runtime-lifecycle')).toMatchObject([
    { transition: 'resumed' },
    { expected_version: 5, transition: 'interrupted' },
  ])
})

it('tells of an interruption by the version that the service gave last', async () => {
  // The start is answered without a version, so the result still goes out with 4 and brings 5. The
  // interruption says 5 and is refused; the refusal brings no version, so the second attempt says
  // 5 again.
  const refusals = [json({}), json({ message: '版本已变化' }, 409)]
  const noted: unknown[] = []
  sent = serve({
    ...answers,
    [`POST ${tasks}/runtime-lifecycle`]: ({ body }) => {
      noted.push(body)
      // Once both prepared answers are used up, the route counts on as usual, and the last attempt
      // succeeds.
      return refusals.shift() ?? changed()
    },
  })
  await expect(portal([{ page: '首页', blockingLayers: ['遮罩'] }]).take()).rejects.toThrow('版本已变化')
  expect(noted).toMatchObject([{}, { expected_version: 5 }, { expected_version: 5, transition: 'interrupted' }])
})

it('takes no step that was issued for another state of the task', async () => {
  const { take, commands } = portal([{ page: '首页' }])
  // The task is said to be at 5 while the instruction was issued for 4.
  await expect(take({ expectedVersion: 5 })).rejects.toThrow('税务视觉指令与当前任务版本不一致')
  // A key of blanks counts as no key.
  const action = { ...instruction.action, idempotency_key: ' ' }
  await expect(take({ instruction: { ...instruction, action } })).rejects.toThrow('Zelmora视觉动作缺少幂等键')
  // Both refusals come before the first command and the first request, so neither the portal nor
  // the service notices them.
  expect([...commands(), ...sent]).toEqual([])
})
