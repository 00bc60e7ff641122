/*
 * Checks the settlement screens as a user meets them: pages are opened with given permissions, the
 * service is replaced by scripted answers, and both the visible text and the recorded requests are
 * compared. The list that serve returns fills up as requests go out, so a test can look at it
 * midway as well as at the end. Where answers are queued, each request takes the next one, and
 * their order is therefore part of the scenario.
 */
import { screen, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import type { CustomerReconciliationRow } from '#domain/banking/settlement/api.ts'
import { customerReconciliationStatus } from './collection-rate.tsx'
import { InvoiceBankMatchingWizard } from './invoice-bank-matching-wizard.tsx'
import InvoiceReconciliationPage from './invoice-reconciliation-page.tsx'
import ReconciliationReportsPage from './reconciliation-reports-page.tsx'

/**
 * A customer who has paid half. Cases override just the fields they are about, and the rest stays
 * as it is, even where the figures then no longer add up.
 */
const row = (changes: Partial<CustomerReconciliationRow>): CustomerReconciliationRow => ({
  customer: '青石设计',
  blue: '100.00',
  red: '0.00',
  net: '100.00',
  received: '50.00',
  unpaid: '50.00',
  rate: 50,
  ...changes,
})

// The bounds 30 and 70 both belong to 异常, while 29.9 and 70.1 fall outside it. With unpaid '0.00'
// the rate is still 50, so being paid up wins over the rate. The null rate of net '-5.00' shows
// that a missing rate alone does not mean 完全冲红.
it.each([
  [{ net: '0.00', rate: null }, '完全冲红'],
  [{ net: '0.01', rate: 0 }, '欠款'],
  [{ unpaid: '0.00' }, '已收款'],
  [{ rate: 29.9 }, '欠款'],
  [{ rate: 30 }, '异常'],
  [{ rate: 70 }, '异常'],
  [{ rate: 70.1 }, '部分收款'],
  [{ net: '-5.00', rate: null }, '欠款'],
])('a customer with %j reads %s', (changes, label) => {
  expect(customerReconciliationStatus(row(changes))).toBe(label)
})

/**
 * Waits for the button, so it can follow a step that is still loading. A string has to match the
 * whole name, which keeps '智能对账' apart from '🤖 开始智能对账'; a pattern may match a part of it.
 */
const press = async (user: ReturnType<typeof openScreen>['user'], name: string | RegExp) =>
  user.click(await screen.findByRole('button', { name }))

it('reconciles the direction of the open tab, once both days are known', async () => {
  const warning = { customer: '青石设计', net: '100.00', received: '50.00', rate: 50, suggestion: '请核对。' }
  const summary = { total_net: '100.00', total_received: '50.00', unpaid: '50.00', rate: 50 }
  const sent = serve({
    'POST /api/invoice-smart-reconciliation/prepare': () => json({ invoices: 1 }),
    'POST /api/invoice-smart-reconciliation/smart-match': () =>
      json({ customers: [row({})], summary, abnormal: [warning] }),
  })
  const { user } = openScreen(
    <>
      <InvoiceReconciliationPage />
      <Toaster />
    </>,
    ['invoices:view'],
  )
  await user.click(await screen.findByRole('tab', { name: '进项发票对账' }))
  await press(user, '智能对账')
  const dialog = await screen.findByRole('dialog')
  // The direction comes from the open tab, so the dialog must not ask for it again.
  expect(within(dialog).queryByRole('radio')).toBeNull()
  // Clears the field first, since typing would otherwise add to what it holds. An empty day stops
  // after the clearing.
  const type = async (label: string, day: string) => {
    await user.clear(screen.getByLabelText(label))
    if (day) await user.type(screen.getByLabelText(label), day)
  }
  await type('开始日期', '2026-01-01')
  // Just the end is missing now, so the focus has to skip the valid start day and land on this
  // field.
  await type('结束日期', '')
  await press(user, /开始智能对账/)
  await screen.findByText('请选择日期')
  expect(document.activeElement).toBe(screen.getByLabelText('结束日期'))
  // The refused start must not have reached the service, not even with the preparing call.
  expect(sent).toEqual([])
  await type('结束日期', '2026-01-31')
  await press(user, /开始智能对账/)
  await screen.findByText('共对账 1 个客户')
  // The wizard does not close itself on completion, so this checks what the page does with the
  // answer.
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(pathsOf(sent).map((path) => path.split('/').at(-1))).toEqual(['prepare', 'smart-match'])
  expect(sent[1]?.body).toEqual({ date_from: '2026-01-01', date_to: '2026-01-31', direction: 'input' })
  expect(await screen.findByText('青石设计')).toBeDefined()

  // Opening the dialog again finds the summary of the finished run, because the run's state
  // outlives the closing. The answer held one warning, so handling it takes the heading away too.
  await press(user, '智能对账')
  await screen.findByText('异常回款率预警')
  await press(user, '标记已处理')
  expect(screen.queryByText('异常回款率预警')).toBeNull()
})

it('keeps suggestions on the screen when confirming them fails, and begins anew once it was closed', async () => {
  const reason = '发票 1 万通物业 ¥5,000.00，2026-01-05 开具，2026-01-08 支付'
  const preview = { matches: [{ match_type: 'exact', match_reason: reason, match_score: 99 }], total_matches: 1 }
  // One answer for each request: the suggestions, a refused confirmation, and a confirmation that
  // succeeds. A fourth request would get a 500.
  const answers = [json(preview), json({ message: '系统繁忙，请稍后再试' }, 503), json({ created: 1, skipped: 0 })]
  const sent = serve({ 'POST /api/reconciliation-matches/auto-match': () => answers.shift() ?? json({}, 500) })
  const { user } = openScreen(<InvoiceBankMatchingWizard open onOpenChange={() => undefined} />, ['entries:edit'])
  // The emptied score is expected to go out as min_score 0, as the bodies below show.
  await user.clear(await screen.findByLabelText('最低匹配分数'))
  await press(user, '开始匹配')
  await screen.findByText(reason)
  await press(user, '确认创建')
  await screen.findByRole('button', { name: '确认创建' })
  // The suggestions are still there after the 503, so the user can confirm again without searching
  // anew.
  expect(screen.getByText(reason)).toBeDefined()
  await press(user, '确认创建')
  await screen.findByText('成功创建 1 条匹配记录')
  const wishes = { date_tolerance_days: 30, amount_tolerance_percent: 0.01, min_score: 0 }
  // The wishes stay the same throughout; auto_create alone tells a search from a confirmation.
  expect(sent.map(({ body }) => body)).toEqual([
    { ...wishes, auto_create: false },
    { ...wishes, auto_create: true },
    { ...wishes, auto_create: true },
  ])
  // The open prop stays true here, as onOpenChange does nothing. Coming back to the first step is
  // therefore the wizard's own doing.
  await press(user, '完成')
  await screen.findByRole('button', { name: '开始匹配' })
})

it('shows the report that has come, whatever is chosen for the next one', async () => {
  const invoice = { id: '1', invoice_number: '26330000', issue_date: '2026-01-05', seller_name: '万通物业' }
  const amounts = { amount_incl_tax: '100.00', unpaid_amount: '60.00', days_overdue: 31 }
  const summary = { total_unpaid_count: 1, total_unpaid_amount: '60.00' }
  // A single answer is queued, so the second report asked for fails with a 500.
  const answers = [json({ report_type: 'unpaid_invoices', summary, invoices: [{ ...invoice, ...amounts }] })]
  const sent = serve({ 'POST /api/reconciliation-reports/generate': () => answers.shift() ?? json({}, 500) })
  // The default range is counted from today, so the exact days depend on when the test runs.
  const days = { date_from: expect.any(String), date_to: expect.any(String) }
  const { user } = openScreen(<ReconciliationReportsPage />, ['invoices:view'])
  await press(user, /未付款发票清单/)
  await press(user, '生成报告')
  await screen.findByText('共 1 张，合计 ¥60.00')
  expect(screen.getByText('31 天')).toBeDefined()
  // Choosing a type is no request: the report of the unpaid invoices has to stay.
  await press(user, /供应商付款汇总/)
  expect(screen.getByText('共 1 张，合计 ¥60.00')).toBeDefined()
  await press(user, '生成报告')
  // While a run is on, the button reads 生成中..., so finding this exact name means that the failed
  // run is over.
  await screen.findByRole('button', { name: '生成报告' })
  expect(screen.queryByText('共 1 张，合计 ¥60.00')).toBeNull()
  expect(sent.map(({ body }) => body)).toEqual([
    { report_type: 'unpaid_invoices', format: 'json', ...days },
    { report_type: 'supplier_payment_summary', format: 'json', ...days },
  ])
})

// Unmounting drops the component's state, so the second opening can know the range only from what
// was kept. The first opening shows the default, the past year.
it('opens with the range that was chosen last', async () => {
  const open = () => openScreen(<ReconciliationReportsPage />, ['invoices:view'])
  const range = () => screen.findByRole('combobox', { name: '快速日期筛选' })
  const { user, unmount } = open()
  expect((await range()).textContent).toContain('近一年')
  await user.click(await range())
  await user.click(screen.getByRole('option', { name: '近三月' }))
  unmount()
  open()
  expect((await range()).textContent).toContain('近三月')
})
