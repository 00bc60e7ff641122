import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { tableOf } from '#domain/table-files/testing.ts'
import EmployeesTab from './employees-tab.tsx'

const said = vi.hoisted(() => vi.fn())
vi.mock('#client/ui/toaster.tsx', () => ({ toast: said, dismissToast: vi.fn() }))
/** Waits for a message and gives the lines below it. */
const linesBelow = async (title: string): Promise<string[]> => {
  await vi.waitFor(() => expect(said).toHaveBeenCalledWith(title, expect.anything()))
  return said.mock.lastCall?.[1].description.split('\n')
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T17:00:00Z') })
  return () => vi.useRealTimers()
})

const clerk = ['employees:view', 'employees:create', 'employees:edit', 'employees:terminate', 'employees:export']

const person = (id: string, name: string, more: Partial<Employee> = {}): Employee => ({
  id,
  name,
  id_card_type: '外国护照',
  id_card_no: 'E12345678',
  mobile_phone: '13800138000',
  department: null,
  position: null,
  employment_type: 'other',
  hire_date: '2026-03-01',
  leave_date: null,
  nationality: 'CHN',
  is_resident: true,
  is_cumulative: true,
  status: 'active',
  remark: null,
  linked_user_id: null,
  monthly_special_deduction: '1500.00',
  opening_cumulative_taxable: '0.00',
  opening_cumulative_tax: '0.00',
  ...more,
})

const staff = [
  person('a', '张三'),
  person('b', '李四', { department: '财务部', position: '会计' }),
  person('c', '王五', { status: 'terminated', leave_date: '2026-10-31' }),
]

const listOf = (employees: Employee[]) => ({
  employees,
  pagination: { page: 1, page_size: 5000, total: employees.length, total_pages: 1 },
})

function open(answers: Parameters<typeof serve>[0] = {}) {
  const sent = serve({
    'GET /api/employees': () => json(listOf(staff)),
    ...answers,
  })
  const screenOf = openScreen(<EmployeesTab />, clerk)
  return { ...screenOf, written: () => sent.filter(({ method }) => method !== 'GET') }
}

it('sends of an edited employee only what was changed', async () => {
  const { user, written } = open({ 'PATCH /api/employees/a': () => json(staff[0]) })
  await user.click(await screen.findByRole('button', { name: '张三 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '编辑' }))
  const dialog = within(screen.getByRole('dialog'))
  expect(dialog.getByLabelText<HTMLInputElement>(/手机号码/).value).toBe('13800138000')
  expect(dialog.getByRole('combobox', { name: /证件类型/ }).textContent).toBe('外国护照')
  await user.type(dialog.getByLabelText('部门'), ' 销售部 ')
  await user.click(dialog.getByRole('button', { name: '保存' }))
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(written().map(({ body }) => body)).toEqual([{ department: '销售部', seen: staff[0] }])
})

it('goes on from what a colleague has saved meanwhile, with what was typed', async () => {
  let position = '会计'
  const { user, written } = open({
    'GET /api/employees': () => json(listOf([person('a', '张三', { position })])),
    'PATCH /api/employees/a': ({ body }) => {
      if (JSON.stringify(body).includes(position)) return json(staff[0])
      return json({ code: 'CHANGED_MEANWHILE', message: '张三的档案刚被其他人修改' }, 409)
    },
  })
  await user.click(await screen.findByRole('button', { name: '张三 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '编辑' }))
  const field = screen.getByLabelText<HTMLInputElement>('职位')
  await user.clear(field)
  await user.type(field, '出纳')
  position = '主管'
  await user.click(screen.getByRole('button', { name: '保存' }))
  expect(await screen.findByText('其他人已保存的内容：主管')).toBeTruthy()
  expect(field.value).toBe('出纳')
  await user.click(screen.getByRole('button', { name: '保存' }))
  await vi.waitFor(() => expect(written()).toHaveLength(2))
  expect(written()[1]?.body).toMatchObject({ position: '出纳', seen: { position: '主管' } })
})

it('brings somebody back whose day of leaving is emptied', async () => {
  const { user, written } = open({ 'PATCH /api/employees/c': () => json(staff[2]) })
  await user.click(await screen.findByRole('tab', { name: '离职归档 1' }))
  expect(screen.queryByRole('checkbox')).toBeNull()
  await user.click(screen.getByRole('button', { name: '王五 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '编辑' }))
  await user.clear(screen.getByLabelText(/离职日期/))
  await user.click(screen.getByRole('button', { name: '保存' }))
  await vi.waitFor(() => expect(written()[0]?.body).toEqual({ leave_date: null, seen: staff[2] }))
})

it('lets several people go at once, and says who could not', async () => {
  const { user, written } = open({
    'PATCH /api/employees/a': () => json(staff[0]),
    'PATCH /api/employees/b': () => json({ code: 'CONFLICT', message: '档案已被他人修改' }, 409),
  })
  await user.click(await screen.findByRole('checkbox', { name: '选择全部在职员工' }))
  await user.click(screen.getByRole('button', { name: '办理离职 (2)' }))
  const question = within(screen.getByRole('alertdialog'))
  expect(question.getByText('张三、李四')).toBeTruthy()
  await user.click(question.getByRole('button', { name: '办理离职' }))
  expect(await linesBelow('办理离职完成：成功 1 条，失败 1 条')).toEqual(['李四：档案已被他人修改'])
  // It is past midnight in China already.
  expect(written()[0]?.body).toEqual({ status: 'terminated', leave_date: '2026-12-24' })
})

const heading = ['姓名*', '身份证号', '入职日期*']

it('sends a file once all of it is right, and tells which rows were refused', async () => {
  const files = [
    tableOf([heading, ['赵一', '', '2026/1/5'], ['钱二', '', '明天']]),
    tableOf([heading, ['赵一', '', '2026/1/5'], [], ['钱二', '****1234', '2026-01-05']]),
  ]
  const { user, written } = open({
    'POST /api/table-files/read': () => json(files.shift()),
    'POST /api/employees/batch': () => json({ created: 1, failures: [{ row: 1, reason: '钱二已有员工档案' }] }),
  })
  await screen.findByText('张三')
  const choose = () => user.upload(screen.getByLabelText('选择员工文件'), new File(['x'], 'staff.csv'))
  await choose()
  expect(await linesBelow('文件有误，没有导入任何数据')).toEqual(['第 3 行“入职日期”：请选择有效的日期'])
  expect(written().filter(({ path }) => path.endsWith('/batch'))).toEqual([])
  await choose()
  expect(await linesBelow('导入完成：成功 1 条，失败 1 条')).toEqual(['第 4 行：钱二已有员工档案'])
})
