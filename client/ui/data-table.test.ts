import { expect, it } from 'vitest'
import { type Column, recordsOf } from './data-table.tsx'

const columns: Column<[name: string, amount: string]>[] = [
  { title: '科目', value: ([name]) => name },
  { title: '余额', value: ([, amount]) => amount, isAmount: true, hasTotal: true, side: () => '借' },
]

it('gives a file the totals of the screen, to the cent, and none of an empty table', () => {
  expect(
    recordsOf(
      [
        ['现金', '0.10'],
        ['银行', '0.20'],
      ],
      columns,
    ),
  ).toEqual([
    { 科目: '现金', 余额方向: '借', 余额: 0.1 },
    { 科目: '银行', 余额方向: '借', 余额: 0.2 },
    { 科目: '合计', 余额: 0.3 },
  ])
  expect(recordsOf([], columns)).toEqual([])
})
