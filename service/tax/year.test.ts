/*
 * Takes one general taxpayer through the months from September 2026 to January 2027 and checks the
 * VAT forms and the wage tax filings. generalTaxpayer sets up the company and returns helpers that
 * share its clock and token. The order of steps matters: what is booked, invoiced or filed before
 * each change of date decides the expected figures.
 */
import { expect, it } from 'vitest'
import type { Day } from '#domain/dates.ts'
import { bookkeeperOf, type Lines } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'
import { addInvoice } from '../testing/invoices.ts'

const house = await openHouse()
const { post, postDraft } = bookkeeperOf(house)

/** With the default chart, and former books that ended with August. */
async function generalTaxpayer() {
  house.clock.now = new Date('2026-09-02T04:00:00Z')
  const company = await house.owner()
  // The route stands in the comparison so that a failure names the request that caused it.
  const ask = async (route: string, sent?: object) => {
    const { status, body } = await house.request(route, company, sent)
    expect([route, status, body?.message]).toEqual([route, 200, undefined])
    return body
  }
  await ask(`PATCH /api/workspaces/${company.workspaceId}`, { taxpayer_type: 'general' })
  // Debits are positive and credits negative, and together they make zero. The split below turns
  // -8,000 on 2221 into a debit of 0 and a credit of 8,000.
  const held = { '1002': 300_000, '1405': 150_000, '2211': -24_000, '2221': -8_000, '3001': -418_000 }
  const p_balances = Object.entries(held).map(([accountCode, amount]) => ({
    accountCode,
    debitAmount: String(Math.max(amount, 0)),
    creditAmount: String(Math.max(-amount, 0)),
  }))
  await ask('POST /api/rpc/import_opening_balances', {
    p_year: 2026,
    p_month: 8,
    p_as_of_date: '2026-08-31',
    p_balances,
  })
  // The earlier months of the year: 30,000 taxable at 3 % gives the 900, and September's wages go
  // on from there.
  const opening = { opening_cumulative_taxable: '30000', opening_cumulative_tax: '900' }
  const { id: employee_id } = await ask('POST /api/employees', { name: '王芳', hire_date: '2025-01-01', ...opening })

  // Moves the clock and then takes a new token, so later requests carry one issued at the new
  // time.
  const todayIs = async (day: Day) => {
    house.clock.now = new Date(`${day}T04:00:00Z`)
    company.token = await house.tokenFor(company.id)
  }
  /** Bought below zero, sold above. */
  const invoiced = (day: Day, sales: number, rate = 13) =>
    addInvoice(house, company, {
      direction: sales > 0 ? 'output' : 'input',
      name: '甲公司',
      day,
      amount: String(Math.abs(sales)),
      tax: String((Math.abs(sales) * rate) / 100),
      rate,
    })
  const bookInvoice = async ({ id }: { id: string }) =>
    postDraft(company, (await ask(`POST /api/business-vat-invoices/${id}/create-entry`)).journal_entry_id)
  const payWages = async (period: string, payment_date: Day) => {
    const wage = { employee_id, period, gross_salary: '12000', social_insurance: '1500' }
    const { id } = await ask('POST /api/payroll-records', wage)
    await ask('POST /api/payroll-records/post', { period, payroll_ids: [id], payment_date })
  }
  // Returns the figures as generated; the confirmation that follows makes the month count as
  // filed.
  const file = async (form_type: string, period_number: number, fiscal_year = 2026) => {
    const form = await ask('POST /api/tax-filing-forms/generate', { form_type, fiscal_year, period_number })
    await ask(`PUT /api/tax-filing-forms/${form.id}/confirm`)
    return form.form_data
  }
  const book = (day: Day, ...lines: Lines) => post(company, lines, day)
  return { ask, todayIs, invoiced, bookInvoice, payWages, file, book }
}

it('files what a general taxpayer owes, month after month and past the year’s end', async () => {
  const { ask, todayIs, invoiced, bookInvoice, payWages, file, book } = await generalTaxpayer()
  const vat = async (month: number, year?: number) => {
    const { sales_amount_total, prior_period_credit, tax_due, current_period_credit } = await file(
      'vat_general',
      month,
      year,
    )
    return [sales_amount_total, prior_period_credit, tax_due, current_period_credit].map(Number)
  }
  await todayIs('2026-09-30')
  await payWages('2026-08', '2026-09-10')
  await book('2026-09-15', ['2221', '7000', ''], ['1002', '', '7000'])
  // A sale without an invoice, known from the books alone.
  await book('2026-09-16', ['1002', '2260', ''], ['5001', '', '2000'], ['2221', '', '260'])
  await bookInvoice(await invoiced('2026-09-10', 100_000))
  await bookInvoice(await invoiced('2026-09-12', -60_000))
  const late = await invoiced('2026-09-28', 50_000)
  await todayIs('2026-10-12')
  // Sales are 100,000 and 2,000 from the books and 50,000 from the invoice not booked yet. Tax is
  // 13,000 + 260 + 6,500, less 7,800 on purchases, which makes 11,960.
  expect(await vat(9)).toEqual([152_000, 0, 11_960, 0])
  // Booked in October although September's form has counted it already; October's sales below must
  // stay at 80,000.
  await bookInvoice(late)
  await payWages('2026-09', '2026-10-10')
  await book('2026-10-12', ['2221', '11960', ''], ['1002', '', '11960'])
  await bookInvoice(await invoiced('2026-10-12', -200_000))
  await bookInvoice(await invoiced('2026-10-12', 80_000))
  await todayIs('2026-11-10')
  // Purchases bring 26,000 of input tax against 10,400 on sales, so nothing is due and 15,600 is
  // carried forward.
  expect(await vat(10)).toEqual([80_000, 0, 0, 15_600])
  await payWages('2026-10', '2026-11-10')
  await book('2026-11-10', ['1002', '22600', ''], ['1606', '', '20000'], ['2221', '', '2600'])
  await bookInvoice(await invoiced('2026-11-10', 150_000, 9))
  await todayIs('2026-12-31')
  // The 20,000 credited to 1606 counts as sales beside the invoice of 150,000. Tax of 13,500 +
  // 2,600, less the credit of 15,600, leaves 500.
  expect(await vat(11)).toEqual([170_000, 15_600, 500, 0])
  await payWages('2026-11', '2026-12-10')
  await payWages('2026-12', '2027-01-10')
  const unbooked = await invoiced('2026-12-31', 10_000)
  await todayIs('2027-01-12')
  // The December invoice counts before it is booked: 13 % of 10,000.
  expect(await vat(12)).toEqual([10_000, 0, 1300, 0])
  await bookInvoice(unbooked)
  await todayIs('2027-02-10')
  // Its booking in January adds nothing, since December's form has taken it.
  expect(await vat(1, 2027)).toEqual([0, 0, 0, 0])

  // Beyond 36,000 of the year the rate is 10 %; January begins anew.
  const filings = await ask('GET /api/iit-filings')
  // Periods go by the day of payment, so August's wages appear under 2026-09. Each month adds
  // 12,000 - 1,500 - 5,000 = 5,500 of taxable pay. September reaches 35,500, all at 3 %: 165.
  // October has 500 left at 3 % and 5,000 at 10 %: 515. After that it is 550 until January.
  expect(filings.map(({ period, total_tax }: Record<string, string>) => `${period} ${total_tax}`)).toEqual([
    '2027-01 165.00',
    '2026-12 550.00',
    '2026-11 550.00',
    '2026-10 515.00',
    '2026-09 165.00',
  ])
})
