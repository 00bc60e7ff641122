import { z } from 'zod'
import { monthOf } from '../../dates.ts'
import { isMasked, lastFour, plainNumber, shownNumber } from '../../id-number.ts'
import type { TableFile } from '../../table-files/api.ts'
import { type CheckedRow, checkedRows, typedAmount } from '../../table-files/checked-rows.ts'
import type { Columns } from '../../table-files/find-table.ts'
import type { Employee } from '../staff/api.ts'
import { mostWages, type PayrollRecord } from './api.ts'
import { WageEntry } from './inputs.ts'

/** The file of a month's wages: an export can be filled in and imported again. */
export const payrollCsvHeader = [
  '员工姓名',
  '身份证号(辅助匹配)',
  '应发工资*',
  '社保',
  '公积金',
  '其他扣除',
  '专项附加扣除',
  '备注',
  '// 以下为只读导出字段',
  '应纳税所得',
  '代扣个税',
  '实发',
] as const

export function payrollRows(records: readonly PayrollRecord[], staff: readonly Employee[]): string[][] {
  const numbers = new Map(staff.map(({ id, id_card_no }) => [id, id_card_no]))
  const shown = (id: string) => {
    const number = numbers.get(id)
    return number ? shownNumber(number) : ''
  }
  return [
    [...payrollCsvHeader],
    ...records.map((record) => [
      record.employee_name,
      shown(record.employee_id),
      record.gross_salary,
      record.social_insurance,
      record.housing_fund,
      record.other_deduction,
      record.special_deduction,
      record.remark ?? '',
      '',
      record.taxable_income,
      record.income_tax,
      record.net_salary,
    ]),
  ]
}

/** Whoever works here, or still did in that month, can be paid for it. */
export const payableIn = (staff: readonly Employee[], month: string): Employee[] =>
  staff.filter(({ status, leave_date }) => status === 'active' || (leave_date !== null && monthOf(leave_date) >= month))

/** Who is meant by a name and whatever the file knows of the number; a sentence where that can't be told for sure. */
export function payeeIn(staff: readonly Employee[], name: string, typedNumber: string): Employee | string {
  const number = plainNumber(typedNumber)
  const numbered = !isMasked(number) && staff.find(({ id_card_no }) => id_card_no && plainNumber(id_card_no) === number)
  if (numbered) return numbered
  const named = staff.filter((employee) => employee.name === name)
  const endsAlike = ({ id_card_no }: Employee) => id_card_no !== null && lastFour(id_card_no) === lastFour(number)
  const [known, ...alike] = isMasked(number) ? named.filter(endsAlike) : []
  if (known && alike.length === 0) return known
  const [only, ...others] = named
  if (!only) return `本月可发工资的员工中没有“${name}”，请先核对员工档案`
  if (others.length > 0) return `有多名员工叫“${name}”，请填写与员工档案一致的完整证件号码`
  return number && only.id_card_no ? `证件号码与“${name}”的员工档案不一致` : only
}

const columns = {
  employee_name: ['员工姓名', '姓名'],
  id_card_no: ['身份证号', '身份证号(辅助匹配)', '证件号码'],
  gross_salary: ['应发工资', '应发'],
  social_insurance: ['社保', '社会保险'],
  housing_fund: ['公积金', '住房公积金'],
  other_deduction: ['其他扣除'],
  special_deduction: ['专项附加扣除', '专项附加'],
  remark: ['备注'],
} satisfies Columns<string>

/** Whoever was found by name and number, or the reason why not. */
const Payee = z.custom<Employee | string>().transform((payee, { addIssue }) => {
  if (typeof payee !== 'string') return payee.id
  addIssue({ code: 'custom', message: payee })
  return z.NEVER
})

const WageRow = WageEntry.omit({ employee_id: true })
  .extend({ employee_name: Payee })
  .transform(({ employee_name: employee_id, ...wage }) => ({ ...wage, employee_id }))

/** The wages in a file of our own or of another program; a row without a name is none. */
export const wagesIn = (file: TableFile, staff: readonly Employee[]): CheckedRow<WageEntry>[] =>
  checkedRows(file, {
    columns,
    required: ['employee_name', 'gross_salary'],
    schema: WageRow,
    most: mostWages,
    entryOf: (cells) => {
      const name = cells.employee_name.trim()
      if (name === '') return undefined
      return {
        employee_name: payeeIn(staff, name, cells.id_card_no),
        gross_salary: typedAmount(cells.gross_salary),
        social_insurance: typedAmount(cells.social_insurance),
        housing_fund: typedAmount(cells.housing_fund),
        other_deduction: typedAmount(cells.other_deduction),
        // An empty cell leaves it to what is known of the person.
        ...(cells.special_deduction.trim() && { special_deduction: typedAmount(cells.special_deduction) }),
        remark: cells.remark.trim() || null,
      }
    },
  })
