/*
 * Checks that a tax hint is chosen by the names of an account and those above it, whatever its
 * code.
 */
import { expect, it } from 'vitest'
import { AccountTaxHints, accountTaxHintFor } from './tax-hints.ts'

const chart = [
  { id: 'wages', name: '应付职工薪酬', parent_id: null },
  { id: 'dividends', name: '应付利润', parent_id: null },
  { id: 'founder', name: '张伟', parent_id: 'dividends' },
  { id: 'costs', name: '管理费用', parent_id: null },
  { id: 'dinners', name: '业务招待费', parent_id: 'costs' },
  { id: 'finance', name: '财务费用', parent_id: null },
  { id: 'fees', name: '手续费', parent_id: 'finance' },
]

// The account below 应付利润 gets the hint through its parent's name. 手续费 gets none, because the
// pattern for 财务费用 must match at the end of the path.
it.each([
  ['wages', undefined],
  ['dividends', '2211'],
  ['founder', '2211'],
  ['costs', undefined],
  ['dinners', '660201'],
  ['finance', '6603'],
  ['fees', undefined],
])('gives on the account “%s” the hint that its name asks for', (id, code) => {
  const account = chart.find((one) => one.id === id) ?? { id, name: '', parent_id: null }
  expect(accountTaxHintFor(account, chart)).toBe(code && AccountTaxHints[code])
})
