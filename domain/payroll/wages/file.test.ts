/*
 * Checks how the rows of a wage file find their employees and how their amounts are read, added up
 * and compared. payeeIn is tried alone first; after that whole tables go through wagesIn, which
 * asks payeeIn about each row before the schema judges it. payrollRows supplies the table for the
 * round trip. Refusals are compared as whole lists, so their order counts as well.
 */
import { expect, it } from 'vitest'
import { faultsOf, tableOf } from '../../table-files/testing.ts'
import type { Employee } from '../staff/api.ts'
import type { PayrollRecord } from './api.ts'
import { payeeIn, payrollCsvHeader, payrollRows, wagesIn } from './file.ts'

const person = (id: string, name: string, id_card_no: string | null) => ({ id, name, id_card_no }) as Employee
/**
 * Two people called 李雷 need a number to be told apart, and 韩梅 has none on record, so that a number
 * typed for her can't contradict anything.
 */
const staff = [
  person('wang', '王芳', '11010519491231002X'),
  person('li-1', '李雷', '110105198001010011'),
  person('li-2', '李雷', '110105198001010038'),
  person('han', '韩梅', null),
]

// A full number decides before the name does, even with a small x. A masked one only chooses among
// people of that name by its last four characters. With one person of the name, an empty number is
// enough, but a different one is refused.
it.each<[string, string, string]>([
  ['王芳', '11010519491231002x', 'wang'],
  ['李雷', '110105198001010038', 'li-2'],
  ['李雷', '**************0011', 'li-1'],
  ['王芳', '', 'wang'],
  ['韩梅', '110105199001010000', 'han'],
  ['李雷', '', '有多名员工叫“李雷”，请填写与员工档案一致的完整证件号码'],
  ['李雷', '**************9999', '有多名员工叫“李雷”，请填写与员工档案一致的完整证件号码'],
  ['王芳', '**************9999', '证件号码与“王芳”的员工档案不一致'],
  ['王芳', '110105199001010000', '证件号码与“王芳”的员工档案不一致'],
  ['张三', '', '本月可发工资的员工中没有“张三”，请先核对员工档案'],
])('takes %s %s for %s', (name, number, expected) => {
  const payee = payeeIn(staff, name, number)
  // A string is the reason for a refusal, an object the employee who was found.
  expect(typeof payee === 'string' ? payee : payee.id).toBe(expected)
})

it('reads what it has written, and leaves an empty special deduction to what is known', () => {
  const record = {
    employee_id: 'wang',
    employee_name: '王芳',
    gross_salary: '12000.00',
    social_insurance: '840.00',
    housing_fund: '0.00',
    other_deduction: '0.00',
    special_deduction: '2000.00',
    remark: null,
    taxable_income: '4160.00',
    income_tax: '124.80',
    net_salary: '11035.20',
  } as PayrollRecord
  const rows = payrollRows([record], staff)
  expect(rows[1]?.slice(0, 3)).toEqual(['王芳', '**************002X', '12000.00'])
  // Only name, gross pay and remark are filled in; the last cell stands under 备注. The row with 合计
  // has no name and is skipped.
  const blank = ['韩梅', '', '8,000', '', '', '', '', '试用期']
  const read = wagesIn(tableOf([...rows, blank, ['', '', '合计']]), staff)
  expect(read).toMatchObject([
    { line: 2, row: { employee_id: 'wang', gross_salary: '12000.00', special_deduction: '2000.00', remark: null } },
    { line: 3, row: { employee_id: 'han', gross_salary: '8000.00', remark: '试用期' } },
  ])
  // The key must be absent rather than "0.00", because zero would say that nothing is deducted.
  expect(read[1]?.row).not.toHaveProperty('special_deduction')
})

// An own-share column wins over a plain one: 1360 is taken, not the 4560 beside it. Without a
// total the single insurances are added, 1040 + 260 + 65 = 1365, where "-" counts as nothing. A
// total beside them must equal that sum.
it.each<[string, string[], string[], string, string]>([
  [
    'a column for the own share',
    ['个人社保', '单位社保', '公积金（个人）'],
    ['1360', '3200', '500'],
    '1360.00',
    '500.00',
  ],
  ['a bracket behind', ['社保（个人）', '社保', '代扣公积金'], ['1,360', '4560', '500'], '1360.00', '500.00'],
  ['insurances one by one', ['养老保险', '医疗保险', '失业保险', '大病'], ['1040', '260', '65', '-'], '1365.00', ''],
  ['their sum as well', ['养老', '医疗', '失业', '社保小计'], ['1040', '260', '65', '1365'], '1365.00', ''],
  [
    'the authority’s names',
    ['基本养老保险费', '基本医疗保险费', '住房公积金'],
    ['1040', '260', '500'],
    '1300.00',
    '500.00',
  ],
])('finds what insurances and housing fund deduct under %s', (_, titles, cells, insurance, fund) => {
  const file = tableOf([
    ['序号', '姓名', '部门', '基本工资', '应发合计', ...titles, '个人所得税', '实发工资', '签名'],
    ['1', '王芳', '财务部', '18000', '20000', ...cells, '300', '17000', ''],
    ['', '', '', '18000', '20000', ...cells, '300', '17000', ''],
  ])
  const [wage, ...others] = wagesIn(file, staff)
  expect(others).toEqual([])
  expect(wage?.row).toMatchObject({ gross_salary: '20000.00', social_insurance: insurance })
  // An empty expectation stands for a file without a housing fund column, which reads as zero.
  expect(wage?.row.housing_fund).toBe(fund || '0.00')
})

it('refuses insurances that don’t add up, and one that can’t be read', () => {
  const heading = ['姓名', '应发工资', '社保', '养老保险', '医疗保险']
  // 1040 + 200 is 1240, not 1300. In the second row the total is empty, so the unreadable cell
  // itself is passed on in its place and refused under 社保.
  const file = [heading, ['王芳', '20000', '1300', '1040', '200'], ['韩梅', '20000', '', '约一千', '200']]
  expect(faultsOf(() => wagesIn(tableOf(file), staff))).toEqual([
    '第 2 行“社保”：与养老、医疗、失业等各项保险之和不一致，请核对',
    '第 3 行“社保”：金额格式不正确，最多两位小数',
  ])
})

// The department helps only where no number is typed, and only if exactly one namesake works
// there; two in 财务部 remain in doubt.
it('tells namesakes apart by their department', () => {
  const namesakes = ['销售部', '行政部', '财务部', '财务部'].map((department, place) => ({
    ...person(`li-${place}`, '李雷', null),
    department,
  })) as Employee[]
  expect(payeeIn(namesakes, '李雷', '', '行政部')).toBe(namesakes[1])
  expect(payeeIn(namesakes, '李雷', '', '财务部')).toMatch('有多名员工叫“李雷”')
  const file = tableOf([
    ['姓名', '部门', '应发工资'],
    ['李雷', '销售部', '9000'],
  ])
  expect(wagesIn(file, namesakes)[0]?.row).toMatchObject({ employee_id: 'li-0' })
})

// 应发合计 can serve as the gross wage itself, but beside 应发工资 it is a second figure that must agree
// with it.
it('asks which of two different gross wages is meant', () => {
  const file = (total: string) =>
    tableOf([
      ['姓名', '应发工资', '应发合计'],
      ['王芳', '20000', total],
    ])
  expect(faultsOf(() => wagesIn(file('21000'), staff))).toEqual([
    '第 2 行“应发工资”：与“应发合计”不一致，请只保留计税的一列',
  ])
  expect(wagesIn(file('20000'), staff)[0]?.row).toMatchObject({ gross_salary: '20000.00' })
})

// For 张三 the amount is named before the person, since the row's schema adds the employee after the
// wage fields. An empty gross wage reads as zero and fails for that reason.
it('names everything that is wrong in a file', () => {
  const file = tableOf([
    payrollCsvHeader,
    ['王芳', '', '一万'],
    ['张三', '', '8000', '-1'],
    ['李雷', '', '8000'],
    ['韩梅', '', ''],
  ])
  expect(faultsOf(() => wagesIn(file, staff))).toEqual([
    '第 2 行“应发工资”：金额格式不正确，最多两位小数',
    '第 3 行“社保”：社保不能小于 0',
    '第 3 行“员工姓名”：本月可发工资的员工中没有“张三”，请先核对员工档案',
    '第 4 行“员工姓名”：有多名员工叫“李雷”，请填写与员工档案一致的完整证件号码',
    '第 5 行“应发工资”：应发工资必须大于 0',
  ])
})
