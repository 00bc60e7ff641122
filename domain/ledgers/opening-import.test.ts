/*
 * Feeds small tables of cells to openingBalancesIn and compares the rows, or the error, that come
 * out. The cases go from reading codes and amounts, through choosing the column that holds the
 * closing balance, to refusals and to the figures of the year. The shared helper keeps only code,
 * debit and credit, so the last two tests call the importer themselves: one needs its currency
 * argument, the other the fields for the year and the names above.
 */
import { expect, it } from 'vitest'
import { tableOf } from '../table-files/testing.ts'
import { openingBalancesIn } from './opening-import.ts'

const heading = ['科目编码', '科目名称', '借方金额', '贷方金额']
/**
 * The heading is the first line, so messages call the first row of data 第2行. The kind is fixed to
 * Excel, which is why a heading alone is refused.
 */
const read = (...lines: string[][]) =>
  openingBalancesIn(tableOf(lines), 'Excel').map(
    ({ accountCode, debitAmount, creditAmount }) => `${accountCode} ${debitAmount} ${creditAmount}`,
  )

// In the second case 1122 adds up to 100 - 30 = 70, and -10 on the credit side of 2202 becomes 10
// on the debit side, which balances the 80 of 3001. In the third, 1122 may have both sides because
// others stand below it: its 100 - 30 must equal their sum, while the blank 2202 is not compared.
it.each<[string, string[][], string[]]>([
  [
    'codes of all levels as other programs write them, blank rows and totals',
    [
      ['100201', '工行', '60.00', ''],
      ['1002.1', '招行', '40', '-'],
      ['3001', '资本', '', '100'],
      ['1001', '', '0', ''],
      ['', '备注', '5', ''],
      ['合计', '', '100', '100'],
      ['制表人：王芳', '', '审核：', '2026-12-01'],
      ['打印日期:2026-12-01', '', '', '第1页/共1页'],
    ],
    ['1002.01 60.00 0.00', '1002.10 40.00 0.00', '3001 0.00 100.00'],
  ],
  [
    'a negative amount on the other side, and an account with a row for each customer',
    [
      ['1122', '甲', '100', ''],
      ['1122', '乙', '-30', ''],
      ['2202', '', '', '-10'],
      ['3001', '', '', '80'],
    ],
    ['1122 70.00 0.00', '2202 10.00 0.00', '3001 0.00 80.00'],
  ],
  [
    'totals on the accounts above, which may be blank or have both sides',
    [
      ['1122', '应收', '100', '30'],
      ['1122.01', '甲', '100', ''],
      ['1122.02', '乙', '', '30'],
      ['2202', '应付', '', ''],
      ['2202.01', '丙', '', '70'],
    ],
    ['1122.01 100.00 0.00', '1122.02 0.00 30.00', '2202.01 0.00 70.00'],
  ],
])('reads %s', (_, lines, rows) => expect(read(heading, ...lines)).toEqual(rows))

// Taking 借方 and 贷方 under 本期发生额 instead would give 1001 both 9 and 8, which is refused for an
// account with none below it.
it('takes the closing balances of a table that also tells what moved', () =>
  expect(
    read(
      ['科目余额表'],
      ['科目代码', '科目名称', '本期发生额', '', '期末余额', ''],
      ['', '', '借方', '贷方', '借方', '贷方'],
      ['1001', '现金', '9', '8', '1', ''],
      ['3001', '资本', '7', '6', '', '1'],
    ),
  ).toEqual(['1001 1.00 0.00', '3001 0.00 1.00']))

// The balance replaces whatever stood in 借方 and 贷方. A credit of -20 on 2202 turns into a debit of
// 20, so 100 + 20 meets the 120 of 3001. 平 passes here because its closing balance is blank, and
// the total row is dropped before its missing side could be refused.
it('takes each balance on the side that a column of its own names, not what moved', () =>
  expect(
    read(
      ['科目编码', '科目名称', '方向', '期初余额', '借方', '贷方', '方向', '期末余额'],
      ['1002', '银行存款', '借', '80', '50', '30', '借', '100'],
      ['1122', '应收账款', '平', '0', '20', '20', '平', ''],
      ['2202', '应付账款', '贷', '10', '0', '-10', '贷', '-20'],
      ['3001', '实收资本', '贷', '70', '', '', '贷方', '120'],
      ['合计', '', '', '', '', '', '', '5'],
    ),
  ).toEqual(['1002 100.00 0.00', '2202 20.00 0.00', '3001 0.00 120.00']))

/**
 * One row above the limit of 1000. All name the same account, so this also shows that rows are
 * counted before they are added up.
 */
const many = Array.from({ length: 1001 }, () => ['1001', '', '1', ''])

// Given an Error, toThrow compares the whole message, so wording and line numbers must match
// exactly. The order of checks matters too: 1002 with 5 above 4 is also out of balance, but the
// total is checked first. The last row has its x in the 21st column.
it.each<[string, string[][]]>([
  ['Excel文件数据不足。至少需要表头和一行数据。', [heading]],
  ['第2行: 缺少必需列(科目编码、科目名称)', [['科目编码'], ['1001']]],
  ['第2行: 科目编码"101"格式错误。应为4位数字(如1001)，下级科目如1002.01', [heading, ['101', '', '0', '0']]],
  ['第2行: 借方金额"12abc"格式错误。应为最多两位小数的数字', [heading, ['1001', '', '12abc', '']]],
  ['第2行: 科目"现金"同时有借方和贷方金额。每个科目只能有一侧金额。', [heading, ['1001', '现金', '1', '1']]],
  [
    '第2行: 科目1002的余额(借方5.00)与其下级科目合计(借方4.00)不一致。请核对后重新上传。',
    [heading, ['1002', '', '5', ''], ['1002.01', '', '4', '']],
  ],
  [
    '未找到余额。请把余额分别填写在“借方余额”和“贷方余额”两列后重新上传。',
    [
      ['科目编码', '科目名称', '余额'],
      ['1001', '现金', '1'],
    ],
  ],
  [
    '第2行: 余额方向"平"无法识别。应为“借”或“贷”。',
    [
      ['科目编码', '科目名称', '方向', '余额'],
      ['1001', '现金', '平', '1'],
      ['3001', '资本', '贷', '1'],
    ],
  ],
  ['未找到有效的余额数据', [heading, ['1001', '', '0', '-']]],
  ['借贷不平衡! 借方合计: ¥0.01, 贷方合计: ¥0.00, 差额: ¥0.01', [heading, ['1001', '', '0.01', '']]],
  ['Excel文件行数过多。最多支持1000行余额数据。', [heading, ...many]],
  ['Excel文件第2行列数过多。最多支持20列。', [heading, [...Array<string>(20).fill(''), 'x']]],
])('refuses with “%s”', (message, lines) => expect(() => read(...lines)).toThrow(new Error(message)))

it('names a difference in the money of the books', () => {
  // A plain string needs to match only part of the message, here its end.
  const table = tableOf([heading, ['1001', '', '0.01', '']])
  expect(() => openingBalancesIn(table, 'Excel', 'HKD')).toThrow('差额: HK$0.01')
})

const yearHeading = ['科目编码', '科目名称', '年初余额', '', '本年累计发生额', '', '期末余额', '']
const sides = ['', '', '借方', '贷方', '借方', '贷方', '借方', '贷方']

// Start plus debit less credit must give the closing balance: 40 + 90 - 30 = 100 for 1002.01, and
// -40 - 60 = -100 for 3001.
it('keeps how the year began and what it moved, with the names of the accounts above', () => {
  // The first pair goes on both 1002 and 1002.01. The upper row yields no result of its own; it is
  // checked as a total and lends its name.
  const year = (moved: string[][]) =>
    openingBalancesIn(
      tableOf([
        yearHeading,
        sides,
        ['1002', '银行存款', '40', '', ...(moved[0] ?? []), '100', ''],
        ['1002.01', '工行', '40', '', ...(moved[0] ?? []), '100', ''],
        ['3001', '实收资本', '', '40', ...(moved[1] ?? []), '', '100'],
        ['5001', '收入', '', '', ...(moved[2] ?? []), '', ''],
      ]),
      'CSV',
    ).map(({ accountCode, yearDebit, yearCredit, namesAbove }) => [accountCode, yearDebit, yearCredit, namesAbove])
  const told = [
    ['90', '30'],
    ['', '60'],
    ['5', '5'],
  ]
  // 5001 closes at zero but stays, because it moved 5 on both sides.
  expect(year(told)).toEqual([
    ['1002.01', '90.00', '30.00', ['银行存款']],
    ['3001', '0.00', '60.00', undefined],
    ['5001', '5.00', '5.00', undefined],
  ])
  // Without movements, they are derived as closing less start, 100 - 40 = 60. 5001 then has
  // neither balance nor movement and drops out.
  expect(year(told.map(() => ['', '']))).toEqual([
    ['1002.01', '60.00', '0.00', ['银行存款']],
    ['3001', '0.00', '60.00', undefined],
  ])
  // 40 + 90 - 31 is 99, not 100. The message names 1002.01 and not 1002, since the year is checked
  // only on accounts with none below them.
  expect(() => year([['90', '31'], ...told.slice(1)])).toThrow(
    '科目1002.01的年初余额加本年累计发生额(借方99.00)与期末余额',
  )
})
