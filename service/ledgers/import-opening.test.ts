import { expect, it } from 'vitest'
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
    (entry: { voucher_type: string }) => entry.voucher_type === 'opening',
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
