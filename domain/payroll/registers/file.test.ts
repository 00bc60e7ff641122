/*
 * Checks the way of income entries through table files, both out and back in. Rows are built by
 * incomeRows or incomeTemplate, turned into a table and read by incomesIn against one known
 * employee and one known labor person. The cases cover a round trip with a masked number, the many
 * spellings of days, months and amounts, numbers ruined by a spreadsheet, and the wording of
 * faults. Headings come from the registers themselves, but the cells are listed by position, so
 * reordering a register's file fields means reordering them here.
 */
import { expect, it } from 'vitest'
import { faultsOf, tableOf } from '../../table-files/testing.ts'
import type { LaborPerson } from '../labor-persons/api.ts'
import type { Employee } from '../staff/api.ts'
import type { IncomeEntry } from './api.ts'
import { incomeRows, incomesIn, incomeTemplate } from './file.ts'
import { laborFees } from './labor-fees.ts'
import { pensionDeductions } from './pension-deductions.ts'
import type { IncomeRegister } from './register.ts'
import { severancePayments } from './severance.ts'

const id = '7f1f36a2-7a53-4a3e-9c26-0d4c0ce6ba01'
/**
 * Ends in a letter, so the match by the last four signs is tried with 002X and not just with
 * digits.
 */
const number = '11010519491231002X'
const staff = [{ id, name: '王芳', id_card_no: number, status: 'active' }] as Employee[]
/**
 * Shares its number with the employee but not the name, so a lookup has to go by name as well.
 */
const persons = [{ id, name: '韩梅', id_card_no: number }] as LaborPerson[]

const read = (register: IncomeRegister, rows: readonly string[][]) =>
  incomesIn(register, tableOf(rows), { staff, persons })

it('takes back what it has written, with the whole number of who is known', () => {
  const entry = {
    id: 'a',
    status: 'posted',
    payee_name: '韩梅',
    gross_amount: '3000.00',
    period: '2026-11',
    id_card_no: number,
    invoice_no: '',
    remark: '翻译',
    withholding_rate: '0.2',
    withholding_tax: '440.00',
  } satisfies IncomeEntry
  // Written from a partial entry: figures that it lacks have to come out as empty cells.
  const rows = incomeRows(laborFees, [entry])
  expect(rows[0]?.join()).toBe(
    '收款人姓名*,含税金额*,期间*,身份证号,发票号,备注,// 只读,费用扣除,应纳税所得,税率,代扣税额,实付金额',
  )
  // After the remark come three blanks: the one under "// 只读", then expense_deduction and
  // taxable_income, which the entry lacks. The rate 0.2 is written as 20%, and the last blank is
  // the missing net payment.
  expect(rows[1]?.slice(3)).toEqual(['**************002X', '', '翻译', '', '', '', '20%', '440.00', ''])
  const { gross_amount, period, payee_name, id_card_no, remark } = entry
  expect(read(laborFees, rows)).toMatchObject([
    { line: 2, row: { gross_amount, period, payee_name, id_card_no, remark, use_cumulative_method: false } },
  ])
})

it('finds employees by name, and reads days, months and types as people write them', () => {
  const [heading = []] = incomeTemplate(severancePayments)
  // The second cell, the number that tells namesakes apart, may stay empty as there is just one
  // 王芳.
  const cells = ['王芳', '', '解除劳动合同', '2026/11/5', '3.5', '10,000', '', '500000', '']
  expect(read(severancePayments, [heading, cells])).toMatchObject([
    {
      row: {
        employee_id: id,
        severance_type: 'termination',
        termination_date: '2026-11-05',
        local_avg_salary: '10000.00',
        severance_amount: '500000.00',
      },
    },
  ])
})

it('understands what a spreadsheet has made of months, and refuses what it has left of a number', () => {
  const [heading = []] = incomeTemplate(laborFees)
  const paid = (month: string, typed = '') => ['韩梅', '3000', month, typed, '', '']
  // 46266 is the serial number that spreadsheets keep for 1 September 2026, counted in days from
  // 1900.
  const months = ['Sep-26', '2026/9/1', '2026-09-01 00:00:00', '46266', '2026年9月', '202609']
  const rows = read(laborFees, [heading, ...months.map((month) => paid(month, '110105 19491231 002x'))])
  expect(rows.map(({ row }) => [row.period, row.id_card_no])).toEqual(months.map(() => ['2026-09', number]))
  // In 1.10105E+17 the last digits are gone for good, so it can't be repaired like the spaces and
  // the small x above.
  expect(faultsOf(() => read(laborFees, [heading, paid('2026-09', '1.10105E+17')]))).toEqual([
    '第 2 行“身份证号”：证件号码已被表格软件改写，请把该列设为文本格式，再填写完整号码',
  ])
})

it('names row, column and reason of everything that is wrong', () => {
  const [heading = []] = incomeTemplate(pensionDeductions)
  const right = ['王芳', '', '2026', '2026年1月', '', '1000', '1000', '', '', '']
  const wrong = ['王小芳', '', '2026', '13月', '', '一千', '', '', '', '']
  // An unknown employee is reported once, with the name, and not again as an unchosen field. That
  // the month lies outside the year isn't reported either, as faultIn waits until the fields are
  // right.
  expect(faultsOf(() => read(pensionDeductions, [heading, right, wrong]))).toEqual([
    '第 3 行“员工”：员工档案中没有“王小芳”，请先核对姓名或新增员工',
    '第 3 行“所属期”：请选择有效的月份',
    '第 3 行“本期缴费金额”：金额格式不正确，最多两位小数',
    '第 3 行“年累计缴费金额”：请填写年累计缴费金额',
  ])
})
