import { screen, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { registerBlockerFixHandler } from '#client/core/errors/blocker-slot.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import TaxCalculatorPage from './tax-calculator-page.tsx'

const answer = {
  taxable_amount: '120000.00',
  output_vat: '1200.00',
  input_vat: '0.00',
  vat_payable: '1200.00',
  tax_context: { location_label: '杭州市', as_of_date: '2025-12-31', eligible_special_zone_codes: [] },
  rule: {
    version_id: 'reduced',
    name: '小规模纳税人减按1%征收',
    authority_title: '增值税法',
    authority_reference: '增值税法',
    authority_url: 'https://example.com/law',
  },
}
const accountant = ['tax:view', 'tax:calculate']

const small = { field: 'taxpayer_type', operator: 'eq', value: 'small_scale' }
const policy = (id: string, rate: number, ...more: object[]) => ({
  id,
  calculation: { type: 'percentage', rate },
  conditions: [small, ...more],
  policy_reference: '公告',
  effective_to: '2027-12-31',
})
const policies = [
  policy('free', 0, { field: 'monthly_sales', operator: 'lte', value: 100_000 }),
  policy('reduced', 0.01),
]

function open(answers: Parameters<typeof serve>[0], { permissions = accountant, taxpayer_type = 'small_scale' } = {}) {
  const sent = serve({
    'GET /api/accounting-periods': () => json([]),
    'GET /api/tax-policies': () => json({ policies }),
    ...answers,
  })
  const company = { taxpayer_type, default_vat_rate: null, jurisdiction_profile: { jurisdiction: 'CN' } }
  return { ...openScreen(<TaxCalculatorPage />, permissions, { company }), sent }
}
const vat = () => within(screen.getByRole('region', { name: '增值税计算器' }))

it('shows the tax with the rule behind it, and says when the chosen quarter is another one', async () => {
  vi.setSystemTime('2025-12-23T04:00:00Z')
  const { user, sent } = open({ 'POST /api/tax/vat': () => json(answer) })
  expect(await vat().findByText(/月销售额≤ 10万元免征增值税，> 10万元全额适用征收率 1%/)).toBeTruthy()
  await user.type(vat().getByLabelText(/^销售额（不含税）/), '120000')
  await user.clear(vat().getByLabelText(/^其中：已开专用发票/))
  await user.type(vat().getByLabelText(/^其中：已开专用发票/), '800')
  await user.click(vat().getByRole('button', { name: '计算应纳税额' }))
  const result = within(await screen.findByRole('region', { name: '计算结果' }))
  expect(result.getByText('2025年第4季度 增值税计算结果')).toBeTruthy()
  expect(result.getByText('1% (小规模优惠)')).toBeTruthy()
  expect(result.getByRole('link', { name: '查看权威原文' }).getAttribute('href')).toBe('https://example.com/law')
  expect(sent.find(({ path }) => path === '/api/tax/vat')?.body).toMatchObject({
    taxpayer_type: 'small_scale',
    period_start_date: '2025-10-01',
    period_end_date: '2025-12-31',
    financial_data: { total_sales: '120000.00', special_invoice_sales: '800.00' },
  })
  await user.click(vat().getByRole('combobox', { name: '季度' }))
  await user.click(screen.getByRole('option', { name: '第1季度' }))
  expect(result.getByText('以下仍是2025年第4季度的计算结果，请重新计算。')).toBeTruthy()
  vi.useRealTimers()
})

it('asks for the sales before and after a change of the rule, and adds them up', async () => {
  vi.setSystemTime('2025-12-23T04:00:00Z')
  const periods = [
    { start: '2025-10-01', end: '2025-11-30' },
    { start: '2025-12-01', end: '2025-12-31' },
  ]
  let isTold = false
  const { user, sent } = open({
    'POST /api/tax/vat': () =>
      isTold ? json(answer) : json({ code: 'TAX_RULE_CHANGES', message: '有变化', periods }, 422),
  })
  const calculate = () => user.click(vat().getByRole('button', { name: '计算应纳税额' }))
  await user.type(vat().getByLabelText(/^销售额（不含税）/), '500')
  await calculate()
  const parts = await vat().findAllByRole('group')
  isTold = true
  for (const [place, amount] of ['300', '200'].entries())
    await user.type(within(parts[place] as HTMLElement).getByLabelText(/^销售额（不含税）/), amount)
  await calculate()
  await screen.findByRole('region', { name: '计算结果' })
  expect(sent.filter(({ path }) => path === '/api/tax/vat').at(-1)?.body).toMatchObject({
    financial_data: { total_sales: '500.00' },
    parts: [
      { start: '2025-10-01', total_sales: '300.00' },
      { start: '2025-12-01', total_sales: '200.00' },
    ],
  })
  vi.useRealTimers()
})

it('opens the income tax with the present quarter, and offers its figures', async () => {
  vi.setSystemTime('2025-08-23T04:00:00Z')
  const period = { period_type: 'quarter', year: 2025, status: 'open' }
  const periods = [
    { ...period, id: 'q2', quarter: 2, start_date: '2025-04-01' },
    { ...period, id: 'q3', quarter: 3, start_date: '2025-07-01' },
    { ...period, id: 'q4', quarter: 4, start_date: '2025-10-01' },
  ]
  const { user } = open({ 'GET /api/accounting-periods': () => json(periods) })
  await user.click(screen.getByRole('tab', { name: '企业所得税' }))
  expect(screen.getByRole('combobox', { name: '季度' }).textContent).toBe('第三季度')
  expect(screen.getByRole('combobox', { name: '选择会计期间' }).textContent).toBe('2025年第3季度')
  vi.useRealTimers()
})

it('sends nothing that it could not read', async () => {
  const { user, sent } = open({})
  await user.type(vat().getByLabelText(/^销售额（不含税）/), '-1')
  await user.click(vat().getByRole('button', { name: '计算应纳税额' }))
  await user.clear(vat().getByLabelText(/^销售额（不含税）/))
  await user.type(vat().getByLabelText(/^销售额（不含税）/), '100')
  await user.type(vat().getByLabelText('免税销售额'), 'x')
  await user.click(vat().getByRole('button', { name: '计算应纳税额' }))
  expect(sent.filter(({ method }) => method === 'POST')).toEqual([])
})

it('goes on once the place is confirmed, and shows the result then', async () => {
  let isConfirmed = false
  const blocker = { code: 'TAX_LOCATION_CONFIRMATION_REQUIRED', message: '请先确认税务所在地' }
  const { user } = open({ 'POST /api/tax/vat': () => (isConfirmed ? json(answer) : json(blocker, 409)) })
  const help = vi.fn()
  const forget = registerBlockerFixHandler(help)
  await user.type(vat().getByLabelText(/^销售额（不含税）/), '120000')
  await user.click(vat().getByRole('button', { name: '计算应纳税额' }))
  await vi.waitFor(() => expect(help).toHaveBeenCalled())
  isConfirmed = true
  help.mock.lastCall?.[0].retry()
  await screen.findByRole('region', { name: '计算结果' })
  forget()
})

it('offers the calculators only to who may calculate', () => {
  open({}, { permissions: ['tax:view'] })
  expect(screen.getAllByRole('tab').map(({ textContent }) => textContent)).toEqual(['个税速算', '计算历史'])
})
