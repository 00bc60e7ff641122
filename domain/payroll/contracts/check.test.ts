/*
 * Tests the contract check together with the rules it rests on: whole months and probation caps,
 * minimum wages by place, and retirement days. The tables call those helpers directly. The later
 * tests change a few fields of one sound draft, parse it and compare the errors and warnings, all
 * against a fixed day so that results don't drift.
 */
import { expect, it } from 'vitest'
import { toDecimal } from '../../money.ts'
import { checkLaborContract } from './check.ts'
import { LaborContractDraft } from './draft.ts'
import { minimumWageAt } from './minimum-wages.ts'
import { retirementDay } from './retirement.ts'
import { probationCapMonths, wholeMonths } from './term.ts'

const today = '2026-12-23'

// The last day counts: 1 January to 30 December is 11 months, and one day more makes 12, which
// lifts the cap from 1 to 2. From 31 March the third month is full on 30 June, as June has no
// 31st.
it.each([
  ['2026-01-01', '2026-02-14', 1, 0],
  ['2026-01-01', '2026-12-30', 11, 1],
  ['2026-01-01', '2026-12-31', 12, 2],
  ['2026-01-15', '2026-03-13', 1, 0],
  ['2026-03-31', '2026-06-29', 2, 0],
  ['2026-03-31', '2026-06-30', 3, 1],
  ['2026-01-01', '2028-12-31', 36, 6],
  ['2026-01-01', '2025-12-31', 0, 0],
])('a contract from %s to %s runs %i whole months, with %i on probation at most', (start, end, months, cap) => {
  expect([wholeMonths(start, end), probationCapMonths(wholeMonths(start, end))]).toEqual([months, cap])
})

// A county in Hangzhou falls back to the province's lowest step, 2180. The prefecture in Qinghai
// contains the name of Hainan, so the province named first has to win. The last two rows lie on
// either side of a new wage's first day.
it.each([
  ['广东省', today, '2040.00', true],
  ['广东省广州市', today, '2680.00', false],
  ['广东省深圳市', today, '2700.00', false],
  ['广州市天河区', today, '2680.00', false],
  ['广东省清远市', today, '2040.00', true],
  ['浙江省杭州市', today, '2660.00', false],
  ['浙江省杭州市淳安县', today, '2180.00', true],
  ['上海市', today, '2740.00', false],
  ['青海省海南藏族自治州', today, '2080.00', false],
  ['黑龙江省哈尔滨市', '2026-11-30', '2270.00', false],
  ['黑龙江省哈尔滨市', '2026-12-01', '2350.00', false],
])('the minimum wage in %s on %s is %s', (place, day, amount, isLowest) => {
  const { monthly = 0n, ...minimum } = minimumWageAt(place, day) ?? {}
  expect([toDecimal(monthly), minimum]).toEqual([amount, { isLowest }])
})

it('knows no minimum wage of places that it doesn’t know', () => expect(minimumWageAt('香港', today)).toBeUndefined())

it.each([
  ['1964-12-31', 'men', '2024-12-31'],
  ['1966-12-05', 'men', '2027-06-05'],
  ['1970-06-15', 'men', '2031-11-15'],
  ['1980-01-01', 'men', '2043-01-01'],
  ['1976-06-10', 'workingWomen', '2027-03-10'],
  ['1990-01-01', 'workingWomen', '2045-01-01'],
] as const)('somebody born on %s (%s) retires on %s', (birth, group, day) =>
  expect(retirementDay(birth, group)).toBe(day),
)

/**
 * Sits right on two limits: 12 whole months allow just these 2 on probation, and 8000 is exactly
 * 80% of 8000 plus 2000.
 */
const sound = {
  employer_name: '杭州禾木家居贸易有限公司',
  employer_legal_rep: '陈禾',
  employer_address: '杭州市上城区',
  employee_name: '张三',
  employee_id_card: '11010519900307123X',
  employee_address: '杭州市西湖区',
  start_date: '2026-01-01',
  end_date: '2026-12-31',
  position: '会计',
  work_location: '浙江省杭州市',
  base_salary: 8000,
  performance_salary: '2000',
  probation_months: 2,
  probation_salary: 8000,
}
const checked = (changes: object) => checkLaborContract(LaborContractDraft.parse({ ...sound, ...changes }), today)

it('finds nothing wrong with a sound contract', () => {
  const number = { employee_id_card: '11010519491231002X' }
  expect(checked({ employee_id_card: '' }).errors).toEqual([])
  expect(checked(number)).toMatchObject({ ok: true, warnings: [expect.stringContaining('书面用工协议')] })
})

// The list must hold exactly one error, so a change may not trip a second rule. That is why the
// low base salary also drops the performance pay and the probation.
it.each([
  [{ employee_name: ' ' }, /乙方姓名/],
  [{ end_date: '' }, /结束日期/],
  [{ end_date: '2026-12-30' }, /超过法定上限 1 个月/],
  [{ end_date: '2025-12-31', probation_months: 0 }, /不能早于/],
  [{ probation_salary: 7999.99 }, /80%，即 ¥8,000.00/],
  [{ base_salary: 2659.99, performance_salary: '', probation_months: 0 }, /最低工资 ¥2,660.00/],
  [{ salary_day: 0 }, /发薪日/],
  [{ has_non_compete: true, non_compete_months: 25 }, /24 个月/],
  [{ has_training_bond: true, training_amount: 5000 }, /服务期/],
])('refuses %o', (changes, error) => {
  expect(checked(changes)).toMatchObject({ ok: false, errors: [expect.stringMatching(error)] })
})

it('minds no fields that the type of contract hides, and only warns of a low payment for not competing', () => {
  expect(checked({ contract_type: 'project_based', end_date: '', probation_months: 12 }).errors).toEqual([])
  expect(checked({ contract_type: 'open_term', end_date: '2025-01-01', probation_months: 6 }).errors).toEqual([])
  // 30% of the 10,000 a month is 3,000, so 2,999 falls just short.
  const { ok, warnings } = checked({ has_non_compete: true, non_compete_months: 12, non_compete_compensation: 2999 })
  expect([ok, warnings.join()]).toEqual([true, expect.stringContaining('低于月工资的 30%')])
})
