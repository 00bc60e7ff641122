/*
 * Checks how a flat list of accounts becomes a tree and how the next code below a parent is found.
 */
import { expect, it } from 'vitest'
import { buildAccountTree, nextChildAccountCode } from './account-tree.ts'
import type { Account } from './api.ts'

/**
 * The id equals the code, so the tests can name a parent by its code.
 */
const account = (code: string, parent_id: string | null = null): Account => ({
  id: code,
  code,
  name: code,
  account_type: 'asset',
  balance_direction: 'debit',
  level: code.split('.').length,
  parent_id,
  is_active: true,
  is_system: false,
  is_leaf: true,
  description: null,
})

it('puts accounts below their parents, and at the top when the parent is missing', () => {
  // Children come before their parent and out of order, which proves that neither linking nor
  // sorting relies on the input's order.
  const tree = buildAccountTree([
    account('1002.02', '1002'),
    account('1405.01', '1405'),
    account('1002.01', '1002'),
    account('1002'),
  ])
  expect(tree.map(({ code, children }) => [code, children.map((child) => child.code)])).toEqual([
    ['1002', ['1002.01', '1002.02']],
    ['1405.01', []],
  ])
})

// Gaps aren't filled, and two digits are a minimum width: 99 is followed by 100.
it.each([
  [[], '1002.01'],
  [['1002.01', '1002.07'], '1002.08'],
  [['1002.99'], '1002.100'],
])('suggests the next code after %j', (children, next) =>
  expect(
    nextChildAccountCode(
      account('1002'),
      children.map((code) => account(code, '1002')),
    ),
  ).toBe(next),
)
