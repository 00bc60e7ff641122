import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import TaxAdvancedPage from './tax-advanced-page.tsx'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T04:00:00Z') })
  return () => vi.useRealTimers()
})

const manager = ['tax:view', 'tax:manage', 'deduction:view', 'deduction:manage', 'deduction:configure']
const loss = { loss_year: 2021, original_amount: '300.00', expiry_year: 2026, notes: null }

it('lists losses with what is used of them, deletes one at a press, and lets the term follow the year', async () => {
  const losses = [
    { ...loss, id: 'a', remaining_amount: '100.50', status: 'active' },
    { ...loss, id: 'b', remaining_amount: '300.00', status: 'expired' },
  ]
  const sent = serve({
    'GET /api/tax-loss-carryforward': () => json(losses),
    'POST /api/tax-loss-carryforward': () => json(losses[0]),
    'DELETE /api/tax-loss-carryforward/a': () => json({ success: true }),
  })
  const { user } = openScreen(<TaxAdvancedPage />, manager)
  const [, first, second] = await screen.findAllByRole('row')
  expect(first?.textContent).toContain('199.50')
  expect(second?.textContent).toContain('已过期')
  await user.click(within(first as HTMLElement).getByRole('button', { name: /删除/ }))
  expect(sent.some(({ method }) => method === 'DELETE')).toBe(true)

  await user.click(screen.getByRole('button', { name: '新增亏损记录' }))
  const term = screen.getByRole('combobox', { name: /到期年度/ })
  expect(term.textContent).toBe('2030 (普通企业5年)')
  await user.clear(screen.getByLabelText(/亏损年度/))
  await user.type(screen.getByLabelText(/亏损年度/), '2022')
  expect(term.textContent).toBe('2027 (普通企业5年)')
  await user.type(screen.getByLabelText(/亏损金额/), '1200.5')
  await user.click(screen.getByRole('button', { name: '创建' }))
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    loss_year: 2022,
    original_amount: '1200.5',
    expiry_year: 2027,
  })
})

it('works out research costs while they are typed, and waits until other costs are within their cap', async () => {
  const expense = {
    id: 'a',
    fiscal_year: 2026,
    quarter: 3,
    total_rd_expense: '100.00',
    super_deduction_amount: '75.00',
    status: 'draft',
  }
  const sent = serve({
    'GET /api/tax-loss-carryforward': () => json([]),
    'GET /api/rd-expense-deductions': () => json([expense, { ...expense, id: 'b', quarter: null, status: 'filed' }]),
    'GET /api/rd-expense-deductions/summary/2026': () =>
      json({ record_count: 2, total_rd_expense: '200.00', total_super_deduction: '150.00' }),
    'POST /api/rd-expense-deductions': () => json(expense),
  })
  const { user } = openScreen(<TaxAdvancedPage />, manager)
  await screen.findByText('暂无亏损记录')
  await user.click(screen.getByRole('tab', { name: '研发费用加计扣除' }))
  await screen.findByText('350.00 元')
  const rows = screen.getAllByRole('row').map(({ textContent }) => textContent)
  expect([rows[1]?.includes('Q3'), rows[2]?.includes('已申报')]).toEqual([true, true])
  expect(screen.getAllByRole('button', { name: '确认研发费用记录' })).toHaveLength(1)

  await user.click(screen.getByRole('button', { name: '新增研发费用' }))
  const create = () => screen.getByRole('button', { name: '创建' }) as HTMLButtonElement
  await user.type(screen.getByLabelText(/人员人工费用/), '100000')
  const other = screen.getByLabelText(/其他相关费用/)
  await user.type(other, '10000.01')
  expect([create().disabled, !!screen.queryByText('超出上限')]).toEqual([true, true])
  await user.clear(other)
  await user.type(other, '10000')
  expect([create().disabled, !!screen.queryByText('超出上限')]).toEqual([false, false])
  screen.getByText('220,000.00 元')
  await user.click(create())
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    fiscal_year: 2026,
    quarter: null,
    personnel_cost: '100000',
    super_deduction_rate: '1',
  })
})
