import { expect, it } from 'vitest'
import type { DashboardKpis } from './api.ts'
import { applyBankReconciliation, isFreshReconciliation } from './cash.ts'

const kpis = { cash: { balance: '1500.00', change_percent: 3, bank_account_id: 'a' } } as DashboardKpis
const completed = { status: 'completed' } as const

it.each([
  ['no record', undefined],
  ['one that failed', { status: 'failed', adjusted_bank_balance: '1.00' } as const],
  ['one without a balance', { ...completed, adjusted_bank_balance: null }],
])('leaves the books alone with %s', (_, record) => expect(applyBankReconciliation(kpis, record)).toBe(kpis))

it('tells what the bank has confirmed, and how far the books are from it', () => {
  const record = { ...completed, adjusted_bank_balance: '1234.50', bank_balance: '7.00' }
  expect(applyBankReconciliation(kpis, record).cash).toEqual({
    balance: '1234.50',
    change_percent: 3,
    bank_account_id: 'a',
    book_balance: '1500.00',
    statement_balance: '1234.50',
    reconciliation_difference: '265.50',
    reconciliation_status: 'completed',
    balance_source: 'bank_reconciliation',
  })
})

it.each([
  ['2027-02-28', true],
  ['2027-02-27', false],
])('a reconciliation until %s counts in March: %s', (reconciliation_end_date, isFresh) =>
  expect(isFreshReconciliation({ ...completed, reconciliation_end_date }, '2027-03-10')).toBe(isFresh),
)
