import { z } from 'zod'
import { monthOf } from '../../dates.ts'
import { isMasked, lastFour, plainNumber, shownNumber } from '../../id-number.ts'
import { sumOf, toDecimal } from '../../money.ts'
import type { TableFile } from '../../table-files/api.ts'
import { amountIn } from '../../table-files/cells.ts'
import { type CheckedRow, checkedRows, typedAmount } from '../../table-files/checked-rows.ts'
import type { Columns } from '../../table-files/find-table.ts'
import { departmentColumns, idNumberColumns, nameColumns, unneededOfPeople } from '../person-columns.ts'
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

/** Who is meant by a name and whatever else the file knows; a sentence where that can't be told for sure. */
export function payeeIn(
  staff: readonly Employee[],
  name: string,
  typedNumber: string,
  department = '',
): Employee | string {
  const number = plainNumber(typedNumber)
  const numbered = !isMasked(number) && staff.find(({ id_card_no }) => id_card_no && plainNumber(id_card_no) === number)
  if (numbered) return numbered
  const named = staff.filter((employee) => employee.name === name)
  const endsAlike = ({ id_card_no }: Employee) => id_card_no !== null && lastFour(id_card_no) === lastFour(number)
  const [known, ...alike] = isMasked(number) ? named.filter(endsAlike) : []
  if (known && alike.length === 0) return known
  const [only, ...others] = named
  if (!only) return `本月可发工资的员工中没有“${name}”，请先核对员工档案`
  if (others.length > 0) {
    const [colleague, ...more] = number
      ? []
      : named.filter((employee) => department && employee.department === department)
    if (colleague && more.length === 0) return colleague
    return `有多名员工叫“${name}”，请填写与员工档案一致的完整证件号码`
  }
  return number && only.id_card_no ? `证件号码与“${name}”的员工档案不一致` : only
}

/** What employees pay themselves, where a file also tells what the company adds. */
const ownShare = (...names: string[]): string[] =>
  names.flatMap((name) => [
    ...['个人', '个人缴纳', '个人承担', '代扣', '扣'].map((before) => before + name),
    ...['个人', '个人部分', '个人缴纳', '个人承担', '扣款'].map((after) => name + after),
  ])
const withOwnShare = (...names: string[]): string[] => [...ownShare(...names), ...names]

/** Some files have no column for all insurances together. */
const insurances = {
  pension: withOwnShare('养老保险', '基本养老保险', '养老保险费', '基本养老保险费', '养老金', '养老'),
  medical: withOwnShare('医疗保险', '基本医疗保险', '医疗保险费', '基本医疗保险费', '医保', '医疗'),
  illness: withOwnShare('大病医疗保险', '大病医疗', '大病保险', '大病'),
  unemployment: withOwnShare('失业保险', '失业保险费', '失业'),
} satisfies Columns<string>
type Insurance = keyof typeof insurances

const socialNames = ['社保', '社会保险', '社保费', '社会保险费', '社保合计', '社保小计', '三险', '五险']
const fundNames = ['公积金', '住房公积金']

const columns = {
  employee_name: ['员工姓名', ...nameColumns],
  id_card_no: ['身份证号(辅助匹配)', ...idNumberColumns],
  department: departmentColumns,
  gross_total: ['应发合计', '应发工资合计'],
  gross_salary: ['应发工资', '应发', '应发合计', '应发工资合计', '应发金额', '税前工资', '本期收入'],
  social_insurance: socialNames,
  own_insurance: ownShare(...socialNames),
  ...insurances,
  housing_fund: fundNames,
  own_fund: ownShare(...fundNames),
  other_deduction: ['其他扣除'],
  special_deduction: ['专项附加扣除', '专项附加', '专项附加扣除合计'],
  remark: ['备注'],
} satisfies Columns<string>

/** Parts of the gross pay, what the company pays on top of it, and what follows from the rest. */
const unneeded = new RegExp(
  [
    unneededOfPeople.source,
    '^(基本工资|底薪|岗位工资|绩效.*|工龄工资|加班.*|提成|奖金|全勤.*|.*(津贴|补贴|补助)|(事假|病假|缺勤|考勤|迟到).*)$',
    '单位|公司|企业(缴纳|承担|部分)|工伤|生育|基数',
    '^(应纳税所得.*|税率|速算扣除数|.*个税|.*个人所得税|实发.*|月份|工资月份|所属期|.*天数|入职.*|离职.*)$',
  ].join('|'),
)

/** What the insurances of a row come to. What can't be read stays, for its schema to refuse. */
function insurancesIn(cells: Readonly<Record<Insurance, string>>): string {
  const parts = (Object.keys(insurances) as Insurance[]).map((name) => cells[name])
  return (
    parts.find((cell) => amountIn(cell) === undefined) ?? toDecimal(sumOf(parts.map((cell) => amountIn(cell) ?? 0n)))
  )
}

/** Whoever was found by name and number, or the reason why not. */
const Payee = z.custom<Employee | string>().transform((payee, { addIssue }) => {
  if (typeof payee !== 'string') return payee.id
  addIssue({ code: 'custom', message: payee })
  return z.NEVER
})

const none = toDecimal(0n)

const WageRow = WageEntry.omit({ employee_id: true })
  .extend({ employee_name: Payee, insurances: z.string(), gross_total: z.string() })
  .refine(({ social_insurance: total, insurances: sum }) => [none, total].includes(sum), {
    path: ['social_insurance'],
    message: '与养老、医疗、失业等各项保险之和不一致，请核对',
  })
  .refine(({ gross_salary, gross_total }) => [none, gross_salary].includes(gross_total), {
    path: ['gross_salary'],
    message: '与“应发合计”不一致，请只保留计税的一列',
  })
  .transform(({ employee_name: employee_id, insurances: _, gross_total: __, ...wage }) => ({ ...wage, employee_id }))

/** The wages in a file of our own or of another program. */
export const wagesIn = (file: TableFile, staff: readonly Employee[]): CheckedRow<WageEntry>[] =>
  checkedRows(file, {
    columns,
    required: ['employee_name', 'gross_salary'],
    schema: WageRow,
    most: mostWages,
    unneeded,
    entryOf: (cells) => {
      const insurances = insurancesIn(cells)
      const insured = typedAmount(cells.own_insurance || cells.social_insurance)
      return {
        employee_name: payeeIn(staff, cells.employee_name.trim(), cells.id_card_no, cells.department.trim()),
        gross_salary: typedAmount(cells.gross_salary),
        gross_total: typedAmount(cells.gross_total),
        social_insurance: insured === none ? insurances : insured,
        insurances,
        housing_fund: typedAmount(cells.own_fund || cells.housing_fund),
        other_deduction: typedAmount(cells.other_deduction),
        // An empty cell leaves it to what is known of the person.
        ...(cells.special_deduction.trim() && { special_deduction: typedAmount(cells.special_deduction) }),
        remark: cells.remark.trim() || null,
      }
    },
  })
