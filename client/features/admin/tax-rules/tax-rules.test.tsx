/*
 * Drives the list and the editor through the rendered screen, with the service's answers given by
 * each test. The rule function builds an answer, open mounts the routes at a path with a set of
 * permission codes, and serve returns the requests it has received, so that a test can check both
 * what is shown and what was sent. Between them the tests follow the steps of a rule, the
 * read-only view, the checks on a new rule and a save refused for a newer version.
 */
import { cleanup, screen, waitFor, within } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import TaxRuleEditPage from './tax-rule-edit-page.tsx'
import TaxRulesPage from './tax-rules-page.tsx'

// The void matters: spyOn returns a function, and Vitest would take a function returned from
// beforeEach for a cleanup to be run after the test.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * The status doubles as the id, so paths such as /admin/tax-rules/draft say which rule is meant.
 * The rate of 0.03 differs from the 0.01 in force on purpose, as the list shows the latter only
 * where the two differ.
 */
const rule = (status: string, more: object = {}) => ({
  id: status,
  rule_key: `vat.test.${status}`,
  rule_type: 'vat_rate',
  name: `规则 ${status}`,
  description: null,
  version_number: 3,
  status,
  conditions: [{ field: 'monthly_sales', operator: 'lte', value: 100000 }],
  calculation: { type: 'percentage', rate: 0.03 },
  effective_from: '2026-01-01',
  effective_to: null,
  priority: 50,
  jurisdiction: 'CN',
  owner_team: 'compliance',
  authority_title: '税法',
  authority_reference: '第十条',
  authority_url: 'https://www.gov.cn/a',
  deterministic_fixtures: [{ name: '样例', base_amount: 100, expected_amount: 3, tolerance: 0.005, context: {} }],
  change_reason: '旧',
  is_active: true,
  calculation_in_force: { type: 'percentage', rate: 0.01 },
  preceded_by: ['免征'],
  followed_by: [],
  retired_at: null,
  ...more,
})

/**
 * The default codes allow both reading and changing; a test of the read-only view passes its own.
 * The route for "new" has no id parameter, and React Router prefers it to the one with :id
 * whatever their order.
 */
const open = (path: string, codes: ConsoleCode[] = ['rules:read', 'rules:manage']) =>
  openScreen(
    <OperatorContext value={{ isSuper: false, codes }}>
      <Routes>
        <Route path="/admin/tax-rules" element={<TaxRulesPage />} />
        <Route path="/admin/tax-rules/new" element={<TaxRuleEditPage />} />
        <Route path="/admin/tax-rules/:id" element={<TaxRuleEditPage />} />
      </Routes>
      <Toaster />
    </OperatorContext>,
    [],
    { path },
  )
/**
 * Waits for the field to appear, which a rule's form needs, as it is mounted only after the read.
 * The save button below is looked up at once, so a field must have been awaited first where the
 * rule is read from the service.
 */
const field = (name: string | RegExp) => screen.findByRole<HTMLInputElement>('textbox', { name })
const save = () => screen.getByRole('button', { name: '保存为草稿' })

it('offers each rule its next step, for the version that stands there, and names what tells of the old law', async () => {
  const entries = [{ id: '1', question: '征收率是多少？' }]
  const sent = serve({
    'GET /api/admin/tax-rules': () =>
      json([rule('draft'), rule('in_review'), rule('approved'), rule('published', { retired_at: '2026-01-01' })]),
    'POST /api/admin/tax-rules/approved/publish': () =>
      json(rule('approved', { status: 'published', outdated: { figures: ['1%'], entries } })),
  })
  const { user } = open('/admin/tax-rules')
  // The first row holds the column headings and is cut off.
  const rows = within(await screen.findByRole('table'))
    .getAllByRole('row')
    .slice(1)
  // The next step is the first button in its row. A published rule has none, so there the first
  // button is the menu, which has no text; hence the empty string in the expected list.
  const nextIn = (row: HTMLElement) => within(row).getAllByRole('button')[0]?.textContent
  expect(rows.map(nextIn)).toEqual(['提交审核', '运行验证并批准', '发布', ''])
  // The newest version says 0.03, so the 0.01 in force is shown beneath.
  expect(within(rows[0] as HTMLElement).getByText('1.00%')).toBeTruthy()
  expect(within(rows[0] as HTMLElement).getByText('后于 免征')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '规则 published 的更多操作' }))
  // This rule has a retired_at, so the act of retiring it is missing from the menu.
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['版本历史', '编辑'])
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '发布 规则 approved' }))
  expect(await screen.findByText('规则已发布，将按生效日期自动启用')).toBeTruthy()
  // The 3 is the version number of the row that was clicked.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ version_number: 3 })
  const asked = within(await screen.findByRole('dialog', { name: '请核对合规知识' }))
  expect(asked.getByText(/仍写有原来的1%/)).toBeTruthy()
  expect(asked.getByText('征收率是多少？')).toBeTruthy()
})

it('lets whoever may only look do no more than that', async () => {
  serve({
    'GET /api/admin/tax-rules': () => json([rule('draft')]),
    'GET /api/admin/tax-rules/draft': () => json(rule('draft')),
  })
  const { user } = open('/admin/tax-rules', ['rules:read'])
  await user.click(await screen.findByRole('button', { name: '规则 draft 的更多操作' }))
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['版本历史'])
  expect(screen.queryByRole('button', { name: /新建规则|提交审核/ })).toBeNull()
  // Takes the list off the document before the editor is opened; otherwise both screens would be
  // searched at once.
  cleanup()
  open('/admin/tax-rules/draft', ['rules:read'])
  // The fieldset is what's disabled. The input's own disabled property would still be false,
  // whereas the :disabled selector takes the fieldset into account.
  expect((await field('规则名称')).matches(':disabled')).toBe(true)
  expect(screen.queryByRole('button', { name: '保存为草稿' })).toBeNull()
})

it('asks for what a new rule lacks, and takes no empty number for 0', async () => {
  const sent = serve({
    'GET /api/admin/tax-rules': () => json([]),
    'POST /api/admin/tax-rules': () => json(rule('draft')),
  })
  const { user } = open('/admin/tax-rules/new')
  // Nothing is typed yet, so firstMissing stops the save and reports the name, the first on its
  // list.
  await user.click(save())
  expect(await screen.findByText('请填写规则名称')).toBeTruthy()
  expect(screen.queryByText('请填写本次创建或变更说明')).toBeNull()
  // These are the six fields that firstMissing asks for. With them filled in, the next save gets
  // as far as the RuleForm schema.
  for (const [name, text] of [
    ['规则名称', '减按 1%'],
    ['规则编号', 'vat.test.new.1'],
    ['文件名称', '公告'],
    ['文号或条款', '第一条'],
    ['官方网页', 'https://www.gov.cn/b'],
    ['创建说明', '新政策'],
  ] as const)
    await user.type(await field(name), text)
  await user.click(screen.getByRole('button', { name: '添加条件' }))
  // Misspelt on purpose: the message has to name the unknown field and offer the right one.
  await user.type(await field('第 1 个条件的字段'), 'montly_sales')
  await user.click(save())
  // The empty rate and the empty expected result are each reported as missing rather than read as
  // 0, in the same attempt as the fault in the condition.
  expect(await screen.findByText('请填写税率')).toBeTruthy()
  expect(screen.getByText(/“montly_sales”不可用.*monthly_sales/)).toBeTruthy()
  expect(screen.getByText('请填写预期结果')).toBeTruthy()
  expect(sent.some(({ method }) => method === 'POST')).toBe(false)

  await user.type(await field(/^税率/), '1%')
  // The message changes without another save.
  expect(await screen.findByText('税率应为数字')).toBeTruthy()
  await user.clear(await field(/^税率/))
  await user.type(await field(/^税率/), '0.01')
  // The comma is accepted: the request below carries 1000.
  await user.type(await field('预期结果'), '1,000')
  await user.clear(await field('第 1 个条件的字段'))
  await user.type(await field('第 1 个条件的字段'), 'monthly_sales')
  await user.type(await field('第 1 个条件的值'), '100000')
  // Two rows are added and only the third is filled in. The blank second row is dropped from the
  // draft, so the fault found at place 1 there has to be reported at row 2 of the form, counted
  // from 0.
  await user.click(screen.getByRole('button', { name: '添加条件' }))
  await user.click(screen.getByRole('button', { name: '添加条件' }))
  await user.type(await field('第 3 个条件的字段'), 'taxpayer_type')
  await user.type(await field('第 3 个条件的值'), '"small"')
  await user.click(save())
  // Goes from the message up to its list item and reads the first input there, which proves that
  // the message stands at the row where the value was typed.
  expect((await screen.findByText(/“taxpayer_type”的值应为/)).closest('li')?.querySelector('input')?.value).toBe(
    'taxpayer_type',
  )
  await user.clear(await field('第 3 个条件的值'))
  await user.type(await field('第 3 个条件的值'), '"small_scale"')
  await user.click(save())
  expect(await screen.findByText('规则草稿已创建，尚未影响在线计算')).toBeTruthy()
  // The sample's context was never typed; it is derived from the two conditions. The operator eq
  // and the tolerance are the values the form starts with.
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    calculation: { type: 'percentage', rate: 0.01 },
    conditions: [
      { field: 'monthly_sales', operator: 'eq', value: 100000 },
      { field: 'taxpayer_type', operator: 'eq', value: 'small_scale' },
    ],
    deterministic_fixtures: [
      { expected_amount: 1000, context: { monthlySales: 100000, taxpayerType: 'small_scale' }, tolerance: 0.005 },
    ],
  })
})

it('shows no form of a rule that couldn’t be loaded, and keeps what was typed when it is read anew', async () => {
  // Switches the service's answer from a refusal to the rule between the first read and the retry.
  let isThere = false
  const sent = serve({
    'GET /api/admin/tax-rules/published': () => (isThere ? json(rule('published')) : json({ message: '坏了' }, 400)),
    'PUT /api/admin/tax-rules/published': () =>
      json({ code: 'CHANGED_MEANWHILE', message: '其他人已保存版本 7', version_number: 7 }, 409),
  })
  const { user } = open('/admin/tax-rules/published')
  const retry = await screen.findByRole('button', { name: /重试/ })
  expect(screen.queryByRole('button', { name: '保存为草稿' })).toBeNull()
  isThere = true
  await user.click(retry)
  const name = await field('规则名称')
  // The rule comes with the reason '旧', but the field starts empty, as each new version needs a
  // reason of its own.
  expect([name.value, (await field('变更说明')).value]).toEqual(['规则 published', ''])
  expect(screen.getByRole<HTMLButtonElement>('combobox', { name: '规则类型' }).disabled).toBe(true)
  await user.type(await field('变更说明'), '更正')
  await user.click(save())
  expect(await screen.findByText('其他人已保存版本 7')).toBeTruthy()
  expect((await field('变更说明')).value).toBe('更正')
  // A function, so that the list is read afresh after the second save.
  const saves = () => sent.filter(({ method }) => method === 'PUT').map(({ body }) => body)
  expect(saves()).toMatchObject([
    { rule_key: 'vat.test.published', deterministic_fixtures: [{ context: { monthlySales: 100000 } }] },
  ])
  // The refusal carried version number 7, which the form has kept. The first request said 3 and
  // this one says 7, with no reload in between.
  await user.click(save())
  await waitFor(() => expect(saves()).toMatchObject([{ version_number: 3 }, { version_number: 7 }]))
})
