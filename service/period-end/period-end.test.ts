/*
 * Tries the transfer of profit and the closing of months, quarters and years through requests, on
 * books of a new company for each case. Helpers post sales and costs, ask for a procedure by name
 * and read back the balances that aren't zero. The tests then compare these with profits reckoned
 * by hand. What they guard is that profit moves exactly once, whatever the order or number of
 * requests, and that statements still show it after it has moved.
 */
import { describe, expect, it } from 'vitest'
import { chanceFrom } from '#domain/chance.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { bookkeeperOf, type Company, type Lines } from '../testing/books.ts'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
const { post, idOf, openBelow } = bookkeeperOf(house)

interface Monthly {
  company: Company
  /** By number; 0 is the year's row. */
  months: AccountingPeriod[]
}

/**
 * Puts the row of the year in front of the months, so that a month is found under its own number.
 * This relies on the periods being listed from January to December.
 */
async function closingByMonth(): Promise<Monthly> {
  const company = await house.owner()
  await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type: 'general' })
  const { body: periods } = await house.request('GET /api/accounting-periods?year=2026', company)
  const of = (type: string) => periods.filter(({ period_type }: AccountingPeriod) => period_type === type)
  return { company, months: [...of('year'), ...of('month')] }
}

const dayIn = (month: number) => `2026-${String(month).padStart(2, '0')}-15`
const sale = (amount: string): Lines => [
  ['1002', amount, ''],
  ['5001', '', amount],
]
const cost = (amount: string): Lines => [
  ['5602', amount, ''],
  ['1002', '', amount],
]

/**
 * Adds the workspace to what is asked. Leaving the period out of the body is allowed for some
 * procedures, and tests below do so.
 */
const ask = (company: Company, procedure: string, body: object) =>
  house.request(`POST /api/rpc/${procedure}`, company, { p_workspace_id: company.workspaceId, ...body })
/**
 * Month 0 asks for the whole year, as its row stands first.
 */
const step = (procedure: string, { company, months }: Monthly, month: number) =>
  ask(company, procedure, { p_period_id: months[month]?.id })
const transfer = (books: Monthly, month: number) => step('close_revenue_expenses_to_profit', books, month)

/**
 * Accounts at zero are left out. An exact comparison with the result therefore also proves that
 * income and cost accounts were emptied, without naming them.
 */
async function balances(company: Company, end = '2026-12-31'): Promise<Record<string, string>> {
  const { body } = await house.request(`GET /api/reports/account-balances?end_date=${end}`, company)
  return Object.fromEntries(
    body
      .filter(({ balance }: { balance: string }) => balance !== '0.00')
      .map((row: { account_code: string; balance: string }) => [row.account_code, row.balance]),
  )
}

/**
 * Expectations below rely on the order of this list: later days first, and on the same day the
 * newest first.
 */
const closingVouchers = async (company: Company) =>
  (await house.request('GET /api/journal-entries?source_type=auto_generated', company)).body.entries

describe('a transfer of profit', () => {
  it('moves what came since the last one, and answers with that when nothing did', async () => {
    const books = await closingByMonth()
    const { company } = books
    await post(company, sale('1000'), dayIn(1))
    await post(company, cost('400'), dayIn(1))
    // Stays a draft, so its 7 isn't in the 600.00 that is moved, but the answer tells that one
    // voucher is unposted.
    const waiting = await voucherOf(house, company, cost('7'), dayIn(1))
    const { body: draft } = await house.request('POST /api/journal-entries', company, waiting)
    const { body: first } = await transfer(books, 1)
    expect(first).toMatchObject({ description: '结转2026年1月损益', amount: '600.00', unposted: 1 })
    await house.request(`DELETE /api/journal-entries/${draft.id}`, company)
    expect(await balances(company)).toEqual({ 1002: '600.00', 3103: '600.00' })
    // Comes after January was transferred. The next transfer must take these 50 and not the 600
    // again, which leaves 600 - 50 = 550 on both accounts.
    await post(company, cost('50'), dayIn(1))
    expect((await transfer(books, 1)).body.entry_number).not.toBe(first.entry_number)
    expect((await transfer(books, 1)).body).toMatchObject({ success: true, entry_number: /0005$/ })
    const [second] = await closingVouchers(company)
    expect(second).toMatchObject({ total_debit: '50.00', entry_date: '2026-01-31', status: 'posted' })
    expect(await balances(company)).toEqual({ 1002: '550.00', 3103: '550.00' })
  })

  it('leaves alone what a later one has taken along', async () => {
    const books = await closingByMonth()
    const { company } = books
    await post(company, sale('100'), dayIn(2))
    await post(company, sale('30'), dayIn(3))
    // Asked for March, it takes February along: 100 + 30 = 130. February then has nothing left,
    // and asking for it answers with the voucher of March.
    const { body: march } = await transfer(books, 3)
    expect((await transfer(books, 2)).body).toEqual(march)
    // What is posted later into February gets a transfer of its own, for 7 and not for 107. It is
    // listed second, since its day lies before that of March.
    await post(company, sale('7'), dayIn(2))
    await transfer(books, 2)
    const vouchers = await closingVouchers(company)
    expect(vouchers.map(({ total_debit }: { total_debit: string }) => total_debit)).toEqual(['130.00', '7.00'])
  })

  it('happens once, however many ask at the same time and for whichever month', async () => {
    const books = await closingByMonth()
    const { company } = books
    await post(company, sale('100'), dayIn(4))
    await post(company, sale('30'), dayIn(5))
    // Twenty requests take turns between April and May. If one for May comes first, it moves all
    // 130 at once; if one for April does, 100 and 30 go separately. Hence at most two vouchers,
    // and the same sum either way.
    const answers = await Promise.all(Array.from({ length: 20 }, (_, i) => transfer(books, 4 + (i % 2))))
    expect(answers.map(({ status }) => status)).toEqual(Array(20).fill(200))
    expect(await balances(company)).toEqual({ 1002: '130.00', 3103: '130.00' })
    const vouchers = await closingVouchers(company)
    expect(vouchers.length).toBeLessThanOrEqual(2)
    // Cents: 100.00 and 30.00 make 13,000.
    expect(sumOf(vouchers.map((voucher: { total_debit: string }) => toCents(voucher.total_debit)))).toBe(13_000n)
  })

  // Posts sales and costs at random into random months, with transfers in between, and keeps the
  // expected profit in cents beside it. The seed is part of the name, so a failing run can be
  // repeated.
  it.each([1, 2, 3])('leaves no income behind and changes none, in whatever order months come (%i)', async (seed) => {
    const books = await closingByMonth()
    const { company } = books
    const chance = chanceFrom(seed)
    const anyMonth = () => Math.floor(chance.between(1, 13))
    let profit = 0n
    for (let act = 0; act < 25; act++) {
      const amount = BigInt(Math.floor(chance.between(1, 100_000)))
      const isSale = chance.between(0, 1) < 0.6
      await post(company, (isSale ? sale : cost)(toDecimal(amount)), dayIn(anyMonth()))
      profit += isSale ? amount : -amount
      // A month with nothing to transfer must be answered as well as any other, so success is
      // expected whatever month comes up.
      if (chance.between(0, 1) < 0.5) expect((await transfer(books, anyMonth())).status).toBe(200)
    }
    const months = Array.from({ length: 12 }, (_, i) => i + 1)
    // One last round over all twelve months in random order leaves nothing untransferred,
    // whichever months were skipped above.
    for (const month of months.toSorted(() => chance.between(-1, 1))) await transfer(books, month)
    const held = await balances(company)
    expect(held).toEqual({ 1002: toDecimal(profit), 3103: toDecimal(profit) })
    // The transfers have emptied the income accounts by now. The statement of the year must still
    // show the profit, so it can't count the transfers themselves.
    const { body: income } = await step('generate_income_statement', books, 0)
    expect(income.summary.net_profit).toBe(toDecimal(profit))
  })

  it('stays one: it can’t be unposted, and a draft of one can go but not become something else', async () => {
    const books = await closingByMonth()
    const { company } = books
    await post(company, sale('777'), dayIn(6))
    await transfer(books, 6)
    const [voucher] = await closingVouchers(company)
    const refusal = await house.request(`POST /api/journal-entries/${voucher.id}/unpost`, company)
    expect(refusal).toMatchObject({ status: 409, body: { code: 'JOURNAL_ENTRY_CLOSING' } })
    // The reversal of a transfer starts as a draft that belongs to it. Editing it into an ordinary
    // sale is refused, while deleting it is allowed.
    const { body: draft } = await house.request(`POST /api/journal-entries/${voucher.id}/reverse`, company)
    const [bank, revenue] = [await idOf(company, '1002'), await idOf(company, '5001')]
    const edited = {
      date: dayIn(6),
      description: '销售',
      lines: [
        { account_id: bank, debit: '777', credit: '' },
        { account_id: revenue, debit: '', credit: '777' },
      ],
    }
    expect((await house.request(`PUT /api/journal-entries/${draft.id}`, company, edited)).status).toBe(409)
    expect((await house.request(`DELETE /api/journal-entries/${draft.id}`, company)).status).toBe(200)
  })
})

it('closes a year from January to December, corrections included, with every statement right on the way', async () => {
  const books = await closingByMonth()
  const { company } = books
  const closeYear = () => ask(company, 'year_end_closing', { p_year: 2026 })
  await openBelow(company, '3104.01', '提取法定盈余公积')
  await openBelow(company, '3104.02', '未分配利润')
  // Thirteen places, so that a month is found under its own number. Place 0 stays zero and does no
  // harm in the sums.
  const profits = Array<number>(13).fill(0)
  // Posts the lines and notes what they do to the profit of the month, in whole units. The caller
  // gives the amount with its sign, so it has to agree with the lines.
  const earn = async (month: number, lines: Lines, amount: number) => {
    await post(company, lines, dayIn(month))
    profits[month] = (profits[month] ?? 0) + amount
  }
  // Transfers, closes and then compares both statements. The order matters: closing first would
  // leave profit behind in a shut month. The transfer names no period here.
  const finish = async (month: number) => {
    expect((await ask(company, 'close_revenue_expenses_to_profit', {})).status).toBe(200)
    expect((await step('close_accounting_period', books, month)).status).toBe(200)
    const [income, balance] = await Promise.all([
      step('generate_income_statement', books, month),
      step('generate_balance_sheet', books, month),
    ])
    expect(income.body.summary.net_profit).toBe(`${profits[month]}.00`)
    expect(balance.body).toMatchObject({ is_balanced: true })
    // Equity holds what was earned since January: 60 after the first month (100 - 40), and 60 +
    // 160 = 220 after the second.
    const earned = profits.slice(0, month + 1).reduce((sum, profit) => sum + profit)
    expect(balance.body.equity.total_equity.current_amount).toBe(`${earned}.00`)
  }
  let expenses = '5602'
  for (let month = 1; month <= 12; month++) {
    await earn(month, sale(`${month}00`), month * 100)
    // The cost of 40 goes to the account that takes postings at the time, which changes in May.
    await earn(
      month,
      [...cost('40')].map(([code, ...sides]) => [code === '5602' ? expenses : code, ...sides]),
      -40,
    )
    if (month === 5) {
      // Both accounts hold something by now, and take no postings any more.
      await openBelow(company, '5602.01', '办公费')
      // Later months post to the new account below, while the 40 of May are still on the one above
      // and have to be transferred from there.
      expenses = '5602.01'
      await earn(
        month,
        [
          ['1002', '1', ''],
          ['5301', '', '1'],
        ],
        1,
      )
      // Switched off after the posting of 1, so the transfer of May must empty an account that is
      // no longer active. The month earns 500 - 40 + 1 = 461.
      await house.request(`PATCH /api/accounts/${await idOf(company, '5301')}`, company, { is_active: false })
    }
    // December is posted but neither transferred nor closed. The refusal must name both reasons;
    // the two accounts left are 5001 and 5602.01.
    if (month === 12) {
      expect((await closeYear()).body).toMatchObject({
        code: 'YEAR_NOT_READY',
        message: expect.stringMatching(/2026年12月未结账.*2 个损益科目尚未结转/),
      })
    }
    await finish(month)
  }
  // March is opened again when all months are closed, takes a late cost of 25 and is finished once
  // more. Its profit becomes 300 - 40 - 25 = 235, and its statements must follow.
  expect((await step('reopen_accounting_period', books, 3)).status).toBe(200)
  await earn(
    3,
    [
      ['5602.01', '25', ''],
      ['1002', '', '25'],
    ],
    -25,
  )
  await finish(3)

  // Asked three times at once, all must succeed while the profit moves a single time: 7800 of
  // sales, less 480 and 25 of costs, plus 1, is 7296.
  const answers = await Promise.all([closeYear(), closeYear(), closeYear()])
  expect(answers.map(({ body }) => body.success)).toEqual([true, true, true])
  const profit = `${profits.reduce((sum, month) => sum + month)}.00`
  // Nothing is left on 3103. The profit stands on 3104.02, and 3104 shows the same amount because
  // it includes the accounts below it.
  expect(await balances(company)).toEqual({ 1002: profit, 3104: profit, '3104.02': profit })
  expect((await step('generate_income_statement', books, 0)).body.summary.net_profit).toBe(profit)
  // A closed year is locked, so not even the vouchers that closed it can be reversed.
  const reversals = (await closingVouchers(company)).map(({ id }: { id: string }) =>
    house.request(`POST /api/journal-entries/${id}/reverse`, company),
  )
  for (const { status, body } of await Promise.all(reversals)) {
    expect([status, body.code, body.message]).toEqual([409, 'PERIOD_LOCKED', expect.stringContaining('已结转并锁定')])
  }
  const { body: periods } = await house.request('GET /api/accounting-periods', company)
  const statuses = (year: number) =>
    periods.filter((period: AccountingPeriod) => period.year === year).map(({ status }: AccountingPeriod) => status)
  // Seventeen periods to a year: the year itself, four quarters and twelve months. Those of the
  // next year exist by now and wait as future ones.
  expect([statuses(2026), statuses(2027)]).toEqual([Array(17).fill('locked'), Array(17).fill('future')])
})

it('says how to go on where a closed year has profit left to transfer', async () => {
  const company = await house.owner()
  await house.request('POST /api/accounting-periods/batch', company, { periods: [{ year: 2025 }] })
  const { body: periods } = await house.request('GET /api/accounting-periods?year=2025', company)
  const quarters = periods.filter(({ period_type }: AccountingPeriod) => period_type === 'quarter')
  const move = (name: string, quarter: AccountingPeriod) =>
    ask(company, `${name}_accounting_period`, { p_period_id: quarter.id })
  const closeYear = () => ask(company, 'year_end_closing', { p_year: 2025 })
  await post(company, sale('100'), '2025-02-01')
  // Closes all quarters without a transfer, so the 100 earned in February are still on the income
  // account when the year is to be closed.
  for (const quarter of quarters) await move('close', quarter)
  // The advice names the last quarter and not the one of the sale, since a transfer takes along
  // what earlier periods left.
  expect((await closeYear()).body.message).toContain('请重新开启2025年第4季度，执行损益结转后再结账')
  await move('reopen', quarters[3])
  await ask(company, 'close_revenue_expenses_to_profit', {})
  await move('close', quarters[3])
  expect(await closeYear()).toMatchObject({ status: 200 })
  // No accounts were opened below 3104 in these books, so the profit lands on 3104 itself.
  expect(await balances(company)).toEqual({ 1002: '100.00', 3104: '100.00' })
})

it('puts earlier years right without calling it income', async () => {
  const books = await closingByMonth()
  const { company } = books
  // An account of profit and loss by its type, yet what it holds corrects earlier years and must
  // not show in the income of this one.
  const account = { code: '6901', name: '以前年度损益调整', account_type: 'profit_loss', balance_direction: 'credit' }
  expect((await house.request('POST /api/accounts', company, account)).status).toBe(200)
  await post(company, sale('100'), dayIn(1))
  await post(
    company,
    [
      ['6901', '30', ''],
      ['1002', '', '30'],
    ],
    dayIn(1),
  )
  const earned = async () => (await step('generate_income_statement', books, 1)).body.summary.net_profit
  expect(await earned()).toBe('100.00')
  await transfer(books, 1)
  // The transfer parts the two: 100 of income go to 3103, while the correction of 30 goes straight
  // to 3104. Cash holds 100 - 30 = 70.
  expect(await balances(company)).toEqual({ 1002: '70.00', 3103: '100.00', 3104: '-30.00' })
  expect(await earned()).toBe('100.00')
  const { body: equity } = await step('generate_equity_changes', books, 1)
  // Finds a row by a part of its name and takes its last column.
  const ofRow = (name: string) =>
    equity.items.find(({ item_name }: { item_name: string }) => item_name.includes(name)).current_amounts.at(-1)
  // The correction of -30 makes the opening balance -30 as well; with 100 earned, the year ends at
  // 70.
  expect(['前期差错更正', '本年年初余额', '综合收益总额', '本年年末余额'].map(ofRow)).toEqual([
    '-30.00',
    '-30.00',
    '100.00',
    '70.00',
  ])
})

it('says that a year before the books began can’t be closed', async () => {
  const company = await house.owner()
  const balance = (accountCode: string, debitAmount: string, creditAmount: string) => ({
    accountCode,
    debitAmount,
    creditAmount,
  })
  // Opening balances as of 2026-06-30 make the books begin on the day after, so 2025 holds nothing
  // that could be closed. The refusal has to name that first day.
  await ask(company, 'import_opening_balances', {
    p_year: 2026,
    p_month: 6,
    p_as_of_date: '2026-06-30',
    p_balances: [balance('1002', '9', '0'), balance('3001', '0', '9')],
  })
  expect((await ask(company, 'year_end_closing', { p_year: 2025 })).body.message).toBe(
    '账簿从 2026-07-01 开始，没有 2025 年度可以结转',
  )
})
