/*
 * Holds the dashboard's figures against the financial statements, the daily trend and the yearly
 * sales limit, all through requests. The tests share one house and its one clock, which jumps back
 * as well as forward between them, so each sets its day before opening a company of its own.
 * Bookings and opening balances go in first; kpis, days and statusOf then read the results, and
 * ask stops a test at the first answer that is not 200. Some tests run the due jobs after moving
 * the clock, before they look for new periods or a stored status.
 */
import { describe, expect, it } from 'vitest'
import { chanceFrom } from '#domain/chance.ts'
import type { DailyTrendPoint, DashboardKpis, RevenueStatus } from '#domain/dashboard/api.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { jobs } from '../jobs.ts'
import { bookkeeperOf, type Company } from '../testing/books.ts'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
const { book, idOf, openBelow } = bookkeeperOf(house)
/**
 * Noon in China is 04:00 UTC, so both have the same date. Callers that go on asking after the move
 * are passed in to get a token made under the new clock.
 */
const setDay = async (day: string, ...callers: Company[]) => {
  house.clock.now = new Date(`${day}T12:00:00+08:00`)
  for (const caller of callers) caller.token = await house.tokenFor(caller.id)
}

const become = (company: Company, taxpayer_type: string) =>
  house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type })

/**
 * The answer's body is given as the message, so a failed request shows its refusal and not just a
 * wrong status.
 */
const ask = async <Answer>(company: Company, route: string, body?: object): Promise<Answer> => {
  const answer = await house.request(route, company, body)
  expect(answer.status, JSON.stringify(answer.body)).toBe(200)
  return answer.body
}
/**
 * Without a period the route is sent null, which stands for the month of today.
 */
const kpis = (company: Company, period?: string) =>
  ask<DashboardKpis>(company, 'POST /api/rpc/get_dashboard_kpis', { p_period_id: period ?? null })
const days = (company: Company, count: number) =>
  ask<DailyTrendPoint[]>(company, 'POST /api/rpc/get_daily_revenue_expenses', { p_days: count })
/**
 * Gives an empty string where no such period exists; the last test relies on that to tell whether
 * a month has been opened.
 */
const periodOf = async (company: Company, type: string, start: string): Promise<string> => {
  const periods = await ask<AccountingPeriod[]>(company, 'GET /api/accounting-periods')
  return periods.find(({ period_type, start_date }) => period_type === type && start_date === start)?.id ?? ''
}

/**
 * Adds in whole cents, so that the sum can be compared with the statement to the last digit.
 */
const total = (points: DailyTrendPoint[], of: 'revenue' | 'expenses') =>
  toDecimal(sumOf(points.map((point) => toCents(point[of]))))

it('tells of a month what its income statement tells, and by day what adds up to it', async () => {
  await setDay('2027-03-31')
  const company = await house.owner()
  await become(company, 'general')
  const { pick, between } = chanceFrom(29)
  const accounts = ['5001', '5051', '5301', '5401', '5402', '5403', '5601', '5602', '5603', '5711', '5801']
  for (let n = 0; n < 45; n++) {
    // Days count from 1 and stay within what both months have: February 2027 ends on the 28th.
    const day = `2027-0${pick([2, 3])}-${String(1 + Math.floor(between(0, 28))).padStart(2, '0')}`
    const sides = [pick(accounts), pick(['1002', '1122', '2202'])]
    // Either account may take the debit, so revenue also shrinks and expenses are also credited,
    // as with returns and corrections.
    const [debit = '', credit = ''] = pick([true, false]) ? sides : sides.reverse()
    await book(company, debit, credit, between(0.01, 90_000).toFixed(2), day)
  }
  // Takes 777.77 from 5001 against an account that the random bookings don't use. The dashboard,
  // the statement and the days must all treat it alike.
  await book(company, '5001', '3103', '777.77', '2027-03-31')

  const [february, march] = [
    await periodOf(company, 'month', '2027-02-01'),
    await periodOf(company, 'month', '2027-03-01'),
  ]
  // The 59 days end today, 31 March: 28 of February and 31 of March. They come oldest first, so
  // the cut at 28 falls exactly between the months.
  const points = await days(company, 59)
  for (const [period, ofMonth] of [
    [february, points.slice(0, 28)],
    [march, points.slice(28)],
  ] as const) {
    const { revenue, expenses, profit } = await kpis(company, period)
    const { items, summary } = await ask<{ items: { line_no: number; current_amount: string }[]; summary: object }>(
      company,
      'POST /api/rpc/generate_income_statement',
      { p_period_id: period },
    )
    expect(revenue.current).toBe(items.find(({ line_no }) => line_no === 1)?.current_amount)
    expect(summary).toMatchObject({ net_profit: profit.net })
    expect([total(ofMonth, 'revenue'), total(ofMonth, 'expenses')]).toEqual([revenue.current, expenses.current])
  }
  expect(await kpis(company)).toEqual(await kpis(company, march))
  // The agent's tool is a second way to the same figures and, given no arguments, must also tell
  // of the current month.
  const told = await ask<{ text: string; data: DashboardKpis }>(
    company,
    'POST /api/agent/tools/reports.dashboard_kpis/invoke',
    { arguments: {} },
  )
  expect(told.data).toEqual(await kpis(company))
  // The quarter ends on the same 31 March, and its revenue is that of March alone, not the sum of
  // three months.
  expect((await kpis(company, await periodOf(company, 'quarter', '2027-01-01'))).revenue).toEqual(
    (await kpis(company)).revenue,
  )
  // An id of no period is refused; falling back to the current month would show figures nobody
  // asked for.
  const unknown = { p_period_id: '0197f6a0-1111-7222-8333-444455556666' }
  expect((await house.request('POST /api/rpc/get_dashboard_kpis', company, unknown)).status).toBe(404)
})

it('agrees with the statements when books begin in mid-year, on the first day of the next and after the year is closed', async () => {
  await setDay('2026-11-10')
  const company = await house.owner()
  await become(company, 'general')
  const balance = async (code: string, opening_debit: string, opening_credit: string) => ({
    account_id: await idOf(company, code),
    opening_debit,
    opening_credit,
  })
  // The credit on 5001 stands for sales made before the books began. They must count in the cash,
  // but not in November's income.
  const balances = [await balance('1002', '430000.05', '0'), await balance('5001', '0', '430000.05')]
  const [november, december] = [
    await periodOf(company, 'month', '2026-11-01'),
    await periodOf(company, 'month', '2026-12-01'),
  ]
  await ask(company, 'POST /api/opening-balances/batch', { period_id: november, balances })
  await book(company, '1002', '5001', '1000.10', '2026-11-05')
  await book(company, '5602', '1002', '300.07', '2026-12-31')

  // Total assets can be compared with the cash because 1002 is the only asset account this company
  // has used.
  const agrees = async (period: string, told: { cash: string; revenue: string; net: string }) => {
    const { cash, revenue, profit } = await kpis(company, period)
    expect({ cash: cash.balance, revenue: revenue.current, net: profit.net }).toEqual(told)
    const body = { p_period_id: period }
    const { assets } = await ask<{ assets: object }>(company, 'POST /api/rpc/generate_balance_sheet', body)
    expect(assets).toMatchObject({ total_assets: { current_amount: told.cash } })
    const { summary } = await ask<{ summary: object }>(company, 'POST /api/rpc/generate_income_statement', body)
    expect(summary).toMatchObject({ total_revenue: told.revenue, net_profit: told.net })
  }
  // On the first day of the new year the due jobs run first, and only then is January's period
  // looked up.
  await setDay('2027-01-01', company)
  await runJobsDue(house.service, jobs)
  const january = await periodOf(company, 'month', '2027-01-01')
  const agree = async () => {
    // November's cash is 430000.05 brought along plus 1000.10 sold. December takes off 300.07,
    // leaving 430700.08, which January carries over while its income starts again from zero.
    await agrees(november, { cash: '431000.15', revenue: '1000.10', net: '1000.10' })
    await agrees(december, { cash: '430700.08', revenue: '0.00', net: '-300.07' })
    await agrees(january, { cash: '430700.08', revenue: '0.00', net: '0.00' })
    expect(await kpis(company)).toEqual(await kpis(company, january))
  }
  await agree()
  const workspace = { p_workspace_id: company.workspaceId }
  // November goes before December, and each month's income is moved to profit before the month is
  // closed; the year follows last.
  for (const p_period_id of [november, december]) {
    await ask(company, 'POST /api/rpc/close_revenue_expenses_to_profit', { ...workspace, p_period_id })
    await ask(company, 'POST /api/rpc/close_accounting_period', { ...workspace, p_period_id })
  }
  await ask(company, 'POST /api/rpc/year_end_closing', { ...workspace, p_year: 2026 })
  // The closing entries empty the income accounts, yet the same figures must come out as before,
  // so they may not count as income or expenses.
  await agree()
})

it('compares equal stretches of two months, and nothing before the month has begun', async () => {
  await setDay('2027-03-01')
  const company = await house.owner()
  await book(company, '1002', '5001', '60000', '2027-02-05')
  await book(company, '1002', '5001', '90000', '2027-02-20')
  // Nothing is booked in March yet. Without the null, the first of the month would show a fall of
  // 100 percent, and the margin would divide by zero revenue.
  expect(await kpis(company)).toMatchObject({
    cash: { balance: '150000.00', change_percent: null },
    revenue: { current: '0.00', change_percent: null },
    profit: { margin_percent: null },
  })
  await setDay('2027-03-10', company)
  await book(company, '1002', '5001', '45000', '2027-03-03')
  // Dated ahead: the month's, as in its income statement, but no money of today.
  await book(company, '1002', '5001', '5000', '2027-03-31')
  // The first ten days of March are compared with the first ten of February. Cash rose from 150000
  // to 195000, which is 30 percent. Sales of 45000 against 60000 are 25 percent less; the 90000 of
  // 20 February lies outside the stretch, and the 5000 dated ahead counts in the revenue shown but
  // not in the change.
  expect(await kpis(company)).toMatchObject({
    cash: { balance: '195000.00', change_percent: 30 },
    revenue: { current: '50000.00', change_percent: -25 },
  })
  await setDay('2027-03-31', company)
  // On its last day the whole month is set against the whole of February: 50000 against 150000 is
  // a fall of two thirds, rounded to one decimal.
  expect((await kpis(company)).revenue.change_percent).toBe(-66.7)
  // Days without bookings have their point too, even those from before the company was opened.
  expect(await days(company, 366)).toHaveLength(366)
})

it('counts what waits, and parts what customers owe from what they have paid too much', async () => {
  await setDay('2027-01-31')
  const company = await house.owner()
  await become(company, 'general')
  // Sends the voucher for review and leaves it there, so that it goes on waiting.
  const draft = async (day: string) => {
    const voucher = await voucherOf(
      house,
      company,
      [
        ['5602', '10', ''],
        ['1002', '', '10'],
      ],
      day,
    )
    const { id } = await ask<{ id: string }>(company, 'POST /api/journal-entries', voucher)
    await ask(company, `POST /api/journal-entries/${id}/submit-review`)
  }
  await draft('2027-01-20')
  await draft('2027-01-21')
  await setDay('2027-02-01', company)
  await runJobsDue(house.service, jobs)
  await setDay('2027-02-12', company)
  await draft('2027-02-12')
  await openBelow(company, '1122.01', '欠款的客户')
  await openBelow(company, '1122.02', '多付的客户')
  await book(company, '1122.01', '5001', '500', '2027-02-12')
  await book(company, '1002', '1122.02', '80', '2027-02-12')
  // Two vouchers waited from January and one more came in February: 3 against 2 is 50 percent
  // more. The month's total of 3 is that draft and the two bookings. What one customer owes and
  // what the other overpaid stay apart, not netted to 420. January has ended but is not closed, so
  // it is the period to close.
  expect(await kpis(company)).toMatchObject({
    journal_entries: {
      pending: 3,
      pending_change_percent: 50,
      total_this_month: 3,
      ai_generated: 0,
      ai_percent: 0,
    },
    receivables: { balance: '500.00', reverse_balance: '80.00' },
    period: { start_date: '2027-02-01', status: 'open' },
    period_to_close: { start_date: '2027-01-01', end_date: '2027-01-31', month: 1 },
  })
})

it('names the bank account that holds all the money, as long as one does', async () => {
  await setDay('2027-03-10')
  const company = await house.owner()
  await openBelow(company, '1002.01', '工行')
  const { id } = await ask<{ id: string }>(company, 'POST /api/bank-accounts', {
    account_name: '基本户',
    bank_name: '工商银行',
    account_number: '6222021234567890',
    account_type: 'basic',
    currency: 'CNY',
    ledger_account_id: await idOf(company, '1002.01'),
  })
  await book(company, '1002.01', '3001', '1000', '2027-03-02')
  expect((await kpis(company)).cash).toMatchObject({ bank_account_id: id, last_entry_date: '2027-03-02' })
  // Now 5 lies on 1001 and 995 on the bank's account. With money in two places no single bank
  // account can be named.
  await book(company, '1001', '1002.01', '5', '2027-03-03')
  expect((await kpis(company)).cash.bank_account_id).toBeNull()
})

describe('the limit of small-scale taxpayers', () => {
  const statusOf = (company: Company) =>
    ask<RevenueStatus>(company, `GET /api/workspaces/${company.workspaceId}/revenue-status`)

  it('counts the sales that came with the books, and stays passed when old months leave the last twelve', async () => {
    await setDay('2026-12-10')
    const company = await house.owner()
    await become(company, 'small_scale')
    const balances = [
      { account_id: await idOf(company, '1002'), opening_debit: '4300000', opening_credit: '0' },
      { account_id: await idOf(company, '5001'), opening_debit: '0', opening_credit: '4300000' },
    ]
    // The opening balances are entered for a quarter here, where the general taxpayers above use a
    // month.
    const period_id = await periodOf(company, 'quarter', '2026-10-01')
    await ask(company, 'POST /api/opening-balances/batch', { period_id, balances })
    expect(await statusOf(company)).toMatchObject({ status: 'approaching', annual_revenue: '4300000.00' })
    await book(company, '1002', '5001', '800000', '2026-12-05')
    // 4300000 brought along and 800000 sold make 5100000. The percentage is a share of the limit
    // of 5000000, so 1.02 means two percent above it.
    expect(await statusOf(company)).toEqual({
      status: 'exceeded',
      annual_revenue: '5100000.00',
      percentage: 1.02,
      recommendation: '请在2027年1月15日前办理一般纳税人登记，自超标当期1日起生效。',
    })
    // The twelve months now begin in February 2026, so part of the sales brought along has left
    // them. Both the status and the amount stay as they were when the limit was passed.
    await setDay('2027-01-10', company)
    expect(await statusOf(company)).toMatchObject({ status: 'exceeded', annual_revenue: '5100000.00' })
    // A year later none of those sales lies in the last twelve months. The deadline is still that
    // of January 2027, and only the wording changes, because it has gone by.
    await setDay('2028-01-16', company)
    expect(await statusOf(company)).toMatchObject({
      status: 'exceeded',
      recommendation: '应在2027年1月15日前办理一般纳税人登记，期限已过，请立即办理。',
    })
  })

  it('can be put off for a week as long as it is near, and concerns nobody else', async () => {
    await setDay('2027-03-10')
    const company = await house.owner()
    await become(company, 'small_scale')
    const viewer = await house.memberOf(company.workspaceId, 'viewer')
    const warnings = async (reader: Company) =>
      (await ask<{ warnings: { code: string }[] }>(reader, 'GET /api/tax-compliance/dashboard')).warnings.map(
        ({ code }) => code,
      )
    const dismiss = () => ask(company, `PATCH /api/workspaces/${company.workspaceId}/dismiss-alert`)
    // One cent below 4000000, which is where the status turns to approaching; the next booking
    // reaches it exactly.
    await book(company, '1002', '5001', '3999999.99', '2027-02-05')
    expect((await statusOf(company)).status).toBe('safe')
    await book(company, '1002', '5001', '0.01', '2027-02-05')
    expect(await statusOf(company)).toMatchObject({
      status: 'approaching',
      recommendation: '距500万元还有 ¥1,000,000.00，超过后须登记为一般纳税人，请提前安排。',
    })
    // The owner may change the company's settings and therefore gets no warning here, while the
    // viewer does.
    expect([await warnings(company), await warnings(viewer)]).toEqual([[], ['SALES_NEAR_LIMIT']])
    await dismiss()
    expect((await statusOf(company)).status).toBe('safe')
    // Exactly seven days after the dismissal on the 10th, the status shows again.
    await setDay('2027-03-17', company, viewer)
    expect((await statusOf(company)).status).toBe('approaching')

    // Brings the sales to exactly 5000000. The limit itself is still allowed, and only the cent
    // booked next exceeds it.
    await book(company, '1002', '5001', '1000000', '2027-03-05')
    expect((await statusOf(company)).status).toBe('approaching')
    await book(company, '1002', '5001', '0.01', '2027-03-05')
    // Putting off works only while the limit is near; once it is exceeded, the dismissal is
    // accepted but hides nothing.
    await dismiss()
    expect((await statusOf(company)).status).toBe('exceeded')

    await setDay('2027-03-18', company, viewer)
    await runJobsDue(house.service, jobs)
    // Reads the status stored with the company, which the jobs have to bring up to date, unlike
    // the one statusOf asks for.
    const record = async () =>
      (await ask<{ id: string }[]>(company, 'GET /api/workspaces')).find(({ id }) => id === company.workspaceId)
    expect(await record()).toMatchObject({ annual_revenue_threshold_status: 'exceeded' })

    const convert = () =>
      ask(company, `PATCH /api/workspaces/${company.workspaceId}`, {
        taxpayer_type: 'general',
        tax_filing_period: 'monthly',
        annual_revenue_threshold_status: 'converted',
      })
    // Two equal changes at the same time, as from a double click, must both be answered with 200.
    await Promise.all([convert(), convert()])
    await setDay('2027-03-19', company, viewer)
    // The sales are still above the limit, so this run must not put exceeded back over converted.
    await runJobsDue(house.service, jobs)
    expect(await record()).toMatchObject({
      taxpayer_type: 'general',
      annual_revenue_threshold_status: 'converted',
    })
    expect((await statusOf(company)).status).toBe('safe')
    // An empty string would mean that March is missing; as a monthly filer the company needs it as
    // a period of its own.
    expect(await periodOf(company, 'month', '2027-03-01')).not.toBe('')
  })
})
