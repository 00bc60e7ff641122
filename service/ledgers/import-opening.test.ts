import { describe, expect, it } from 'vitest'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()

type Company = Required<Caller>
type Balances = [code: string, debit: string, credit: string][]

const start: Balances = [
  ['1001', '10.00', ''],
  ['1002', '90.00', ''],
  ['3001', '', '100.00'],
]

const importing = (company: Company, balances: Balances, day?: string, [year, month] = [2025, 12]) =>
  house.request('POST /api/rpc/import_opening_balances', company, {
    p_workspace_id: company.workspaceId,
    p_year: year,
    p_month: month,
    p_as_of_date: day,
    p_balances: balances.map(([accountCode, debitAmount, creditAmount]) => ({
      accountCode,
      debitAmount,
      creditAmount,
    })),
  })

const present = async (company: Company) => (await house.request('GET /api/opening-balances/present', company)).body
const openingVouchers = async (company: Company) =>
  (await house.request('GET /api/journal-entries', company)).body.entries.filter(
    (voucher: { voucher_type: string }) => voucher.voucher_type === 'opening',
  )
const balances = async (company: Company) =>
  (await house.request('GET /api/reports/account-balances', company)).body.map(
    (row: { account_code: string; balance: string }) => `${row.account_code} ${row.balance}`,
  )
const post = async (company: Company, day: string) => {
  const lines: Balances = [
    ['1001', '1', ''],
    ['5001', '', '1'],
  ]
  const { body } = await house.request(
    'POST /api/journal-entries',
    company,
    await voucherOf(house, company, lines, day),
  )
  for (const step of ['submit-review', 'approve', 'post'])
    await house.request(`POST /api/journal-entries/${body.id}/${step}`, company)
}

it('puts a file’s balances in the place of the whole set, and the same file again changes nothing', async () => {
  const company = await house.owner()
  await importing(company, [
    ['1405', '5', ''],
    ['3001', '', '5'],
  ])
  for (let time = 0; time < 2; time++) {
    house.later(1000)
    expect((await importing(company, start)).body).toEqual({ success: true, lines_created: 3, missing_accounts: [] })
    expect(await present(company)).toEqual({ accounts: 3, as_of_date: '2025-12-31' })
    expect(await balances(company)).toEqual(['1001 10.00', '1002 90.00', '3001 100.00'])
    expect(await openingVouchers(company)).toMatchObject([{ entry_date: '2025-12-31', total_debit: '100.00' }])
  }
  const { rows } = await house.superuser.query(
    `select old_values, new_values from audit_logs where workspace_id = $1 and action = 'import' order by created_at`,
    [company.workspaceId],
  )
  expect(rows[1]).toEqual({
    old_values: { as_of_date: '2025-12-31', 1405: '5.00', 3001: '-5.00' },
    new_values: { as_of_date: '2025-12-31', 1001: '10.00', 1002: '90.00', 3001: '-100.00' },
  })
})

it('stores nothing of a file that doesn’t fit, and says what to mend', async () => {
  const company = await house.owner()
  const accounts = (await house.request('GET /api/accounts', company)).body
  const bank = accounts.find(({ code }: { code: string }) => code === '1002')
  await importing(company, start)
  const child = { code: '1002.01', name: '工商银行', account_type: 'asset', balance_direction: 'debit' }
  expect((await house.request('POST /api/accounts', company, { ...child, parent_id: bank.id })).status).toBe(200)
  await post(company, '2026-03-03')
  const cases: [RegExp, Balances, string?][] = [
    [/没有 1002\.07、6999/, [['1002.07', '1', ''], ['6999', '', '1'], ...start]],
    [/1002 有下级科目/, start],
    [
      /差额: ¥0\.01/,
      [
        ['1001', '5', ''],
        ['3001', '', '4.99'],
      ],
    ],
    [
      /不晚于今天/,
      [
        ['1001', '5', ''],
        ['3001', '', '5'],
      ],
      '2026-12-24',
    ],
    [
      /已有过账凭证/,
      [
        ['1001', '5', ''],
        ['3001', '', '5'],
      ],
      '2026-03-31',
    ],
  ]
  for (const [error, file, day] of cases) {
    const { status, body } = await importing(company, file, day)
    expect([status, body]).toEqual([
      200,
      expect.objectContaining({ success: false, error: expect.stringMatching(error), lines_created: 0 }),
    ])
  }
  expect(await present(company)).toEqual({ accounts: 3, as_of_date: '2025-12-31' })
})

it('keeps the stated day when a balance is corrected later, and lets go of it when all are set to zero', async () => {
  const company = await house.owner()
  await importing(company, start, '2026-06-30')
  const [first] = (await house.request('GET /api/accounting-periods', company)).body
  const listed = (await house.request(`GET /api/opening-balances?period_id=${first.id}`, company)).body
  expect(listed[0]).toMatchObject({ opening_debit: '10.00' })
  const balance = { account_id: listed[0].account_id, opening_debit: '11', opening_credit: '' }
  await house.request('POST /api/opening-balances/batch', company, { period_id: first.id, balances: [balance] })
  expect(await present(company)).toEqual({ accounts: 3, as_of_date: '2026-06-30' })
  await house.request('POST /api/opening-balances/initialize-zero', company, { period_id: first.id })
  expect(await present(company)).toEqual({ accounts: 0, as_of_date: '2025-12-31' })
})

it('opens the year in which the books begin for a company without periods', async () => {
  const company = await house.owner()
  await house.superuser.query('delete from accounting_periods where workspace_id = $1', [company.workspaceId])
  expect((await importing(company, start, '2025-12-31')).body.success).toBe(true)
  const periods = (await house.request('GET /api/accounting-periods', company)).body
  expect(periods).toHaveLength(5)
  expect(periods[0]).toMatchObject({ year: 2026, start_date: '2026-01-01', status: 'open' })
})

it('keeps one file whole when several are imported at once', async () => {
  const company = await house.owner()
  const files = ['1001', '1002', '1122', '1405', '1601', '1403'].map(
    (code, index): Balances => [
      [code, String(index + 1), ''],
      ['3001', '', String(index + 1)],
    ],
  )
  const answers = await Promise.all(files.map((file) => importing(company, file)))
  expect(answers.map(({ body }) => body.success)).toEqual(files.map(() => true))
  const [one, equity] = await balances(company)
  expect(await present(company)).toMatchObject({ accounts: 2 })
  expect(one.split(' ')[1]).toBe(equity.split(' ')[1])
  expect(await openingVouchers(company)).toHaveLength(1)
})

describe('books that begin within a year', () => {
  // Profit has gone to the year's account each month: 900 of sales, 500 of costs.
  const november = [
    ['1002', '700', '0', '1000', '400'],
    ['1601', '300', '0', '0', '0'],
    ['3001', '0', '400', '0', '150'],
    ['3103', '0', '400', '500', '900'],
    ['3104', '0', '200', '0', '0'],
    ['5001', '0', '0', '900', '900'],
    ['5602', '0', '0', '500', '500'],
    ['2202', '0', '0', '0', '50'],
  ]
  const take = async (hasYear: boolean) => {
    const company = await house.owner()
    const { body } = await house.request('POST /api/rpc/import_opening_balances', company, {
      ...{ p_year: 2026, p_month: 11, p_as_of_date: '2026-11-30' },
      p_balances: november.map(([accountCode, debitAmount, creditAmount, yearDebit, yearCredit]) => ({
        ...{ accountCode, debitAmount, creditAmount },
        ...(hasYear && { yearDebit, yearCredit }),
      })),
    })
    expect(body.success, JSON.stringify(body)).toBe(true)
    await post(company, '2026-12-02')
    const periods = (await house.request('GET /api/accounting-periods', company)).body
    const period = periods.find(({ start_date }: { start_date: string }) => start_date === '2026-10-01')
    const make = async (form: string) =>
      (await house.request(`POST /api/rpc/generate_${form}`, company, { p_period_id: period.id })).body
    const trial = await house.request(
      'GET /api/reports/trial-balance?start_date=2026-01-01&end_date=2026-12-31',
      company,
    )
    const [balance, income, cash, equity] = await Promise.all(
      ['balance_sheet', 'income_statement', 'cash_flow_statement', 'equity_changes'].map(make),
    )
    return { company, balance, income, cash, equity, trial: trial.body, first: periods[0].id }
  }
  const second = ({ previous_amount }: { previous_amount: string | null }) => previous_amount

  it('fills the forms from what the old books tell of it', async () => {
    const { balance, income, cash, equity, trial, company, first } = await take(true)
    expect(balance.header.gap).toBeUndefined()
    expect(
      [balance.assets.current_assets[0], balance.assets.total_assets, balance.equity.total_equity].map(second),
    ).toEqual(['100.00', '450.00', '450.00'])
    expect([income.items[0], income.items.at(-1)].map(second)).toEqual(['901.00', '401.00'])
    expect([cash.beginning_balance, cash.net_increase, cash.ending_balance].map(second)).toEqual([
      '100.00',
      '601.00',
      '701.00',
    ])
    expect(second(cash.operating_activities[0])).toBeNull()
    expect(cash.header.gap).toContain('2026-12-01')
    const totals = equity.items.map(({ current_amounts }: { current_amounts: string[] }) => current_amounts.at(-1))
    expect([totals[0], totals[5], totals.at(-1)]).toEqual(['450.00', '150.00', '1001.00'])
    expect(trial).toMatchObject({ is_balanced: true, total_debit: '2901.00' })
    const rows = (await house.request(`GET /api/opening-balances?period_id=${first}`, company)).body
    expect(rows[0]).toMatchObject({ opening_debit: '700.00', ytd_debit: '1000.00', ytd_credit: '400.00' })
  })

  it('leaves empty what nobody has told, until it is typed', async () => {
    const { balance, income, cash, trial, company, first } = await take(false)
    for (const line of [balance.assets.total_assets, income.items[0], cash.ending_balance])
      expect(second(line)).toBeNull()
    for (const { gap } of [balance.header, income.header, cash.header, trial])
      expect(gap).toContain('账簿从 2026-12-01 开始')
    const accounts = (await house.request('GET /api/accounts', company)).body
    const balances = november.map(([code, opening_debit, opening_credit, ytd_debit, ytd_credit]) => ({
      account_id: accounts.find((account: { code: string }) => account.code === code).id,
      ...{ opening_debit, opening_credit, ytd_debit, ytd_credit },
    }))
    const saved = await house.request('POST /api/opening-balances/batch', company, { period_id: first, balances })
    expect(saved.status).toBe(200)
    const asked = { p_period_id: first }
    expect(
      (await house.request('POST /api/rpc/validate_opening_balance_trial_balance', company, asked)).body,
    ).toMatchObject({
      as_of_date: '2026-11-30',
    })
    const rows = (await house.request(`GET /api/opening-balances?period_id=${first}`, company)).body
    expect(rows.filter(({ ytd_debit }: { ytd_debit: string }) => ytd_debit !== '0.00')).toHaveLength(4)
  })
})

it('opens the accounts that a file names and the chart lacks, once they have been read', async () => {
  const company = await house.owner()
  const file = {
    ...{ p_year: 2025, p_month: 12 },
    p_balances: [
      { accountCode: '1002.01', accountName: '工商银行', debitAmount: '10', creditAmount: '' },
      {
        ...{ accountCode: '2221.01.05', accountName: '销项税额', debitAmount: '', creditAmount: '6' },
        namesAbove: ['应交税费', '应交增值税'],
      },
      { accountCode: '1609', accountName: '设备累计折旧', debitAmount: '', creditAmount: '4' },
    ],
  }
  const bring = async (more = {}) =>
    (await house.request('POST /api/rpc/import_opening_balances', company, { ...file, ...more })).body
  const count = async () => (await house.request('GET /api/accounts', company)).body.length
  const before = await count()
  const refused = await bring()
  expect(refused).toMatchObject({ success: false, missing_accounts: ['1002.01', '2221.01.05', '1609'] })
  expect(refused.new_accounts.map(({ code, name, parent }: Record<string, string>) => [code, name, parent])).toEqual([
    ['1002.01', '工商银行', '1002 银行存款'],
    ['2221.01', '应交增值税', '2221 应交税费'],
    ['2221.01.05', '销项税额', '2221.01 应交增值税'],
    ['1609', '设备累计折旧', null],
  ])
  expect(await count()).toBe(before)
  expect(await bring({ p_open_accounts: true })).toMatchObject({ success: true, lines_created: 3 })
  expect(await balances(company)).toEqual([
    '1002 10.00',
    '1002.01 10.00',
    '1609 4.00',
    '2221 6.00',
    '2221.01 6.00',
    '2221.01.05 6.00',
  ])
})

it('finds the accounts of a company on the general standard by their names, and guesses none', async () => {
  const company = await house.owner()
  const bring = async (...more: [code: string, name: string, debit: string, credit: string, place?: string][]) =>
    (
      await house.request('POST /api/rpc/import_opening_balances', company, {
        ...{ p_year: 2025, p_month: 12 },
        p_balances: [['1002', '银行存款', '130', ''] as const, ['4001', '实收资本', '', '100'] as const, ...more].map(
          ([accountCode, accountName, debitAmount, creditAmount, place]) => ({
            ...{ accountCode, accountName, debitAmount, creditAmount },
            ...(place && { place }),
          }),
        ),
      })
    ).body
  expect(await bring(['4301', '专项储备', '', '30'])).toMatchObject({
    success: false,
    error: expect.stringContaining('4301 专项储备'),
  })
  expect(await bring(['4301', '专项储备', '', '30', '3002'])).toMatchObject({ success: true })
  expect(await balances(company)).toEqual(['1002 130.00', '3001 100.00', '3002 30.00'])
})
