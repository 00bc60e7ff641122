/*
 * Pins down where placeAccounts puts the accounts of an imported file in the default chart. Each
 * case gives rows of code, name and names above, and expects one code for each row in the same
 * order, with a list of doubts. A doubt tells the code, a reason and, where there is one, a free
 * code; answers passed in as chosen settle it.
 */
import { expect, it } from 'vitest'
import { DefaultChart } from '../bookkeeping/default-chart.ts'
import { placeAccounts } from './place-accounts.ts'

type File = [code: string, name: string, ...above: string[]][]

/**
 * The accounts in more are added to the default chart; chosen maps a code in doubt to the code
 * picked for it.
 */
const place = (file: File, more: [string, string][] = [], chosen: [string, string][] = []) => {
  const rows = file.map(([accountCode, accountName, ...namesAbove]) => ({ accountCode, accountName, namesAbove }))
  const chart = [...DefaultChart, ...more.map(([code, name]) => ({ code, name }))]
  const { codes, doubts } = placeAccounts(rows, chart, new Map(chosen))
  // Keeps three fields of a doubt, so the comparisons don't depend on others.
  return { codes, doubts: doubts.map(({ code, reason, free }) => [code, reason, free]) }
}

// The name outweighs the code: 4001 moves to 3001 as 实收资本 but stays as 基本生产. Without names, the
// code stands.
it.each<[string, File, string[]]>([
  [
    'a company on the general standard',
    [
      ['1002.01', '工行', '银行存款'],
      ['1101', '交易性金融资产'],
      ['4001', '实收资本'],
      ['4103', '本年利润'],
      ['4104.06', '未分配利润', '利润分配'],
      ['5001', '生产成本'],
      ['6001.01', '商品销售', '主营业务收入'],
      ['6403', '营业税金及附加'],
      ['6702', '信用减值损失'],
    ],
    ['1002.01', '1101', '3001', '3103', '3104.06', '4001', '5001.01', '5403', '6702'],
  ],
  [
    'one whose books are older than both standards',
    [
      ['1131', '应收账款'],
      ['2171.01', '应交增值税', '应交税金'],
      ['3101', '实收资本'],
      ['5701', '所得税'],
    ],
    ['1122', '2221.01', '3001', '5801'],
  ],
  [
    'a small enterprise with names of its own',
    [
      ['3001', '资本'],
      ['4001', '基本生产'],
      ['5001', '主营业务收入'],
    ],
    ['3001', '4001', '5001'],
  ],
  [
    'a file without names',
    [
      ['4001', ''],
      ['1002', ''],
    ],
    ['4001', '1002'],
  ],
])('finds the accounts of %s', (_, file, codes) => expect(place(file)).toEqual({ codes, doubts: [] }))

// The doubt is about 4201, though the file has only 4201.01.
it('asks where neither code nor name tells, and takes along what stands below', () => {
  const file: File = [
    ['4001', '实收资本'],
    ['4201.01', '回购', '库存股'],
    ['5201', '劳务成本'],
  ]
  expect(place(file).doubts).toEqual([
    ['4201', 'kind', '3201'],
    ['5201', 'kind', '4201'],
  ])
  // One answer for 4201 also moves 4201.01 to 3201.01. The answer for 5201 differs from the free
  // code offered, and is taken.
  expect(
    place(
      file,
      [],
      [
        ['4201', '3201'],
        ['5201', '4001'],
      ],
    ).codes,
  ).toEqual(['3001', '3201.01', '4001'])
  // Here no free code is offered.
  expect(place([['4001', '注册资金']]).doubts).toEqual([['4001', 'kind', undefined]])
})

it('puts no bank’s money on another bank', () => {
  const banks: [string, string][] = [
    ['1002.01', '招商银行'],
    ['1002.02', '工行'],
  ]
  // The first row follows its name to 1002.02. The second finds another name on its code and is
  // doubted; 1002.04 is offered because the third row takes 1002.03. Its entry in codes still
  // shows 1002.02, so codes can't be used before the doubts are settled.
  expect(
    place(
      [
        ['1002.01', '工行', '银行存款'],
        ['1002.02', '农行', '银行存款'],
        ['1002.03', '建行', '银行存款'],
      ],
      banks,
    ),
  ).toEqual({ codes: ['1002.02', '1002.02', '1002.03'], doubts: [['1002.02', 'name', '1002.04']] })
  // A longer name that begins with the account's name raises no doubt. An amount on 1002 itself
  // does, once the chart has accounts below it.
  expect(place([['1002.01', '招商银行杭州分行', '银行存款']], banks).doubts).toEqual([])
  expect(place([['1002', '银行存款']], banks).doubts).toEqual([['1002', 'parts', undefined]])
})
