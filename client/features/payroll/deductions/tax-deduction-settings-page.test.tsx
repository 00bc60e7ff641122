import { screen, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { EmployeeTaxDeduction } from '#domain/payroll/deductions/api.ts'
import TaxDeductionSettings from './tax-deduction-settings-page.tsx'

const manager = ['employees:view', 'deduction:view', 'deduction:manage']
const parents: EmployeeTaxDeduction = {
  id: 'a',
  employee_id: 'e1',
  deduction_type: 'elderly_support',
  monthly_amount: '1500.00',
  details: { parent_name: '王大山', is_only_child: false },
  start_date: '2026-01-01',
  end_date: null,
  status: 'active',
}
const illness: EmployeeTaxDeduction = {
  ...parents,
  id: 'b',
  deduction_type: 'serious_illness',
  monthly_amount: '0.00',
  details: {},
}

const inForce = [
  { employee_id: 'e1', deduction_type: 'elderly_support', monthly_amount: '1500.00', kept_in: 'settings' },
  { employee_id: 'e1', deduction_type: 'housing_loan', monthly_amount: '1000.00', kept_in: 'payroll' },
]

function open(names: string[], deductions: EmployeeTaxDeduction[] = [], permissions = manager) {
  const employees = names.map((name, place) => ({ id: `e${place + 1}`, name, department: place ? null : '研发部' }))
  const sent = serve({
    'GET /api/employees': () => json({ employees, pagination: { total_pages: 1 } }),
    'GET /api/employee-tax-deductions': () => json({ deductions }),
    'GET /api/employee-tax-deductions/in-force': () => json({ deductions: inForce }),
    'POST /api/employee-tax-deductions': () => json(parents),
    'PATCH /api/employee-tax-deductions/a': () => json(parents),
    'DELETE /api/employee-tax-deductions/a': () => json({ ...parents, status: 'cancelled' }),
  })
  return { ...openScreen(<TaxDeductionSettings />, permissions), sent }
}
const amount = () => screen.getByLabelText<HTMLInputElement>(/^每月/).value

it('adds up what is in force for the only employee, and asks before it cancels', async () => {
  const { user, sent } = open(['王小明'], [parents, illness, { ...parents, id: 'c', status: 'expired' }])
  expect((await screen.findByText('1,500 元/月', { selector: 'p' })).textContent).toBeTruthy()
  const elsewhere = await screen.findByText(/^本月工资共扣除 ¥2,500.00/)
  expect(elsewhere.textContent).toContain('住房贷款利息 ¥1,000.00 登记在薪酬个税的“专项扣除”')
  expect([screen.queryByRole('combobox'), !!screen.getByText('2 项有效扣除')]).toEqual([null, true])
  expect([!!screen.getByText('仅年度汇算'), !!screen.getByText('已失效的扣除项')]).toEqual([true, true])
  expect(screen.getAllByRole('button', { name: '编辑' })).toHaveLength(2)

  await user.click(screen.getAllByRole('button', { name: '取消' })[0] as HTMLElement)
  await user.click(within(screen.getByRole('alertdialog')).getByRole('button', { name: '确认取消' }))
  expect(sent.some(({ method, path }) => method === 'DELETE' && path.endsWith('/a'))).toBe(true)
})

it('lists several with their sums, opens one by its row, and lets the amount follow the details', async () => {
  const { user, sent } = open(['王小明', '李晓红'], [parents, illness])
  expect((await screen.findByRole('row', { name: /王小明/ })).textContent).toMatch(/¥1,000.00-¥1,500.00¥2,500.00$/)
  expect(screen.queryByText('扣除汇总')).toBeNull()
  await user.click(screen.getByRole('button', { name: '李晓红' }))
  await user.click(await screen.findByRole('button', { name: '添加扣除项' }))
  const choose = async (field: string, option: RegExp | string) => {
    await user.click(screen.getByRole('combobox', { name: field }))
    await user.click(screen.getByRole('option', { name: option }))
  }
  const amounts = [amount()]
  await choose('扣除比例', /50%/)
  amounts.push(amount())
  await choose('扣除类型', '住房租金')
  amounts.push(amount())
  await choose('城市等级', /不超100万/)
  amounts.push(amount())
  await choose('扣除类型', '赡养老人')
  amounts.push(amount())
  expect(amounts).toEqual(['2,000.00', '1,000.00', '1,500.00', '800.00', '3,000.00'])

  await user.click(screen.getByRole('button', { name: '添加' }))
  await screen.findByText(/不超过1500元；/)
  expect(sent.some(({ method }) => method === 'POST')).toBe(false)
  await user.click(screen.getByRole('switch', { name: '独生子女' }))
  await user.click(screen.getByRole('button', { name: '添加' }))
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({
    employee_id: 'e2',
    deduction_type: 'elderly_support',
    monthly_amount: '3000',
    details: { is_only_child: true },
    end_date: null,
  })
})

it('lets those who may only look change nothing', async () => {
  open(['王小明'], [parents], ['employees:view', 'deduction:view'])
  await screen.findByText('1 项有效扣除')
  expect(screen.queryByRole('button')).toBeNull()
})
