import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import type { ComplianceCalendarEvent } from '#domain/tax/calendar/api.ts'
import CalendarTodos from './calendar-todos.tsx'

beforeEach(() => {
  vi.setSystemTime('2026-12-23T04:00:00Z')
  return () => vi.useRealTimers()
})

const event = (id: string, more: Partial<ComplianceCalendarEvent> = {}): ComplianceCalendarEvent => ({
  id,
  title: `事项${id}`,
  source_type: 'tax_filing_task',
  source_id: id,
  category: 'tax',
  due_date: '2026-12-25',
  status: 'pending',
  deep_link: '/tax-calendar',
  ...more,
})

const accountant = ['tax:view', 'task:manage']

function open(
  answers: Parameters<typeof serve>[0],
  { permissions = accountant, jurisdiction = 'CN' }: { permissions?: string[]; jurisdiction?: string } = {},
) {
  const sent = serve({ 'GET /api/tax-calendar/configs': () => json({ configs: [{ id: 'c' }] }), ...answers })
  return {
    ...openScreen(<CalendarTodos />, permissions, { company: { jurisdiction_profile: { jurisdiction } } }),
    sent,
  }
}

const list = async (user: ReturnType<typeof open>['user']) => {
  await user.click(screen.getByRole('tab', { name: '列表视图' }))
  return within(screen.getByRole('tabpanel', { name: '列表视图' }))
}

it('shows a day with two of its items, and all of them with what to do', async () => {
  const events = [
    event('甲', { rule_instructions: '所属期：2026年11月' }),
    event('乙', { status: 'done' }),
    event('丙', { source_type: 'contract_obligation', category: 'contract', deep_link: '/legal' }),
  ]
  const { user, sent } = open({ 'GET /api/compliance-calendar': () => json({ events }) })
  const day = await screen.findByRole('button', { name: '2026-12-25，3 项，2 项待办' })
  expect(within(day).getByText('+ 1 更多')).toBeTruthy()
  expect(pathsOf(sent)).toContain('GET /api/compliance-calendar?from=2026-11-01&to=2027-11-30')
  await user.click(day)
  const panel = within(screen.getByRole('dialog', { name: '2026-12-25 合规事项' }))
  expect(panel.getByText('所属期：2026年11月')).toBeTruthy()
  expect(panel.getAllByRole('button', { name: /标记已申报/ })).toHaveLength(1)
})

it('marks an item done once, however often the button is pressed', async () => {
  let status = 'pending'
  const { user, sent } = open({
    'GET /api/compliance-calendar': () =>
      json({ events: [event('甲', { source_type: 'user_custom_task', category: 'custom', status })] }),
    'POST /api/user-custom-tasks/%E7%94%B2/toggle': () => {
      status = status === 'done' ? 'pending' : 'done'
      return json({ id: '甲', status })
    },
  })
  const rows = await list(user)
  await user.dblClick(await rows.findByRole('button', { name: '标记已完成 事项甲' }))
  expect(await rows.findByText('待办 (0) · 已完成 (1)')).toBeTruthy()
  expect(pathsOf(sent).filter((path) => path.startsWith('POST'))).toHaveLength(1)
  expect(rows.queryByRole('button', { name: /标记已完成/ })).toBeNull()
  const reopen = rows.getByRole('button', { name: '重新打开 事项甲' })
  await vi.waitFor(() => expect(reopen).toHaveProperty('disabled', false))
  await user.click(reopen)
  expect(await rows.findByText('待办 (1) · 已完成 (0)')).toBeTruthy()
})

it('chooses the first filings only when it knows that there are none', async () => {
  const nothing = () => json({ events: [] })
  const begin = 'POST /api/tax-calendar/configs/initialize-defaults'
  const answers = { 'GET /api/tax-calendar/configs': () => json({ configs: [] }), [begin]: () => json({ enabled: 5 }) }
  const failed = open({ ...answers, 'GET /api/compliance-calendar': () => json({ code: 'X', message: '出错了' }, 422) })
  await screen.findByText('日历待办加载失败')
  expect(pathsOf(failed.sent)).not.toContain(begin)
  failed.unmount()
  const { sent } = open({ ...answers, 'GET /api/compliance-calendar': nothing })
  await vi.waitFor(() => expect(pathsOf(sent)).toContain(begin))
  await vi.waitFor(() => expect(pathsOf(sent).filter((path) => path.includes('compliance'))).toHaveLength(2))
  expect(pathsOf(sent).filter((path) => path === begin)).toHaveLength(1)
})

it('asks nothing of the mainland for a company elsewhere', async () => {
  const events = [event('甲'), event('乙', { source_type: 'user_custom_task', category: 'custom' })]
  const { sent } = open({ 'GET /api/compliance-calendar': () => json({ events }) }, { jurisdiction: 'HK' })
  await screen.findByRole('button', { name: '2026-12-25，1 项，1 项待办' })
  expect(screen.getByText('中国香港税务工作区 · 日历待办')).toBeTruthy()
  expect(screen.queryByRole('button', { name: '刷新任务' })).toBeNull()
  expect(pathsOf(sent).some((path) => path.includes('/api/tax-calendar'))).toBe(false)
})
