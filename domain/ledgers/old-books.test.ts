import { expect, it } from 'vitest'
import type { BookAccount } from './books.ts'
import { incomeGapOf, lastYearOfOldBooks } from './old-books.ts'

type Moved = [code: string, name: string, debit: bigint, credit: bigint]

const accountsOf = (moved: Moved[]): BookAccount[] =>
  moved.map(([code, name, debit, credit]) => ({
    ...{ id: code, code, name },
    type: code.startsWith('5') ? 'profit_loss' : code.startsWith('3') ? 'equity' : 'asset',
    direction: /^(54|56|1)/.test(code) ? 'debit' : 'credit',
    movedBefore: { debit, credit },
  }))

const sales: Moved = ['5001', '主营业务收入', 900n, 900n]
const costs: Moved = ['5401', '主营业务成本', 500n, 500n]
/** The money side keeps all in balance. */
const taken = (...moved: Moved[]) =>
  accountsOf([...moved, ['1002', '银行存款', 0n, moved.reduce((sum, [, , debit, credit]) => sum + debit - credit, 0n)]])

it.each<[string, BookAccount[], Record<string, bigint>]>([
  [
    'interest received as a part of financial expenses',
    taken(
      sales,
      costs,
      ['5603', '财务费用', 0n, 0n],
      ['5603.01', '利息收入', 30n, 30n],
      ['3103', '本年利润', 500n, 930n],
    ),
    { 5001: -900n, 5401: 500n, '5603.01': -30n },
  ],
  [
    'the same in red, as some programs write it',
    taken(
      sales,
      costs,
      ['5603', '财务费用', 0n, 0n],
      ['5603.01', '利息收入', -30n, -30n],
      ['3103', '本年利润', 470n, 900n],
    ),
    { 5001: -900n, 5401: 500n, '5603.01': -30n },
  ],
  [
    'returned goods',
    taken(
      ['5001', '收入', 0n, 0n],
      ['5001.01', '商品销售', 900n, 900n],
      ['5001.02', '销售退回', 40n, 40n],
      ['3103', '本年利润', 0n, 860n],
    ),
    { '5001.01': -900n, '5001.02': 40n },
  ],
])('reads %s', (_, accounts, earned) => {
  const found = [...(lastYearOfOldBooks(accounts).earned ?? [])].filter(([, amount]) => amount !== 0n)
  expect(Object.fromEntries(found)).toEqual(earned)
  expect(incomeGapOf(accounts)).toBeUndefined()
})

it.each<[string, BookAccount[], bigint, string[]]>([
  [
    'a credit',
    taken(sales, costs, ['5603', '财务费用', 50n, 50n], ['3103', '本年利润', 520n, 900n]),
    30n,
    ['5401', '5603'],
  ],
  ['a debit', taken(sales, costs, ['3103', '本年利润', 500n, 860n]), 40n, ['5001']],
])('knows the profit and asks whose %s makes the difference', (_, accounts, amount, codes) => {
  const { earned, profit } = lastYearOfOldBooks(accounts)
  expect([earned, profit]).toEqual([undefined, codes[0] === '5001' ? -360n : -380n])
  expect(incomeGapOf(accounts)).toMatchObject({ amount, accounts: codes.map((code) => ({ code })) })
})

it('asks nothing where only the balances tell how the year went', () => {
  const accounts = taken(['5001', '主营业务收入', 0n, 0n], ['3103', '本年利润', 0n, 380n])
  expect(lastYearOfOldBooks(accounts)).toMatchObject({ earned: undefined, profit: -380n })
  expect(incomeGapOf(accounts)).toBeUndefined()
})
