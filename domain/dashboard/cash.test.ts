/*
 * Checks when the bank's balance takes the place of the books' and how long a reconciliation
 * counts.
 */
import { expect, it } from 'vitest'
import type { DashboardKpis } from './api.ts'
import { applyBankReconciliation, stillHolds } from './cash.ts'

const cash = { balance: '1500.00', change_percent: 3, bank_account_id: 'a', last_entry_date: '2027-02-28' }
const kpis = { cash } as DashboardKpis
const completed = { status: 'completed' } as const

// `toBe` asks for the very same object back, not an equal copy.
it.each([
  ['no record', undefined],
  ['one that failed', { status: 'failed', adjusted_bank_balance: '1.00' } as const],
  ['one without a balance', { ...completed, adjusted_bank_balance: null }],
])('leaves the books alone with %s', (_, record) => expect(applyBankReconciliation(kpis, record)).toBe(kpis))

// The adjusted balance wins over `bank_balance`. The record has no balance of the books, so theirs
// is used: 1500.00 - 1234.50 = 265.50.
it('tells what the bank has confirmed, and how far the books are from it', () => {
  const record = { ...completed, adjusted_bank_balance: '1234.50', bank_balance: '7.00' }
  expect(applyBankReconciliation(kpis, record).cash).toEqual({
    ...cash,
    balance: '1234.50',
    book_balance: '1500.00',
    statement_balance: '1234.50',
    reconciliation_difference: '265.50',
    reconciliation_status: 'completed',
    balance_source: 'bank_reconciliation',
  })
})

// On 2027-03-10 the earliest end that still counts is 2027-02-28, the day before the month began;
// on 2027-04-01 it is 2027-03-31, so the same record has run out.
it.each([
  ['until the end of last month', {}, '2027-03-10', true],
  ['before the last entry', { last_entry_date: '2027-03-01' }, '2027-03-10', false],
  ['of books that took an earlier day since', { balance: '1400.00' }, '2027-03-10', false],
  ['of a month that is long over', {}, '2027-04-01', false],
])('a reconciliation %s', (_, books, today, isTrue) => {
  const record = { ...completed, book_balance: '1500.00', reconciliation_end_date: '2027-02-28' }
  expect(stillHolds(record, { ...cash, ...books }, today)).toBe(isTrue)
})
