import { screen, within } from '@testing-library/react'
import { useLocation, useNavigate } from 'react-router'
import { expect, it, onTestFinished, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { workspaceStore } from '#client/core/workspace/store.ts'
import PayrollPage from './payroll-page.tsx'
import MobilePayroll from './phone/mobile-payroll.tsx'
// Loaded beforehand, or a busy machine takes longer for them than a test waits.
import './deductions/special-deduction-tab.tsx'
import './staff/employees-tab.tsx'
import './withholding-agent-panel.tsx'

function Address() {
  const navigate = useNavigate()
  const { pathname, search } = useLocation()
  return (
    <>
      <output aria-label="地址">{pathname === '/payroll' ? search : pathname}</output>
      <button type="button" onClick={() => navigate(-1)}>
        后退
      </button>
    </>
  )
}

const noStaff = { employees: [], pagination: { page: 1, page_size: 5000, total: 0, total_pages: 1 } }

function open(path: string, { company = {}, role = 'member', permissions = ['payroll:view'] } = {}) {
  const sent = serve({ 'GET /api/employees': () => json(noStaff) })
  const page = (
    <>
      <PayrollPage />
      <Address />
    </>
  )
  return { sent, ...openScreen(page, permissions, { path, company, role }) }
}
const address = () => screen.getByLabelText('地址').textContent
const openTab = () => screen.queryByRole('tab', { selected: true, name: /员工档案|扣缴义务人|专项扣除/ })?.textContent
const choosing = (...enabled_features: string[]) => ({
  company: { settings: { view_config: { payroll: { enabled_features } } } },
})

it.each([
  ['/payroll', {}, '员工档案', ''],
  ['/payroll?tab=withholding-agent', {}, '扣缴义务人', '?tab=withholding-agent'],
  ['/payroll?tab=overseas-dispatch', {}, '员工档案', '?tab=overseas-dispatch'],
  ['/payroll?tab=withholding-agent', choosing('employees'), '员工档案', '?tab=withholding-agent'],
  ['/payroll?from=1', choosing('withholding-agent'), '扣缴义务人', '?tab=withholding-agent'],
  ['/payroll', choosing(), undefined, ''],
])('opens %s with %j at %s', async (path, choice, tab, search) => {
  open(path, choice)
  await vi.waitFor(() => expect([openTab(), address()]).toEqual([tab, search]))
  expect(screen.getAllByRole('button', { name: /管理|所得/ })).toHaveLength(4)
})

it('goes back to the tab before, and leaves a tab without an address where it is', async () => {
  const { user } = open('/payroll')
  await user.click(screen.getByRole('tab', { name: '扣缴义务人' }))
  await user.click(screen.getByRole('tab', { name: '专项扣除' }))
  expect(address()).toBe('?tab=special-deductions')
  await user.click(screen.getByRole('button', { name: '后退' }))
  expect(openTab()).toBe('扣缴义务人')
  await user.click(screen.getByRole('button', { name: '后退' }))
  expect([openTab(), address()]).toEqual(['扣缴义务人', ''])
})

it.each([
  ['employee', ['payroll:view']],
  ['viewer', ['employees:view']],
])('asks for nothing in the name of a %s', (role, permissions) => {
  const { sent } = open('/payroll', { role, permissions })
  expect(screen.getByText('当前账号没有查看工作区薪酬数据的权限。')).toBeTruthy()
  expect(sent).toEqual([])
})

it.each([
  ['HK', '中国香港', '/tax'],
  ['MO', '中国澳门', '/tax'],
  ['US', 'United States', '/us-tax/intake'],
])('tells companies in %s where their rules are', async (jurisdiction, place, page) => {
  const { sent, user } = open('/payroll', { role: 'employee', company: { jurisdiction_profile: { jurisdiction } } })
  const notice = screen.getByRole('heading', { name: '当前工作区不适用中国内地薪酬个税表单' }).parentElement
  expect(within(notice as HTMLElement).getByText(new RegExp(`当前工作区属于${place}。`))).toBeTruthy()
  expect(sent).toEqual([])
  await user.click(screen.getByRole('button', { name: '查看属地税务说明' }))
  expect(address()).toBe(page)
})

it('keeps the menu of mainland taxes from phones of companies elsewhere', () => {
  openScreen(<MobilePayroll />, ['payroll:view'], { company: { jurisdiction_profile: { jurisdiction: 'HK' } } })
  expect(screen.getByRole('heading', { name: '当前工作区不适用中国内地薪酬个税表单' })).toBeTruthy()
  expect(screen.queryByRole('link')).toBeNull()
})

it('stays open while the rights of its user are read again', () => {
  workspaceStore.setState({ memberLoading: true })
  onTestFinished(() => workspaceStore.setState({ memberLoading: false }))
  open('/payroll')
  expect(screen.getByRole('tab', { name: '扣缴义务人' })).toBeTruthy()
})
