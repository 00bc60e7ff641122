import { screen, waitFor, within } from '@testing-library/react'
import { Link, Route, Routes } from 'react-router'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, type SentRequest, serve } from '#client/core/testing/service.ts'
import type { PlanStatus } from '#domain/agent/plans/plans.ts'
import type { CustomLedgerPreviewResult } from '#domain/ledgers/custom/api.ts'
import { defaultCustomLedgerDefinition } from '#domain/ledgers/custom/definition.ts'
import { planWith } from '#domain/testing/action-plan.ts'
import { AddToDashboardButton } from './add-to-dashboard-button.tsx'
import CustomLedgerBuilderPage from './builder-page.tsx'
import { CustomLedgerContextEntry } from './context-entry.tsx'
import { CustomLedgerPreviewPanel } from './preview-panel.tsx'

const definition = defaultCustomLedgerDefinition('2026-12-23')
const view = { id: 'v1', name: '月报', latest_version: 4, latest_status: 'draft', latest_definition: definition }

const planOf = (status: PlanStatus, output_payload: unknown = null) =>
  planWith({
    id: 'p1',
    tool_name: 'apply_custom_ledger_view',
    preview_payload: { summary: '保存个性账本' },
    output_payload,
    status,
  })

const savingAnswers = {
  'POST /api/agent/tools/propose_custom_ledger_view/invoke': () => json({ action_plan: planOf('pending') }),
  'POST /api/agent/action-plans/p1/confirm': () =>
    json({ action_plan: planOf('completed', { viewId: 'v1', version: 5 }) }),
}

const edit = (path: string) => {
  const sent = serve({
    'GET /api/custom-ledger-views': () => json({ views: [view] }),
    ...savingAnswers,
  })
  const page = openScreen(
    <>
      <Link to="/custom-ledgers/v1/edit">回到标签</Link>
      <Routes>
        <Route path="/custom-ledgers/:id/edit" element={<CustomLedgerBuilderPage />} />
      </Routes>
    </>,
    ['ledger_views:view', 'ledger_views:manage'],
    { path },
  )
  return { ...page, sent }
}
const proposals = (sent: SentRequest[]) =>
  sent.filter(({ path }) => path.endsWith('/invoke')).map(({ body }) => (body as { arguments: object }).arguments)
const save = () => screen.findByRole('button', { name: '保存并查看改动' })

it('saves the version after the one that it opened, and then the one after its own', async () => {
  const { user, sent } = edit('/custom-ledgers/v1/edit')
  await user.click(await save())
  await user.click(await screen.findByRole('button', { name: '确认执行' }))
  await screen.findByRole('button', { name: '打开账本' })
  await user.click(await save())
  await waitFor(() =>
    expect(proposals(sent)).toMatchObject([
      { operation: 'update', viewId: 'v1', expectedVersion: 4, sharingScope: 'private' },
      { operation: 'update', viewId: 'v1', expectedVersion: 5 },
    ]),
  )
})

it('makes a ledger from a template over the days of its screen, and leads to it', async () => {
  const other = { ...definition, template: 'other' }
  const templates = [
    { id: 'other', name: '别的', definition: other },
    { id: 'cashflow_stability', name: '现金流稳定性', definition },
  ]
  const sent = serve({
    'GET /api/custom-ledger-views/catalog/definitions': () => json({ templates }),
    'POST /api/custom-ledger-views/preview': () => json({ code: 'INVALID', message: '日期不正确' }, 422),
    ...savingAnswers,
  })
  const entry = (
    <Routes>
      <Route path="/" element={<CustomLedgerContextEntry startDate="2026-11-01" endDate="2026-11-30" />} />
      <Route path="/custom-ledgers/v1" element="账本 v1" />
    </Routes>
  )
  const { user } = openScreen(entry, ['ledger_views:manage'])
  await user.click(screen.getByRole('button', { name: '创建个性账本视图' }))
  expect(await screen.findByRole('button', { name: '预览别的' })).toHaveProperty('disabled', true)
  await user.click(screen.getByRole('button', { name: '预览现金流稳定性' }))
  expect((await screen.findByText('无法加载账本预览')).parentElement?.textContent).toContain('日期不正确')
  await user.click(screen.getByRole('button', { name: '保存草稿并确认' }))
  await user.click(await screen.findByRole('button', { name: '确认执行' }))
  await user.click(await screen.findByRole('button', { name: '查看新建个性账本' }))
  expect(await screen.findByText('账本 v1')).toBeTruthy()
  const dateRange = { from: '2026-11-01', to: '2026-11-30' }
  expect(proposals(sent)).toMatchObject([
    { operation: 'create', name: '现金流稳定性', definition: { dataScope: { workspace: 'current', dateRange } } },
  ])
})

it('keeps making a copy after the address has forgotten that it is one', async () => {
  const { user, sent } = edit('/custom-ledgers/v1/edit?mode=duplicate')
  await user.type(await screen.findByRole('textbox', { name: '名称' }), '二')
  await user.click(screen.getByRole('link', { name: '回到标签' }))
  await user.click(await save())
  await waitFor(() => expect(proposals(sent)).toMatchObject([{ operation: 'create', name: '月报副本二' }]))
  expect(proposals(sent)[0]).not.toHaveProperty('viewId')
})

it.each([
  ['营业{Enter}', 'revenue', '营业收入'],
  ['Revenue', 'revenue', '营业收入'],
  ['New figure', 'new_figure', 'new_figure'],
])('takes %s for a figure, and shows it where the old one stood', async (typed, id, shown) => {
  const { user, sent } = edit('/custom-ledgers/v1/edit')
  const field = await screen.findByRole('combobox', { name: '指标1名称' })
  await user.clear(field)
  await user.type(field, typed)
  await user.click(await save())
  expect(field).toHaveProperty('value', shown)
  await waitFor(() =>
    expect(proposals(sent)).toMatchObject([{ definition: { metrics: [{ id }], components: [{ metricIds: [id] }] } }]),
  )
})

it('offers every figure by its name', async () => {
  const { user } = edit('/custom-ledgers/v1/edit')
  await user.click(await screen.findByRole('combobox', { name: '指标1名称' }))
  await user.click(screen.getByRole('option', { name: /^应收款项/ }))
  expect(screen.getByRole('combobox', { name: '指标1名称' })).toHaveProperty('value', '应收款项')
})

it('draws each part of a preview, and says what is missing', () => {
  const data: CustomLedgerPreviewResult = {
    components: [
      { id: 'cash', type: 'metric', metricIds: ['cash_balance', 'payable'], metrics: [] },
      { id: 'c2', type: 'status', title: '状态' },
      { id: 'c3', type: 'bar' },
      { id: 'c4', type: 'gap' },
    ],
    metrics: [{ id: 'cash_balance', value: 0 }, { id: 'payable' }],
    rows: [{ account_code: '1001', balance: '¥1.00', debit: '¥2.00' }, {}],
    gaps: [{ code: 'X' }],
    sourceCoverage: [
      { source: 'invoices', supported: false, matchedRows: 3 },
      { source: 'general_ledger', matchedRows: 0, rowCount: 12 },
      { source: 'other', rowCount: 12 },
    ],
  }
  openScreen(<CustomLedgerPreviewPanel data={data} />)
  const section = screen.getByRole('region', { name: '自定义账本预览' })
  expect(within(section).getByRole('alert').textContent).toBe('数据缺口X')
  const cards = within(section)
    .getAllByRole('heading', { level: 4 })
    .map((heading) => heading.parentElement?.textContent)
  expect(cards).toEqual([
    'cash现金余额0应付款项暂无',
    '状态暂无状态数据',
    'c3柱状图暂不支持',
    'c41 个数据缺口',
    '明细1001¥1.00暂无暂无',
  ])
  expect(within(section).getByText('来源覆盖：发票（暂不支持）、总账（无数据）、数据来源（12 条）')).toBeTruthy()
})

it('never puts a ledger into an arrangement that it could not read', async () => {
  let isReached = false
  const mine = [{ id: 'todos', visible: false, order: 7 }]
  const sent = serve({
    'GET /api/dashboard/layout': () => (isReached ? json({ layout: mine }) : json({ error: 'x' }, 400)),
    'PUT /api/dashboard/layout': () => json({}),
  })
  const { user } = openScreen(
    <Routes>
      <Route path="/" element={<AddToDashboardButton viewId="v1" />} />
      <Route path="/dashboard" element="首页" />
    </Routes>,
    ['dashboard:manage'],
  )
  const button = await screen.findByRole('button', { name: '加入首页仪表盘' })
  await waitFor(() => expect((button as HTMLButtonElement).disabled).toBe(false))
  await user.click(button)
  expect(sent.every(({ method }) => method === 'GET')).toBe(true)
  isReached = true
  await waitFor(() => expect((button as HTMLButtonElement).disabled).toBe(false))
  await user.click(button)
  expect(await screen.findByText('首页')).toBeTruthy()
  expect(sent.at(-1)?.body).toEqual({ layout: [...mine, { id: 'custom-ledger:v1', visible: true, order: 8 }] })
})
