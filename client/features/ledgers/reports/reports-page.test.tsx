/*
 * Tests the reports page as a user meets it, with a fake service behind it and the current address
 * printed beside it. One helper opens the page with default answers that single tests replace, and
 * returns the requests that were sent. The cases follow a balance sheet line to the ledger, mend
 * an address that can't be met, tell failures apart from empty books, and check which comparative
 * figures are shown. Fixtures for the periods are built from the real date, so they don't age.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { Route, Routes, useLocation } from 'react-router'
import { expect, it } from 'vitest'
import { queryClient } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { accountingDay, monthNumberOf, yearOf } from '#domain/dates.ts'
import { periodsOfYear } from '#domain/period/periods.ts'
import ReportsPage from './reports-page.tsx'

const today = accountingDay(new Date())
const thisYear = yearOf(today)
/**
 * Two years of periods with ids that can be foretold, such as "2026-1" for a quarter and
 * "2026-year" for a whole year. The earlier year also matters to the notice about missing opening
 * balances, which needs one before the period shown.
 */
const periods = [thisYear - 1, thisYear]
  .flatMap((year) => periodsOfYear(year, 'small_scale', `${year}-01-01`))
  .map((period) => ({ ...period, id: `${period.year}-${period.quarter ?? 'year'}` }))
const lastYear = `${thisYear - 1}-year`

/**
 * The extra fields are spread last, so a test can replace any default, such as the previous amount
 * of "0.00".
 */
const line = (line_no: number, item_name: string, current_amount: string, more = {}) => ({
  line_no,
  item_name,
  current_amount,
  previous_amount: '0.00',
  is_total: false,
  is_subtotal: false,
  indent_level: 1,
  ...more,
})
const total = (no: number, name: string, amount: string) => line(no, name, amount, { is_total: true, indent_level: 0 })
const header = {
  taxpayer_name: '杭州禾木',
  taxpayer_id: '',
  period_start: '2026-01-01',
  period_end: '2026-12-31',
  unit: '元',
  report_code: '会小企01表',
}
/**
 * The figures agree with each other: 100.00 of cash against 100.00 of paid-in capital. The total
 * of the assets had 0.00 at the start of the year, which makes the page ask for opening balances
 * where an earlier year exists.
 */
const balanceSheet = {
  success: true,
  header,
  assets: {
    current_assets: [line(1, '货币资金', '100.00'), line(2, '短期投资', '0.00')],
    current_assets_total: total(15, '流动资产合计', '100.00'),
    non_current_assets: [],
    non_current_assets_total: total(29, '非流动资产合计', '0.00'),
    total_assets: total(30, '资产总计', '100.00'),
  },
  liabilities: {
    current_liabilities: [],
    current_liabilities_total: total(41, '流动负债合计', '0.00'),
    non_current_liabilities: [],
    non_current_liabilities_total: total(46, '非流动负债合计', '0.00'),
    total_liabilities: total(47, '负债合计', '0.00'),
  },
  equity: {
    equity_items: [line(48, '实收资本', '100.00')],
    total_equity: total(52, '所有者权益合计', '100.00'),
    total_liabilities_and_equity: total(53, '负债和所有者权益总计', '100.00'),
  },
  is_balanced: true,
  validation: { difference: '0.00' },
}
/**
 * Opening 30.00 plus activity 70.00 gives the closing 100.00 of the first asset line.
 */
const trace = {
  lineNo: 1,
  amounts: { opening: { balance: '30.00' }, activity: { net: '70.00' }, closing: { balance: '100.00' } },
  evidence: { formula: '1001 + 1002', postedVoucherCount: 3, postedLineCount: 4 },
  accounts: [{ id: 'a1', code: '1002', name: '银行存款', role: 'add' }],
  navigation: { ledgerUrl: '/ledger?tab=detail&start_date=2026-01-01&end_date=2026-12-31', accountIds: ['a1', 'a2'] },
}

/**
 * Rendered outside the routes, so it still shows the address after the page has been left for the
 * ledger.
 */
const Address = () => {
  const { pathname, search } = useLocation()
  return <p>{`地址 ${pathname}${search}`}</p>
}
const address = () => screen.getByText(/^地址/).textContent

/**
 * By default only the balance sheet has figures. The other answers are a refusal with a reason, a
 * 403 and a 422, which the test about missing figures relies on. A test's own answers are spread
 * last and win.
 */
function open(path: string, answers: Parameters<typeof serve>[0] = {}, company = {}) {
  const sent = serve({
    'GET /api/accounting-periods': () => json(periods),
    'POST /api/rpc/generate_balance_sheet': () => json(balanceSheet),
    'POST /api/rpc/generate_income_statement': () => json({ success: false, error: '账簿从 2026-07-01 开始' }),
    'POST /api/rpc/generate_cash_flow_statement': () => json({}, 403),
    'POST /api/rpc/calculate_financial_ratios': () => json({}, 422),
    'GET /api/reports/line-trace': () => json({ lines: [trace] }),
    ...answers,
  })
  const view = openScreen(
    <>
      <Routes>
        <Route path="/reports" element={<ReportsPage />} />
        <Route path="*" element={null} />
      </Routes>
      <Address />
    </>,
    ['reports:view'],
    { path, company: { taxpayer_type: 'small_scale', ...company } },
  )
  return { ...view, sent }
}

// The address keeps its unrelated parameter and gains the tab. The final click goes to the ledger
// address of the trace, with the account added to it.
it('leads from a line of the balance sheet to the ledger of the account that holds most of it', async () => {
  const { user } = open(`/reports?periodId=${lastYear}&context=none`)
  await user.click(await screen.findByRole('button', { name: '预览货币资金的余额构成' }))
  expect(address()).toBe(`地址 /reports?periodId=${lastYear}&context=none&tab=balance-sheet`)
  expect(await screen.findByText('3 张已过账凭证 · 4 条明细')).toBeTruthy()
  expect(screen.getByText('1002 银行存款（计入）')).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '查看组成科目明细账' }))
  expect(address()).toBe(`地址 ${trace.navigation.ledgerUrl}&accountId=a1`)
})

it('opens the present quarter at the balance sheet where the address asks for what isn’t there', async () => {
  const { sent } = open('/reports?periodId=gone&tab=equity-changes')
  // May, for instance, gives 5 / 3, rounded up to quarter 2.
  const quarter = Math.ceil(monthNumberOf(today) / 3)
  // Waits, because the address can be mended only after the periods have arrived.
  await waitFor(() => expect(address()).toContain(`periodId=${thisYear}-${quarter}&tab=balance-sheet`))
  await screen.findByRole('table', { name: '资产负债表 资产' })
  expect(screen.queryByRole('tab', { name: '权益变动表' })).toBeNull()
  expect(screen.getByText(/年初余额尚未录入/)).toBeTruthy()
  // Hiding the tab isn't enough: the statement behind it mustn't be requested either.
  expect(sent.some(({ path }) => path.includes('equity'))).toBe(false)
})

// Three outcomes are kept apart: a reason given by the service is shown as it is, a missing
// permission is a status, and any other failure is an alert.
it('says why there are no figures instead of showing empty books', async () => {
  const { user } = open(`/reports?periodId=${lastYear}&tab=income-statement`)
  expect(await screen.findByText('账簿从 2026-07-01 开始')).toBeTruthy()
  await user.click(screen.getByRole('tab', { name: '现金流量表' }))
  expect(await screen.findByRole('status', { name: '没有查看现金流量表的权限' })).toBeTruthy()
  await user.click(screen.getByRole('tab', { name: '财务分析' }))
  expect(await screen.findByRole('alert', { name: '财务分析加载失败' })).toBeTruthy()
})

// A list that failed to load is no proof that there are no periods, so only the empty list may
// bring up the setup. The second opening uses another workspace id to stand apart from the first.
it('offers to begin only to a company that really has no periods', async () => {
  const { unmount } = open('/reports', { 'GET /api/accounting-periods': () => json({}, 422) })
  expect(await screen.findByRole('alert', { name: '会计期间加载失败' })).toBeTruthy()
  expect(screen.queryByText('开始使用财务报表')).toBeNull()
  unmount()
  open('/reports', { 'GET /api/accounting-periods': () => json([]) }, { id: 'w2' })
  expect(await screen.findByText('开始使用财务报表')).toBeTruthy()
  expect(screen.getByText(`创建${thisYear}年度会计期间(5个期间:4季+1年)`)).toBeTruthy()
})

it('compares only equal stretches, and leaves empty what nobody knows', async () => {
  const items = [line(1, '一、营业收入', '100.00', { previous_amount: '900.00' }), line(2, '减：营业成本', '7.00')]
  const summary = { total_revenue: '100.00', total_expenses: '7.00', net_profit: '93.00', profit_margin: 93 }
  const statement = (more: object) => () => json({ success: true, header: { ...header, ...more }, items, summary })
  // Opens the card of the revenue line and tells whether the labels for the previous amount and
  // the change are there. It unmounts before returning, so that the next opening finds no
  // leftovers on the screen.
  const openCard = async (more: { current_since?: string; second_column?: string }) => {
    const path = `/reports?periodId=${lastYear}&tab=income-statement`
    const { unmount } = open(path, { 'POST /api/rpc/generate_income_statement': statement(more) })
    // A pointer that rests would open the card once more, after the test.
    fireEvent.click(await screen.findByRole('button', { name: '预览一、营业收入的余额构成' }))
    await screen.findByText('当前/期末')
    const head = more.current_since ? '本期金额（11月1日起）' : '本期金额'
    expect(screen.getByRole('columnheader', { name: head })).toBeTruthy()
    // The query returns null for a missing label where the getter would throw, so absence can be
    // reported as false.
    const labels = ['上期/年初', '期间变动'].map((label) => screen.queryByText(label) !== null)
    unmount()
    return labels
  }
  expect(await openCard({})).toEqual([false, false])
  // Both openings ask for the same statement of the same period; without clearing, the second
  // could be served the first one's answer.
  queryClient.clear()
  expect(await openCard({ second_column: 'prior_year', current_since: '2026-11-01' })).toEqual([true, true])

  queryClient.clear()
  const gap = '账簿从 2026-12-01 开始，年初余额未录入'
  // A null together with the gap in the header means an unknown amount, unlike the "0.00" of the
  // other lines.
  const total_assets = { ...balanceSheet.assets.total_assets, previous_amount: null }
  const sheet = { ...balanceSheet, header: { ...header, gap }, assets: { ...balanceSheet.assets, total_assets } }
  open(`/reports?periodId=${lastYear}`, { 'POST /api/rpc/generate_balance_sheet': () => json(sheet) })
  expect(await screen.findByText(gap)).toBeTruthy()
  const row = screen.getByRole('row', { name: /资产总计/ })
  // The row has to end with its current amount. A 0.00 in the second column would make the text
  // end in "100.000.00", which doesn't match.
  expect(row.textContent).toMatch(/100\.00$/)
})
