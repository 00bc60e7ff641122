import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import OpeningBalancesPage from './opening-balances-page.tsx'

const account = { account_type: 'asset', parent_id: null, is_active: true, balance_direction: 'debit' }
const accounts = [
  { ...account, id: 'a1', code: '1001', name: '库存现金' },
  { ...account, id: 'a2', code: '3001', name: '实收资本', account_type: 'equity', balance_direction: 'credit' },
]
const check = {
  ...{ is_balanced: true, debit_credit_balanced: true, difference: '0.00', total_debit: '0.00', total_credit: '0.00' },
  ...{ asset_total: '0.00', liability_total: '0.00', equity_total: '0.00', as_of_date: '2026-06-30' },
}

it('says while one types whether the balances add up, and what a year begun elsewhere lacks', async () => {
  serve({
    'GET /api/accounts': () => json(accounts),
    'GET /api/accounting-periods': () => json([{ id: 'p1', year: 2026, month: 7, period_type: 'month' }]),
    'GET /api/opening-balances': () => json([]),
    'POST /api/rpc/validate_opening_balance_trial_balance': () => json(check),
  })
  const { user } = openScreen(<OpeningBalancesPage />, ['entries:view', 'entries:edit'])
  expect(await screen.findByText('请补录本年累计发生额')).toBeTruthy()
  await user.type(await screen.findByLabelText('1001 库存现金 借方余额'), '500')
  expect(screen.getByText(/当前输入的借贷不平衡，差额 ¥500.00/)).toBeTruthy()
  await user.type(screen.getByLabelText('1001 库存现金 本年累计借方'), '100')
  expect(screen.getByText('借 400.00')).toBeTruthy()
  await user.type(screen.getByLabelText('3001 实收资本 贷方余额'), '500')
  expect(screen.getByText(/当前输入的借贷平衡/)).toBeTruthy()
})
