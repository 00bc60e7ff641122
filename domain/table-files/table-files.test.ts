/*
 * Pins down how single cells become cents and days, how a table is found below titles, and how
 * lists of people are written as CSV.
 */
import { expect, it } from 'vitest'
import { amountIn, dayIn } from './cells.ts'
import { quotedCsv } from './csv.ts'
import { findTable } from './find-table.ts'

// 19.989999999999998 is no plain amount, so it is rounded to 15 digits, 19.99, and gives 1999
// cents. 12345678901234.56 is read directly; with a third decimal it needs that rounding, which
// refuses anything from 1e13 on.
it.each([
  ['1,234.50', 123_450n],
  ['￥1000', 100_000n],
  ['(元)', undefined],
  ['', 0n],
  [' - ', 0n],
  ['--', 0n],
  ['($5.00)', -500n],
  ['(-5.00)', undefined],
  ['-300', -30_000n],
  ['0.30000000000000004', 30n],
  ['19.989999999999998', 1999n],
  ['-5.551115123125783e-17', 0n],
  ['0.305', undefined],
  ['12abc', undefined],
  ['12345678901234.56', 1_234_567_890_123_456n],
  ['12345678901234.567', undefined],
  ['1.23456789012346E+19', undefined],
])('takes %j for %s cents', (cell, cents) => expect(amountIn(cell)).toBe(cents))

// 46025 counts days from 1899-12-30, and the .25 of a day is dropped.
it.each([
  ['2026/1/3', '2026-01-03'],
  ['20260103', '2026-01-03'],
  ['2026年1月3日', '2026-01-03'],
  ['2026-01-03 05:06:07', '2026-01-03'],
  ['2026-01-03T05:06', '2026-01-03'],
  ['20260103050607', '2026-01-03'],
  ['2026-01-03-05.06.07.123456', '2026-01-03'],
  ['46025', '2026-01-03'],
  ['46025.25', '2026-01-03'],
  ['2026-02-30', undefined],
  ['1/3/2026', undefined],
  ['合计', undefined],
])('takes %j for %s', (cell, day) => expect(dayIn(cell)).toBe(day))

// Trying a time from every place within the long gap would take quadratic time.
it('finds at once that a cell as long as a book holds no day and no amount', () => {
  expect(dayIn('- '.repeat(500_000))).toBeUndefined()
  expect(amountIn('1'.repeat(1_000_000))).toBeUndefined()
})

const columns = {
  day: ['交易日期', '日期'],
  income: ['收入金额', '期末余额借方'],
  outlay: ['支出金额', '期末余额贷方'],
}
/**
 * Lines are numbered before blank ones are dropped, as in a real file, so entries keep their
 * numbers across gaps.
 */
const read = (lines: string[][]) => {
  const rows = lines.map((cells, index) => ({ line: index + 1, cells })).filter(({ cells }) => cells.some(Boolean))
  return findTable(rows, columns, ['day'])?.map(({ line, values }) => [line, ...Object.values(values)])
}

// In the double heading a blank title takes over the one to its left: 期末余额 above 贷方 gives 期末余额贷方,
// the fifth column.
it.each<[string, string[][], unknown]>([
  [
    'titles above, and names with units and blanks',
    [['某银行'], [], ['日期[ Date ]', '账号', '收入 金额（元）'], ['3日', '1', '5']],
    [[4, '3日', '5', '']],
  ],
  [
    'the preferred name, and the later of two columns with one name',
    [
      ['日期', '交易日期', '收入金额', '收入金额'],
      ['1', '2', '3', '4'],
    ],
    [[2, '2', '4', '']],
  ],
  [
    'a heading in two rows',
    [
      ['日期', '期初余额', '', '期末余额', ''],
      ['', '借方', '贷方', '借方', '贷方'],
      ['a', '1', '2', '3', '4'],
    ],
    [[3, 'a', '3', '4']],
  ],
  ['no table', [['某银行'], ['金额', '1']], undefined],
])('finds a table with %s', (_, lines, entries) => expect(read(lines)).toEqual(entries))

it('writes lists of people so that spreadsheets neither run nor change what they hold', () => {
  const rows = [
    ['姓名', '备注'],
    ['张"三"', '=SUM(A1)'],
    ['007', '-30000'],
  ]
  // Even a plain negative number gets the tab here, unlike in csvLine. The heading stays unquoted.
  expect(quotedCsv(rows)).toBe('姓名,备注\r\n"张""三""","\t=SUM(A1)"\r\n"007","\t-30000"')
})
