/*
 * Puts the importers of staff, wages, income registers, bank statements and opening balances
 * through the same checks, so that they treat unknown columns, signatures and wrong rows alike.
 * Each entry brings a right file, one wrong row and a function that turns what its importer
 * reports, thrown or returned, into a list of sentences. The test at the end varies the right file
 * and looks at that list.
 */
import { expect, it } from 'vitest'
import { readBankStatement } from '../banking/lines/read-bank-statement.ts'
import { openingBalancesIn } from '../ledgers/opening-import.ts'
import { incomesIn, incomeTemplate } from '../payroll/registers/file.ts'
import type { IncomeRegister } from '../payroll/registers/register.ts'
import { incomeRegisters } from '../payroll/registers/registers.ts'
import type { Employee } from '../payroll/staff/api.ts'
import { employeesIn } from '../payroll/staff/file.ts'
import { wagesIn } from '../payroll/wages/file.ts'
import { faultsOf, tableOf } from './testing.ts'

const staff = [{ id: '7f1f36a2-7a53-4a3e-9c26-0d4c0ce6ba01', name: '王芳', id_card_no: null }] as Employee[]
const owner = { number: '6222', currency: 'CNY', otherNumbers: [], jurisdiction: 'CN', today: '2026-12-31' } as const

type Lines = string[][]
/** A file that is right, a row that can't be taken, and what an import finds wrong in a file. */
type Import = [name: string, file: [string[], ...Lines], wrong: string[], faults: (lines: Lines) => readonly string[]]

/**
 * Takes the heading from the register's own template, so the file follows its columns. The wrong
 * row is the right one with its first cell blank.
 */
function registerImport(register: IncomeRegister): Import {
  const [heading = []] = incomeTemplate(register)
  const cellUnder = (title: string): string => {
    const field = register.fields.find(({ label }) => title.startsWith(label))
    if (field?.options) return field.options[0]?.label ?? ''
    const cells = { employee: '王芳', text: '王芳', day: '2026-11-05', month: '2026-11', year: '2026', long: '' }
    // ID numbers stay blank, as does a title that no field's label begins; a type without an
    // example gets '1'.
    return field && field.type !== 'idNumber' ? (cells[field.type as keyof typeof cells] ?? '1') : ''
  }
  const right = heading.map(cellUnder)
  const read = (lines: Lines) => faultsOf(() => incomesIn(register, tableOf(lines), { staff, persons: [] }))
  return [register.texts.title, [heading, right], ['', ...right.slice(1)], read]
}

const imports: Import[] = [
  [
    '员工',
    [
      ['姓名', '入职日期'],
      ['王芳', '2026-01-01'],
    ],
    ['李雷', '去年'],
    (lines) => faultsOf(() => employeesIn(tableOf(lines))),
  ],
  [
    '工资',
    [
      ['姓名', '应发工资'],
      ['王芳', '8000'],
    ],
    ['李雷', '8000'],
    (lines) => faultsOf(() => wagesIn(tableOf(lines), staff)),
  ],
  ...incomeRegisters.filter(({ texts }) => texts.importTitle).map(registerImport),
  [
    '银行流水',
    [
      ['交易日期', '收入', '支出'],
      ['2026-12-01', '5', ''],
    ],
    ['12月', '5', ''],
    (lines) => readBankStatement(tableOf(lines).rows, owner)?.problems ?? [],
  ],
  [
    '期初余额',
    [
      ['科目编码', '科目名称', '借方', '贷方'],
      ['1001', '现金', '1', ''],
      ['3001', '资本', '', '1'],
    ],
    ['现金', '', '1', ''],
    (lines) => {
      try {
        // Only a throw counts here: the empty slice turns a successful read into the empty list
        // that means no faults.
        return openingBalancesIn(tableOf(lines), 'CSV').slice(0, 0).map(String)
      } catch (error) {
        return [String(error)]
      }
    },
  ],
]

it.each(imports)('takes a file of %s whole or names what it doesn’t know', (_, file, wrong, faults) => {
  const withColumn = (title: string, cell: string) => file.map((cells, place) => [...cells, place === 0 ? title : cell])
  expect(faults(file)).toEqual([])
  expect(faults(withColumn('序号', '7'))).toEqual([])
  // A dash reads as zero, so nothing would be lost with this unknown column; 500 in the next check
  // would be.
  expect(faults(withColumn('礼金', '-'))).toEqual([])
  expect(faults(withColumn('礼金', '500'))).toEqual([expect.stringContaining('不认识的列“礼金”')])
  // Without a title the column goes by its place, 第 3 列 beside two others.
  expect(faults(withColumn('', '500'))).toEqual([expect.stringContaining(`第 ${file[0].length + 1} 列`)])
  expect(faults([...file, ['制表人：张三', '审核：李四']])).toEqual([])
  expect(faults([...file, wrong])[0]).toMatch(new RegExp(`第 ?${file.length + 1} ?行`))
})
