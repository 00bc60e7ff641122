import { screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import PayrollRecordsTab from './payroll-records-tab.tsx'
import { TypedWagesKeeper } from './typed-wages.tsx'

it('tells employees of one name apart, paid or not', async () => {
  const person = (id: string, department: string) => ({ id, name: '王芳', department, status: 'active' })
  const amounts = { gross_salary: '8000.00', net_salary: '7910.00', income_tax: '90.00', taxable_income: '3000.00' }
  const deducted = { social_insurance: '0.00', housing_fund: '0.00', special_deduction: '0.00' }
  const wage = { id: 'w', employee_id: 'a', employee_name: '王芳', status: 'draft', ...amounts, ...deducted }
  serve({
    'GET /api/employees': () =>
      json({ employees: [person('a', '财务部'), person('b', '销售部')], pagination: { total_pages: 1 } }),
    'GET /api/payroll-records': () => json({ records: [wage], special_deductions: {} }),
  })
  openScreen(
    <TypedWagesKeeper>
      <PayrollRecordsTab />
    </TypedWagesKeeper>,
    ['payroll:view', 'payroll:manage'],
  )
  expect(await screen.findByRole('checkbox', { name: '选择王芳（财务部）的工资单' })).toBeTruthy()
  expect(screen.getByRole('textbox', { name: '王芳（销售部） 应发' })).toBeTruthy()
})

it('goes on from the wages of the month before, and leaves alone what has been typed', async () => {
  const person = (id: string, name: string) => ({ id, name, status: 'active' })
  const wage = (employee_id: string) => ({
    id: `w-${employee_id}`,
    employee_id,
    period: '2026-01',
    status: 'posted',
    gross_salary: '8000.00',
    social_insurance: '840.00',
    housing_fund: '400.00',
  })
  serve({
    'GET /api/employees': () =>
      json({ employees: [person('a', '王芳'), person('b', '李雷')], pagination: { total_pages: 1 } }),
    'GET /api/payroll-records': ({ path }) =>
      json({ records: path.includes('period=2026-01') ? [wage('a'), wage('b')] : [], special_deductions: {} }),
  })
  const { user } = openScreen(
    <TypedWagesKeeper>
      <PayrollRecordsTab />
    </TypedWagesKeeper>,
    ['payroll:view', 'payroll:manage'],
    { path: '/payroll?month=2026-02' },
  )
  const gross = (name: string) => screen.findByRole<HTMLInputElement>('textbox', { name: `${name} 应发` })
  await user.type(await gross('李雷'), '9000')
  await user.click(screen.getByRole('button', { name: '更多操作' }))
  await user.click(await screen.findByRole('menuitem', { name: '填入上月工资' }))
  await waitFor(async () => expect((await gross('王芳')).value).toBe('8,000.00'))
  expect((await gross('李雷')).value).toBe('9,000.00')
})
