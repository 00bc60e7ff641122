/*
 * Checks the annual settlement notice against a fixed date and a served task list. The cases cover
 * its wording far from and close to the due date, and that closing it lasts for that year only.
 */
import { screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { AnnualSettlementAlert } from './annual-settlement-alert.tsx'

// Stored state would otherwise carry over from one case to the next and could keep a notice
// hidden.
beforeEach(() => localStorage.clear())
afterEach(() => vi.useRealTimers())

const open = (day: string) => {
  // Only Date is faked, so the real timers that the waiting helpers rely on keep running. Noon at
  // +08:00 is 04:00 UTC, the same calendar day in both.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T12:00:00+08:00`) })
  // The due date follows the year of the day: 2027-03-10 gives 2027-05-31.
  const task = { rule_id: 'cit_annual', due_date: `${day.slice(0, 4)}-05-31`, status: 'pending' }
  const sent = serve({ 'GET /api/tax-calendar/tasks': () => json({ tasks: [task] }) })
  return { ...openScreen(<AnnualSettlementAlert />, ['tax:view'], { company: { taxpayer_type: 'general' } }), sent }
}

// The text names the year before the due date, 2026 for a date in 2027. The last row shows that
// the due day itself still counts, with 0 days left.
it.each([
  ['2027-03-10', '截止 2027-05-31', '请安排财务人员完成年度纳税申报表填报，核实应补退税额并完成汇算。'],
  ['2027-05-30', '仅剩 1 天', '距截止日仅剩 1 天，请尽快完成年度申报，避免逾期罚款。'],
  ['2027-05-31', '仅剩 0 天', '距截止日仅剩 0 天，请尽快完成年度申报，避免逾期罚款。'],
])('on %s it reads "%s"', async (day, badge, advice) => {
  open(day)
  const { textContent } = await screen.findByRole('status')
  expect(textContent).toContain(`企业所得税汇算清缴提醒${badge}`)
  expect(textContent).toContain(`2026 年度企业所得税汇算清缴申报截止日为 2027 年 5 月 31 日。${advice}`)
})

it('stays away for the year in which somebody closed it', async () => {
  const { user, unmount } = open('2027-03-10')
  await user.click(await screen.findByRole('button', { name: '关闭' }))
  expect(screen.queryByRole('status')).toBeNull()
  unmount()
  const again = open('2027-04-10')
  // Waits for the request first; before it was sent, a missing notice would prove nothing.
  await vi.waitFor(() => expect(again.sent).toHaveLength(1))
  expect(screen.queryByRole('status')).toBeNull()
  again.unmount()
  // A new year brings a new due date, 2028-05-31, and the notice is back although the storage was
  // not cleared in between.
  open('2028-01-05')
  await screen.findByRole('status')
})
