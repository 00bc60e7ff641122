import { expect, it } from 'vitest'
import type { JournalEntryLine } from '#domain/bookkeeping/api.ts'
import type { Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()

const add = async (company: Company, path: string, entry: object) => {
  const { status, body } = await house.request(`POST /api/${path}`, company, entry)
  expect([status, body.message]).toEqual([200, undefined])
  return body
}
const hire = async (company: Company, name = '王芳') =>
  (await add(company, 'employees', { name, hire_date: '2026-01-01', department: '研发部' })).id
const post = (company: Company, path: string, id: string, body = {}) =>
  house.request(`POST /api/${path}/${id}/post`, company, body)

async function voucherOf(company: Company, description: string) {
  const { body: vouchers } = await house.request('GET /api/journal-entries', company)
  const { id } = vouchers.entries.find((one: { description: string }) => one.description === description)
  const { body } = await house.request(`GET /api/journal-entries/${id}`, company)
  const lines = body.lines.map(({ account, debit_amount, credit_amount }: JournalEntryLine) =>
    [account.code, debit_amount === '0.00' ? `-${credit_amount}` : debit_amount].join(' '),
  )
  return { id: body.id, date: body.entry_date, lines }
}

async function reverse(company: Company, voucher: string) {
  const act = (id: string, step: string) => house.request(`POST /api/journal-entries/${id}/${step}`, company)
  const { body } = await act(voucher, 'reverse')
  for (const step of ['submit-review', 'approve', 'post']) expect((await act(body.id, step)).status).toBe(200)
}

const dividend = {
  shareholder_name: '李雷',
  id_card_no: '11010519491231002X',
  payment_date: '2026-11-10',
  dividend_amount: '333.33',
}

it('books a payment once, whoever tries at once, declares it, and takes it back with its voucher', async () => {
  const company = await house.owner()
  const path = 'dividend-payments'
  const { id, ...draft } = await add(company, path, dividend)
  expect(draft).toMatchObject({ withholding_tax: '66.67', net_payment: '266.66', status: 'draft' })

  const tries = await Promise.all(Array.from({ length: 10 }, () => post(company, path, id)))
  expect(tries.map(({ status }) => status).sort()).toEqual([200, ...Array(9).fill(409)])
  const voucher = await voucherOf(company, '分红 李雷 2026-11')
  expect(voucher).toMatchObject({ date: '2026-11-10', lines: ['3104 333.33', '2221 -66.67', '1002 -266.66'] })
  const filed = async () => (await house.request('GET /api/iit-filings', company)).body[0]
  expect(await filed()).toMatchObject({ period: '2026-11', unpaid_tax: '66.67', employee_count: 1 })
  expect((await house.request(`DELETE /api/${path}/${id}`, company)).status).toBe(409)
  expect((await house.request(`GET /api/${path}/export?period=2026-11`, company)).status).toBe(200)

  await reverse(company, voucher.id)
  expect(await filed()).toMatchObject({ unpaid_tax: '0.00' })
  expect((await house.request(`GET /api/${path}/export?period=2026-11`, company)).status).toBe(409)
  expect((await house.request(`DELETE /api/${path}/${id}`, company)).status).toBe(200)
})

it('shows viewers shares in the profit without whole numbers, and no pay of the staff', async () => {
  const company = await house.owner()
  await add(company, 'dividend-payments', dividend)
  const viewer = await house.memberOf(company.workspaceId, 'viewer')
  const { body } = await house.request('GET /api/dividend-payments?period=2026-11', viewer)
  expect(body).toMatchObject({ dividends: [{ id_card_no: '****002X' }], has_more: false })
  for (const role of ['viewer', 'member', 'employee'] as const) {
    const member = await house.memberOf(company.workspaceId, role)
    expect((await house.request('GET /api/annual-bonus?year=2026', member)).status).toBe(403)
  }
})

it('withholds on a bonus by itself once a year, or with the wages of the month in which it is paid', async () => {
  const company = await house.owner()
  const employee_id = await hire(company)
  const wage = { employee_id, gross_salary: '10000', social_insurance: '1500' }
  for (const period of ['2026-01', '2026-02']) {
    const { id } = await add(company, 'payroll-records', { ...wage, period })
    const paid = await house.request('POST /api/payroll-records/post', company, { period, payroll_ids: [id] })
    expect(paid.status).toBe(200)
  }
  const bonus = (tax_method: string, bonus_amount = '36000') =>
    add(company, 'annual-bonus', { year: '2026', employee_id, bonus_amount, tax_method })
  const combined = await bonus('combined')
  const paid = await post(company, 'annual-bonus', combined.id, { payment_date: '2026-02-20' })
  expect(paid.body).toMatchObject({ status: 'posted', income_tax: '1570.00', net_bonus: '34430.00' })
  expect(await voucherOf(company, '年终奖 2026-02')).toMatchObject({
    date: '2026-02-20',
    lines: ['5602 36000.00', '2211 -36000.00', '2211 36000.00', '2221 -1570.00', '1002 -34430.00'],
  })

  const [first, second] = [await bonus('separate', '36000.12'), await bonus('separate')]
  expect([first.income_tax, second.income_tax]).toEqual(['3390.01', '1080.00'])
  const payAll = [first, second].map(({ id }) => post(company, 'annual-bonus', id, { payment_date: '2026-12-01' }))
  expect((await Promise.all(payAll)).map(({ status }) => status).sort()).toEqual([200, 409])
})
