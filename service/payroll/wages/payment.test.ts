/*
 * Takes wages through the HTTP interface from draft to payment and reversal, and checks the tax
 * withheld, the vouchers booked and what is still owed to staff. Each test gets its own company
 * from employer and moves the shared clock, on which suggested payment dates and permitted months
 * depend. The recurring figures come from one wage: 12,000 less 1,500 of insurance and 5,000 of
 * allowance leaves 5,500, taxed at 3% with 165.00, so 10,335.00 is paid out.
 */
import { expect, it } from 'vitest'
import type { JournalEntry, JournalEntryLine } from '#domain/bookkeeping/api.ts'
import { type Day, lastOfMonth } from '#domain/dates.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { openBelow, reverse, saveOpening } = bookkeeperOf(house)

/** A company with one employee, and what happens to their wages. */
async function employer(hire_date = '2025-01-01') {
  house.clock.now = new Date('2026-12-01T04:00:00Z')
  const company = await house.owner()
  // The token is fetched anew after the clock has moved, so requests don't carry one issued at
  // another time.
  const todayIs = async (day: Day) => {
    house.clock.now = new Date(`${day}T04:00:00Z`)
    company.token = await house.tokenFor(company.id)
  }
  const { body } = await house.request('POST /api/employees', company, { name: '王芳', hire_date })
  const employee_id = body.id as string
  // Comparing the message along with the status shows the text of a refusal when a test fails.
  const draft = async (period: string, gross_salary: string): Promise<PayrollRecord> => {
    const wage = { employee_id, period, gross_salary, social_insurance: '1500' }
    const created = await house.request('POST /api/payroll-records', company, wage)
    expect([created.status, created.body.message]).toEqual([200, undefined])
    return created.body
  }
  // Previews the payment and books nothing; without a date the answer suggests one.
  const ask = async ({ id, period }: PayrollRecord, payment_date?: Day) =>
    (await house.request('POST /api/payroll-records/payment', company, { period, payroll_ids: [id], payment_date }))
      .body
  // The tax from the preview is sent along with the posting, and returned for the test to compare.
  const pay = async (wage: PayrollRecord, payment_date: Day) => {
    const { income_tax } = await ask(wage, payment_date)
    const posting = { period: wage.period, payroll_ids: [wage.id], payment_date, income_tax }
    const { status, body: answer } = await house.request('POST /api/payroll-records/post', company, posting)
    expect([status, answer.message]).toEqual([200, undefined])
    return income_tax
  }
  const taxes = async () => {
    const { body: filings } = await house.request('GET /api/iit-filings', company)
    return filings.map(({ period, total_tax }: Record<string, string>) => `${period} ${total_tax}`)
  }
  return { company, todayIs, draft, ask, pay, taxes }
}

/**
 * The list comes first, then each voucher by its id for its lines. Credits are told as negative
 * amounts, as in 2211 -12000.00. Each text begins with the date, so sorting puts the vouchers in
 * order of time and tests can take them by position.
 */
async function vouchersOf(company: Company): Promise<{ id: string; told: string }[]> {
  const { body } = await house.request('GET /api/journal-entries?page_size=100', company)
  const vouchers: JournalEntry[] = await Promise.all(
    body.entries.map(
      async ({ id }: JournalEntry) => (await house.request(`GET /api/journal-entries/${id}`, company)).body,
    ),
  )
  const lineOf = ({ account, debit_amount, credit_amount }: JournalEntryLine) =>
    `${account.code} ${debit_amount === '0.00' ? `-${credit_amount}` : debit_amount}`
  return vouchers
    .map(({ id, entry_date, lines }) => ({ id, told: [entry_date, ...lines.map(lineOf)].join(' ') }))
    .sort((one, other) => one.told.localeCompare(other.told))
}
const told = async (company: Company) => (await vouchersOf(company)).map((voucher) => voucher.told)

const owedOn = async (company: Company, day: Day) => {
  const { body } = await house.request(`GET /api/reports/account-balances?end_date=${day}`, company)
  return body.find(({ account_code }: Record<string, string>) => account_code === '2211')?.balance ?? '0.00'
}

/**
 * Sets the status directly in the database, finding the month by its last day.
 */
const close = async (company: Company, month: string) => {
  await house.superuser.query(
    `update accounting_periods set status = 'closed' where workspace_id = $1 and end_date = $2`,
    [company.workspaceId, lastOfMonth(`${month}-01`)],
  )
}

// November's wages were paid a month later, so December's are expected in January and fall into
// the tax year 2027. The count begins anew there, which makes the tax 165.00 again. The cost stays
// in December, and 2211 carries the 12,000 over the year's end until the payment clears it.
it('owes December’s wages at the year’s end and withholds in January, though they are booked before', async () => {
  const { company, todayIs, draft, ask, pay, taxes } = await employer()
  await todayIs('2026-12-10')
  expect(await pay(await draft('2026-11', '12000'), '2026-12-10')).toBe('165.00')
  await todayIs('2026-12-31')
  const wages = await draft('2026-12', '12000')
  expect(wages).toMatchObject({ tax_month: '2027-01', income_tax: '165.00' })
  expect(await ask(wages)).toEqual({
    payment_date: '2027-01-10',
    tax_month: '2027-01',
    cost: 'in its month',
    gross_salary: '12000.00',
    income_tax: '165.00',
    net_salary: '10335.00',
    without_opening: [],
  })
  await pay(wages, '2027-01-10')
  expect(await told(company)).toEqual([
    '2026-11-30 5602 12000.00 2211 -12000.00',
    '2026-12-10 2211 12000.00 2221 -165.00 2241 -1500.00 1002 -10335.00',
    '2026-12-31 5602 12000.00 2211 -12000.00',
    '2027-01-10 2211 12000.00 2221 -165.00 2241 -1500.00 1002 -10335.00',
  ])
  expect([await owedOn(company, '2026-12-31'), await owedOn(company, '2027-01-31')]).toEqual(['12000.00', '0.00'])
  expect(await taxes()).toEqual(['2027-01 165.00', '2026-12 165.00'])
})

it('takes both vouchers back together, and books anew where the month has been closed since', async () => {
  const { company, todayIs, draft, ask, pay, taxes } = await employer()
  await todayIs('2026-12-31')
  const wages = await draft('2026-12', '12000')
  await pay(wages, '2027-01-10')
  await todayIs('2027-01-12')
  await close(company, '2026-12')
  // The cost of 2026-12-31 sorts before the payment of 2027-01-10.
  const [cost, payment] = await vouchersOf(company)
  const started = await house.request(`POST /api/journal-entries/${cost?.id}/reverse`, company)
  expect(started.status).toBe(200)
  // Reversing the cost already takes the payment with it, so the payment can't be reversed by
  // itself.
  const second = await house.request(`POST /api/journal-entries/${payment?.id}/reverse`, company)
  expect([second.status, second.body.code]).toEqual([409, 'REVERSED_TOGETHER'])
  expect(await reverse(company, cost?.id ?? '')).toBe(200)
  // The payment is reversed on its own date. December is closed, so its cost is reversed on the
  // current day, 2027-01-12.
  expect(await told(company)).toEqual(
    expect.arrayContaining([
      '2027-01-10 2211 -12000.00 2221 165.00 2241 1500.00 1002 10335.00',
      '2027-01-12 5602 -12000.00 2211 12000.00',
    ]),
  )
  expect(await taxes()).toEqual(['2027-01 0.00'])
  expect(await ask(wages)).toMatchObject({ payment_date: '2027-01-12', tax_month: '2027-01' })

  // The cost can no longer go into December, so one voucher on the day of payment takes both the
  // cost and the payment.
  expect(await ask(wages, '2027-01-11')).toMatchObject({ cost: 'month closed', income_tax: '165.00' })
  await pay(wages, '2027-01-11')
  expect(await told(company)).toContain(
    '2027-01-11 5602 12000.00 2211 -12000.00 2211 12000.00 2221 -165.00 2241 -1500.00 1002 -10335.00',
  )
  expect(await owedOn(company, '2027-01-31')).toBe('0.00')
  expect(await taxes()).toEqual(['2027-01 165.00'])
})

// The opening balance already holds the 12,000 as owed in 2211. The payment therefore has no line
// for 5602 and brings 2211 to zero.
it('pays what former books owe without counting its cost again', async () => {
  const { company, todayIs, draft, ask, pay } = await employer()
  await saveOpening(company, [
    ['1002', '50000', '0'],
    ['2211', '0', '12000'],
    ['3001', '0', '38000'],
  ])
  await todayIs('2026-01-12')
  const wages = await draft('2025-12', '12000')
  expect((await ask(wages, '2026-01-10')).cost).toBe('in former books')
  await pay(wages, '2026-01-10')
  expect((await told(company)).at(-1)).toBe('2026-01-10 2211 12000.00 2221 -165.00 2241 -1500.00 1002 -10335.00')
  expect(await owedOn(company, '2026-01-31')).toBe('0.00')
})

it.each<[string, string, [month: string, day: Day, tax: string][]]>([
  [
    'of one hired in July since July, though the first wage comes in August',
    '2026-07-06',
    [
      ['2026-07', '2026-08-10', '15.00'],
      ['2026-08', '2026-09-10', '165.00'],
    ],
  ],
  [
    'of two wages in one month once',
    '2025-01-01',
    [
      ['2026-01', '2026-01-31', '165.00'],
      ['2026-02', '2026-03-10', '15.00'],
      ['2026-03', '2026-03-31', '315.00'],
    ],
  ],
])('counts the 5,000 %s', async (_, hired, wages) => {
  const { todayIs, draft, pay } = await employer(hired)
  const taxes: string[] = []
  // Each wage is paid before the next is drafted, since the tax builds on what has been posted.
  for (const [month, day] of wages) {
    await todayIs(day)
    taxes.push(await pay(await draft(month, '12000'), day))
  }
  expect(taxes).toEqual(wages.map(([, , tax]) => tax))
})

// Two accounts below 2241 leave open where the insurance belongs, so posting stops with a
// question. Its role and about are sent back with the chosen account, after which the same posting
// goes through.
it('asks once where insurances stand, and books them as nobody’s loan', async () => {
  const { company, todayIs, draft, pay } = await employer()
  await todayIs('2026-12-23')
  await openBelow(company, '2241.01', '股东借款')
  const others = await openBelow(company, '2241.02', '代收代付')
  const wages = await draft('2026-11', '12000')
  const posting = { period: '2026-11', payroll_ids: [wages.id], payment_date: '2026-11-30' }
  // Sent without the pay helper, which expects success.
  const { status, body } = await house.request('POST /api/payroll-records/post', company, posting)
  expect([status, body]).toEqual([
    409,
    expect.objectContaining({
      code: 'ACCOUNT_UNDECIDED',
      message: '“代扣社保”记入“2241 其他应付款”下的哪个明细科目？请选择，或先新增相应科目',
      question: expect.objectContaining({ role: 'staffInsurance' }),
    }),
  ])
  const { role, about } = body.question
  const choose = (account_id: string) => house.request('PUT /api/account-choices', company, { role, about, account_id })
  expect((await choose(wages.id)).status).toBe(422)
  expect((await choose(others)).status).toBe(200)
  await pay(wages, '2026-11-30')
  expect((await told(company)).at(-1)).toContain('2241.02 -1500.00')
})

// 165.00 is the tax on December's 5,500 alone, so the 30,000 of November's draft are left out.
it('withholds by what has been paid, not by drafts that may never be', async () => {
  const { todayIs, draft, ask } = await employer()
  await todayIs('2026-12-23')
  await draft('2026-11', '30000')
  const december = await draft('2026-12', '12000')
  expect((await ask(december, '2026-12-23')).income_tax).toBe('165.00')
})

// A first payment in December needs to know what was earned before, while one in January starts a
// new tax year and asks for nothing. With the opening, 43,600 grows by 5,500 to 49,100, which owes
// 2,390.00 at 10% less 2,520; 1,840.00 was withheld before, so 550.00 is left.
it('names whose earlier pay of the year nobody has told, before the first wages here', async () => {
  const { company, todayIs, draft, ask, pay } = await employer()
  await todayIs('2026-12-10')
  const first = await draft('2026-11', '12000')
  expect((await ask(first, '2026-12-10')).without_opening).toEqual(['王芳'])
  expect((await ask(first, '2027-01-10')).without_opening).toEqual([])
  const opening = { opening_cumulative_taxable: '43600', opening_cumulative_tax: '1840' }
  await house.request(`PATCH /api/employees/${first.employee_id}`, company, opening)
  expect((await ask(first, '2026-12-10')).without_opening).toEqual([])
  expect(await pay(first, '2026-12-10')).toBe('550.00')
})

// The preview has to refuse with the same message as the posting, so nobody learns of a wrong date
// only at the last step. The step is part of the comparison to show which of the two failed.
it.each([
  ['2018-12-31', '只能录入2019年1月及以后的所得，请检查日期或月份'],
  ['2062-01-10', '2062-01 还没有到，最多提前一个月办理，请检查日期或月份'],
])('says at once why wages can’t be paid on %s', async (payment_date, message) => {
  const { company, draft } = await employer()
  const { id, period } = await draft('2026-11', '12000')
  for (const step of ['payment', 'post']) {
    const paying = { period, payroll_ids: [id], payment_date }
    const { status, body } = await house.request(`POST /api/payroll-records/${step}`, company, paying)
    expect([step, status, body.message]).toEqual([step, 422, message])
  }
})
