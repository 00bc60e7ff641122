import { screen, waitFor, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { addDays } from '#domain/dates.ts'
import type { TaskStatus } from '#domain/tax/calendar/api.ts'
import MobileTasks from './mobile-tasks.tsx'

/**
 * At 04:00 UTC it is noon in China, well away from a change of date, and the day agrees with the
 * constant below.
 */
const now = new Date('2026-12-24T04:00:00Z')
const today = '2026-12-24'
const mainland = { jurisdiction_profile: { jurisdiction: 'CN', functional_currency: 'CNY' } }
const abroad = { jurisdiction_profile: { jurisdiction: 'HK', functional_currency: 'HKD' } }

/**
 * Serves one filing that is two days late and three custom tasks due in 0, 4 and 8 days. The
 * calendar event adds the filing's amount, tied to it by the source id "vat".
 */
function serveTasks() {
  const filing = {
    id: 'vat',
    rule_display_name: '增值税申报',
    period_label: '2026年11月',
    due_date: addDays(today, -2),
  }
  // Shared by the two filing routes: after the PATCH, a new read of the tasks returns the filing
  // as done.
  let status: TaskStatus = 'pending'
  return serve({
    'GET /api/tax-calendar/tasks': () => json({ tasks: [{ ...filing, status }] }),
    'PATCH /api/tax-calendar/tasks/vat': () => {
      status = 'done'
      return json({ ...filing, status })
    },
    'GET /api/user-custom-tasks': () =>
      json({
        tasks: [0, 4, 8].map((days) => ({
          id: String(days),
          title: `第 ${days} 天`,
          category: 'general',
          due_date: addDays(today, days),
          status: 'pending',
        })),
      }),
    'GET /api/legal-reminders': () => json({ items: [] }),
    'GET /api/compliance-calendar': () =>
      json({ events: [{ source_id: 'vat', source_type: 'tax_filing_task', amount: '1300.00' }] }),
    'POST /api/user-custom-tasks': () => json({ id: 'new' }),
  })
}

const permissions = ['tax:view', 'tax:manage', 'legal_reminder:view']
/**
 * Keeps a search within one task's list item, since other rows can hold similar words.
 */
const row = (title: string) => within(screen.getByText(title).closest('li') as HTMLElement)

it('tells how near each deadline is, and moves a filing to the done ones', async () => {
  // Only Date is faked. Real timers keep running, which the waiting queries need in order to poll.
  vi.useFakeTimers({ now, toFake: ['Date'] })
  serveTasks()
  const { user } = openScreen(<MobileTasks />, permissions, { company: mainland })
  // One filing and three custom tasks make 4. Two count as pressing, the late filing and the task
  // due today, so finishing the filing leaves 1.
  await screen.findByText('待处理 (4)')
  screen.getByText('2 项紧急任务即将到期')
  await row('增值税申报').findByText('应补(退)税额 ¥1,300.00')
  for (const [title, days, band] of [
    ['增值税申报', '已过 2 天', '已逾期'],
    ['第 0 天', '还剩 0 天', '紧急'],
    ['第 4 天', '还剩 4 天', '即将到期'],
    ['第 8 天', '还剩 8 天', '充裕'],
  ] as const) {
    row(title).getByText(days)
    row(title).getByText(band)
  }
  await user.click(screen.getByRole('button', { name: '完成 增值税申报' }))
  await user.click(await screen.findByRole('button', { name: '已完成 (1)' }))
  screen.getByText('1 项紧急任务即将到期')
  vi.useRealTimers()
})

it('leaves filings to those who may finish them', async () => {
  serveTasks()
  openScreen(<MobileTasks />, ['tax:view'], { company: mainland })
  await screen.findByText('增值税申报')
  // The custom task's button, looked up next, shows that only the filing is withheld without
  // "tax:manage".
  expect(screen.queryByRole('button', { name: '完成 增值税申报' })).toBeNull()
  screen.getByRole('button', { name: '完成 第 0 天' })
})

it('has no filings abroad, and keeps a hidden form’s text', async () => {
  const sent = serveTasks()
  const { user } = openScreen(<MobileTasks />, permissions, { company: abroad })
  await screen.findByText('待处理 (3)')
  // The filing must not even be asked for, so the paths of the requests are checked as well as the
  // screen.
  expect(pathsOf(sent).some((path) => path.includes('tax-calendar'))).toBe(false)
  const press = (name: string) => user.click(screen.getByRole('button', { name }))
  await press('新建任务')
  await user.type(screen.getByLabelText('任务标题'), ' 续签租约 ')
  // Closing must only hide the form: the title is typed before this and never again, yet it has to
  // be in the body sent.
  await press('关闭')
  await press('新建任务')
  await press('法务')
  await press('创建任务')
  await waitFor(() => expect(screen.queryByLabelText('任务标题')).toBeNull())
  // The typed title has a space at each end and is sent without them. The category comes from the
  // button pressed, while the priority was never touched and is the form's starting value.
  const body = { title: '续签租约', category: 'legal', priority: 'medium' }
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject(body)
})
