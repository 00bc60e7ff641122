import { screen } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import type { ContractReminder, LegalReminder } from '#domain/legal/reminders/api.ts'
import { ContractRemindersPanel } from './contract-reminders-panel.tsx'
import { ExpiringContractsBanner } from './expiring-contracts-banner.tsx'
import { useLegalReminders, useUpdateLegalReminderStatus } from './legal-reminders.ts'

// The expected texts count days from 24 December 2026: the 31st is 7 days off, and 5 March is 7 +
// 31 + 28 + 5 = 71. The returned function runs after each test and gives the real clock back.
beforeEach(() => {
  vi.setSystemTime('2026-12-24T04:00:00Z')
  return () => vi.useRealTimers()
})

const reminder = (id: string, more: Partial<ContractReminder> = {}): ContractReminder => ({
  id,
  status: 'pending',
  remind_at: '2026-12-31',
  days_before: 30,
  about: null,
  ...more,
})
const panel = <ContractRemindersPanel contractId="c1" contractTitle="租赁合同" />

it('parts reminders that are still to be sent from sent ones, and cancels one', async () => {
  // Covers the edge cases of the label: 0 days before is a real value and not a missing one, and
  // null falls back to the date and what the reminder is about.
  let reminders = [
    reminder('a', { days_before: 0 }),
    reminder('b', { days_before: null, about: '首付款', remind_at: '2027-03-05' }),
    reminder('c', { status: 'sent', remind_at: '2026-12-01' }),
  ]
  serve({
    'GET /api/contract-reminders': () => json({ reminders }),
    'DELETE /api/contract-reminders/a': () => {
      // Drops "a", which stands first, so the next reading finds one pending reminder where there
      // were two.
      reminders = reminders.slice(1)
      return json({ id: 'a' })
    },
  })
  const { user } = openScreen(panel, ['contracts:remind'])
  expect(await screen.findByText('待发送（2）')).toBeTruthy()
  const texts = screen.getAllByRole('listitem').map(({ textContent }) => textContent)
  // Text of neighbouring elements joins without a gap, hence "天12-31". The sent reminder comes
  // last and has no count of days.
  expect(texts).toEqual(['提前 0 天12-31 · 7 天后', '03-05 首付款03-05 · 71 天后', '提前 30 天 · 12-01'])
  const [cancel] = screen.getAllByRole('button', { name: '取消提醒' })
  await user.click(cancel as HTMLElement)
  expect(await screen.findByText('待发送（1）')).toBeTruthy()
})

it('makes the usual reminders in one go', async () => {
  let reminders: ContractReminder[] = []
  const sent = serve({
    'GET /api/contract-reminders': () => json({ reminders }),
    'POST /api/contract-reminders/auto-generate': () => {
      // Answers with a single reminder although three spans are asked for, so the line on screen
      // comes from the service and is not made up from the request.
      reminders = [reminder('a')]
      return json({ reminders })
    },
  })
  const { user } = openScreen(panel, ['contracts:remind'])
  expect(await screen.findByText('暂无提醒')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '自动生成' }))
  expect(await screen.findByText('提前 30 天')).toBeTruthy()
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ contract_id: 'c1', days_before: [30, 7, 0] })
})

it('tells a list that can’t be read from one without reminders', async () => {
  // The message of the refusal has to appear, and the words for an empty list must not, since a
  // failed reading says nothing about whether reminders exist.
  serve({ 'GET /api/contract-reminders': () => json({ code: 'X', message: '出错了' }, 422) })
  openScreen(panel)
  expect(await screen.findByText('加载失败：出错了')).toBeTruthy()
  expect(screen.queryByText('暂无提醒')).toBeNull()
})

const contract = { title: '软件许可' }
// The rows go through the choices of the banner: nothing at all, one contract without its title,
// several with the first title, and one urgent contract that outranks the total of 3.
it.each([
  [{ total: 0, within_week: 0, contracts: [] }, ''],
  [{ total: 1, within_week: 0, contracts: [contract] }, '1 份合同 30 天内到期查看全部'],
  [{ total: 3, within_week: 0, contracts: [contract, contract] }, '3 份合同 30 天内到期，最近：软件许可查看全部'],
  [{ total: 3, within_week: 1, contracts: [contract] }, '1 份合同 7 天内到期查看全部'],
])('warns of contracts that end soon: %o', async (answer, text) => {
  const sent = serve({ 'GET /api/contracts/expiring': () => json(answer) })
  const { container } = openScreen(<ExpiringContractsBanner onViewAll={() => undefined} />)
  // The request is awaited first, because the empty text of the first row would match before any
  // answer had come.
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  await vi.waitFor(() => expect(container.textContent).toBe(text))
})

function Lists() {
  // Two readings with different ranges give two lists, so the test can see that one change reaches
  // both.
  const lists = [useLegalReminders(), useLegalReminders({ from: '2026-12-01', to: '2026-12-31' })]
  const update = useUpdateLegalReminderStatus()
  return (
    <button type="button" onClick={() => update.mutate({ id: 'r1', status: 'done' })}>
      {lists.map(({ data }) => data?.[0]?.status ?? '无').join()}
    </button>
  )
}

it('shows a legal reminder as done in every range at once, and as before when the service refuses', async () => {
  // Filled in once the PATCH arrives. Until it is called the request stays open, which proves that
  // "done" is shown without waiting for the service.
  let refuse = () => {}
  const items: LegalReminder[] = [{ id: 'r1', title: '合同到期', due_date: '2026-12-31', status: 'pending' }]
  const sent = serve({
    'GET /api/legal-reminders': () => json({ items }),
    'PATCH /api/legal-reminders/r1': () =>
      new Promise((answer) => {
        refuse = () => answer(json({ code: 'X', message: '没有权限' }, 403))
      }),
  })
  const { user } = openScreen(<Lists />)
  await user.click(await screen.findByRole('button', { name: 'pending,pending' }))
  expect(await screen.findByRole('button', { name: 'done,done' })).toBeTruthy()
  // Only now does the 403 go out, and both lists must fall back to the status they had.
  refuse()
  expect(await screen.findByRole('button', { name: 'pending,pending' })).toBeTruthy()
  expect(sent.map(({ path }) => path)).toContain('/api/legal-reminders')
})
