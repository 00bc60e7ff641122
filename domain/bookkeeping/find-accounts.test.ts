/*
 * Runs searches over a small chart and compares the codes found, including their order, since the
 * best fit has to come first.
 */
import { expect, it } from 'vitest'
import { accountsFor } from './find-accounts.ts'

/**
 * The id is the code, so a parent can be given by its code.
 */
const account = (code: string, name: string, parent_id: string | null = null) => ({ id: code, code, name, parent_id })
const chart = [
  account('1001', '库存现金'),
  account('1002', '银行存款'),
  account('1002.01', '基本户', '1002'),
  account('1002.02', '工商银行一般户', '1002'),
  account('1012', 'Petty Cash'),
  account('5602', '管理费用'),
  account('5602.01', '办公费', '5602'),
  account('5602.02', '租赁费', '5602'),
  account('5603', '财务费用'),
]

// For 工行, account 1002.02 fits as the named part with 1/2, 1002 as the whole account with 1/3, and
// 1002.01 takes over the 1/3 of its parent. Equal fits stay in chart order.
it.each([
  ['', chart.map(({ code }) => code)],
  ['100', ['1001', '1002', '1002.01', '1002.02']],
  [' cash ', ['1012']],
  ['银行', ['1002', '1002.01', '1002.02']],
  ['工行', ['1002.02', '1002', '1002.01']],
  ['基本', ['1002.01']],
  ['100201', ['1002.01']],
  ['房租', ['5602.02', '5602', '5602.01']],
  ['手续费', ['5603']],
  ['9999', []],
])('finds for “%s” what has it in code or name, or is usually called so, and the accounts below', (text, codes) => {
  expect(accountsFor(chart, text).map(({ code }) => code)).toEqual(codes)
})
