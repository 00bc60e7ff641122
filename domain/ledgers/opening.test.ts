/*
 * Tries the helpers for opening balances on literal cells: reading a filled-in template, knowing
 * another program's heading, bringing codes into one form and adding up. A template line is taken
 * only if its code can be read and belongs to one of the leaf accounts set up here.
 */
import { expect, it } from 'vitest'
import type { Account } from '../bookkeeping/api.ts'
import { accountCodeIn, isOtherTable, leafAccounts, openingTotals, readOpeningLines } from './opening.ts'

/**
 * The id equals the code, so ids in the results read as codes.
 */
const account = (code: string, parent_id: string | null = null) => ({ id: code, code, parent_id }) as Account
/**
 * 1002 drops out because two others name it as their parent.
 */
const accounts = leafAccounts([
  account('1001'),
  account('1002'),
  account('1002.01', '1002'),
  account('1002.10', '1002'),
])

it('reads a filled-in template and names what it had to leave out', () => {
  const lines = [
    ['科目代码', '科目名称', '科目类型', '借方余额', '贷方余额'],
    ['1001', '现金, 人民币', '资产', '1,234.50', ''],
    ['1002.1', '', '', '0', '-3'],
    ['1002', '', '', '5', '0'],
    ['1002.01', '', '', 'viel', '0'],
    ['100201', '', '', '8', ''],
    ['1001', '', '', '7', '0'],
    ['1001', '现', '资产'],
  ].map((cells, index) => ({ line: index + 1, cells }))
  // Both full lines for 1001 come back in their order, not merged, so whoever stores them must let
  // the later one win. Its third line has no amount cells and is skipped, as are the parent 1002
  // and the amount that is no number.
  expect(readOpeningLines(lines, accounts)).toEqual({
    rows: [
      { accountId: '1001', debit: 123_450n, credit: 0n },
      { accountId: '1002.10', debit: 0n, credit: -300n },
      { accountId: '1002.01', debit: 800n, credit: 0n },
      { accountId: '1001', debit: 700n, credit: 0n },
    ],
    skipped: ['1002', '1002.01', '1001'],
  })
})

// Only the fourth and fifth cells are looked at; where they are absent, the heading passes.
it.each<[string[], isOther: boolean]>([
  [['科目代码', '科目名称', '科目类型', '借方余额', '贷方余额'], false],
  [['代码', '名称'], false],
  [['科目编码', '科目名称', '期末借方余额', '期末贷方余额', '本年累计借方'], true],
  [['科目编码', '科目名称', '方向', '本年累计借方', '本年累计贷方', '期末余额'], true],
])('knows %s as a table of other books: %s', (cells, isOther) => expect(isOtherTable({ line: 1, cells })).toBe(isOther))

// 10020007 first reads as 1002.00.07, which is rejected for its .00, and then as 1002.07. Only a
// single digit after a dot gains a zero behind it: 1002.1 is 1002.10, but 1002-1 is 1002.01.
it.each([
  ['100201', '1002.01'],
  ['10020103', '1002.01.03'],
  ['1002001', '1002.01'],
  ['1002001012', '1002.01.12'],
  ['10020007', '1002.07'],
  ['1122_001', '1122.01'],
  ['1002-01', '1002.01'],
  ['1002-1', '1002.01'],
  ['2221.001.003', '2221.01.03'],
  ['1002.1', '1002.10'],
  ['１００２．０１', '1002.01'],
  ['1122100', undefined],
  ['1122_100', undefined],
  ['2221010101', undefined],
  ['100', undefined],
])('reads the account %s as %s', (cell, code) => expect(accountCodeIn(cell)).toBe(code))

// The difference keeps its sign: debit less credit.
it('adds up to the cent', () =>
  expect(
    openingTotals([
      { accountId: 'a', debit: 6n, credit: 0n },
      { accountId: 'b', debit: 0n, credit: 5n },
    ]),
  ).toEqual({
    debit: 6n,
    credit: 5n,
    difference: 1n,
  }))
