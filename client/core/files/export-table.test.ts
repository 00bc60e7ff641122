/*
 * Pins the exact rows of a sheet, the time in file names, and the tab put before text that a
 * spreadsheet would run as a formula.
 */
import { expect, it } from 'vitest'
import { guardCsvCell } from '#domain/table-files/csv.ts'
import { exportTimestamp, sheetRows } from './export-table.ts'

const bold = { type: String, fontWeight: 'bold' }
const title = { ...bold, value: '余额表', fontSize: 14 }
const heading = (value: string, align: string) => ({ ...bold, value, align })

it('puts company, title and period above the columns of the first record', () => {
  // The second record's extra field gets no column, and its missing amount becomes an empty cell.
  const records = [
    { 科目: '1001', 金额: 12.5 },
    { 科目: '1002', 备注: '多出来的' },
  ]
  expect(sheetRows(records, { companyName: '甲公司', title: '余额表', periodInfo: '2026年' })).toEqual([
    ['甲公司'],
    [],
    [title],
    ['2026年'],
    [],
    [heading('科目', 'left'), heading('金额', 'right')],
    ['1001', 12.5],
    ['1002', ''],
  ])
  // Without records there are no headings either.
  expect(sheetRows([], { title: '余额表' })).toEqual([[title]])
})

// Months count from zero: 2 is March.
it('names files by the time', () => expect(exportTimestamp(new Date(2025, 2, 1, 9, 30, 5))).toBe('20250301_093005'))

it.each([
  ['=1+1', '\t=1+1'],
  ['@SUM(A1)', '\t@SUM(A1)'],
  ['＝1+1', '\t＝1+1'],
  ['甲=乙', '甲=乙'],
])('keeps a spreadsheet from running %s', (text, safe) => expect(guardCsvCell(text)).toBe(safe))
