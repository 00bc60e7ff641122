/*
 * Checks the tax calculators through their HTTP routes: rates and limits, refusals, stored
 * calculations, and the income statement as a source of figures. The helpers fill in a default
 * company and period, so that a case names just what it varies. Tests that read stored
 * calculations or books open a company of their own, as the shared one collects entries from the
 * others.
 */
import { describe, expect, it } from 'vitest'
import { toCents, toDecimal } from '#domain/money.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { post, book } = bookkeeperOf(house)

/**
 * The address has to be set before it can be confirmed, and the calculators answer 409 until both
 * are done.
 */
async function companyAt(address = '浙江省杭州市西湖区文三路 1 号'): Promise<Required<Caller>> {
  const owner = await house.owner()
  await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, { registered_address: address })
  await house.request(`POST /api/workspaces/${owner.workspaceId}/tax-location/confirm`, owner)
  return owner
}
const company = await companyAt()

/**
 * The period starts on the first day of the month in which it ends: 2026-03-31 gives 2026-03-01,
 * so this helper asks for single months.
 */
const vat = (end: string, taxpayer_type: string, financial_data: object, caller = company) =>
  house.request('POST /api/tax/vat', caller, {
    workspace_id: caller.workspaceId,
    taxpayer_type,
    period_start_date: `${end.slice(0, 7)}-01`,
    period_end_date: end,
    financial_data,
  })
/**
 * The inner financial_data is merged last, so that a case can add expenses without losing the
 * revenue. Spreading more after it would replace the whole object.
 */
const incomeTax = (total_revenue: string, more: object = {}, caller = company) =>
  house.request('POST /api/tax/income-tax', caller, {
    period: 'annual',
    period_end_date: '2026-12-31',
    ...more,
    financial_data: { total_revenue, ...('financial_data' in more ? (more.financial_data as object) : {}) },
  })

describe('value-added tax', () => {
  // Sales of 100,000 are free in December 2025 but taxed at 1% from January 2026. Above the limit
  // the whole amount is taxed: 120,000 gives 1,200. Exempt sales count towards the limit but bear
  // no tax, so 20,000 of 120,000 gives 200. The general cases take 13% of 10,000, which is 1,300,
  // less input tax: 300 leaves 1,000, and 3,000 leaves zero.
  it.each([
    ['100,000 in December 2025', '2025-12-31', 'small_scale', { total_sales: 100_000 }, '0.00', '2023年第19号'],
    ['100,000 in January 2026', '2026-01-31', 'small_scale', { total_sales: 100_000 }, '1000.00', '2026年第10号'],
    ['all of 120,000', '2025-12-31', 'small_scale', { total_sales: '120000' }, '1200.00', '2023年第19号'],
    [
      'all sales at the limit, the taxable ones',
      '2026-06-30',
      'small_scale',
      { total_sales: '120000', vat_exempt_sales: '100000' },
      '200.00',
      '第10号',
    ],
    [
      'goods less input tax',
      '2026-01-31',
      'general',
      { total_sales: '10000', input_vat_deductible: '300' },
      '1000.00',
      '增值税法',
    ],
    [
      'no tax below zero',
      '2026-01-31',
      'general',
      { total_sales: '10000', input_vat_deductible: '3000' },
      '0.00',
      '增值税法',
    ],
  ])('takes %s', async (_, end, taxpayer, figures, payable, reference) => {
    const { status, body } = await vat(end, taxpayer, figures)
    expect([status, body.vat_payable]).toEqual([200, payable])
    expect(body.rule.authority_reference).toContain(reference)
    expect(body.tax_context).toMatchObject({ location_label: expect.stringContaining('杭州'), as_of_date: end })
  })

  // 130,000 would be over the limit of a month but is under that of a quarter. Special invoices
  // are taxed even so: 1% of 80,000 is 800. Above the limit they are part of the whole and aren't
  // taxed twice: 330,000 gives 3,300. They can't exceed all sales.
  it('measures a quarter by its own limit, and taxes special invoices below it', async () => {
    const quarter = (financial_data: object, parts?: object[]) =>
      house.request('POST /api/tax/vat', company, {
        taxpayer_type: 'small_scale',
        period_start_date: '2026-07-01',
        period_end_date: '2026-09-30',
        financial_data,
        parts,
      })
    const payable = async (...asked: Parameters<typeof quarter>) => (await quarter(...asked)).body.vat_payable
    expect(await payable({ total_sales: '130000' })).toBe('0.00')
    expect(await payable({ total_sales: '130000', special_invoice_sales: '80000' })).toBe('800.00')
    expect(await payable({ total_sales: '330000', special_invoice_sales: '80000' })).toBe('3300.00')
    expect((await quarter({ total_sales: '1', special_invoice_sales: '2' })).status).toBe(422)
  })

  // One cent too much is enough, which pins the comparison to the exact amount.
  it('refuses exempt sales above all sales', async () => {
    const { status, body } = await vat('2026-01-31', 'general', { total_sales: '100', export_sales: '100.01' })
    expect([status, body.code]).toEqual([422, 'VALIDATION_ERROR'])
  })
})

describe('corporate income tax', () => {
  // Each limit is passed by the smallest step or nearly so. 3,000,000 at 5% is 150,000, while one
  // more yuan puts the whole income at 25%, or 750,000.25. One employee above 300, or one cent
  // above 50,000,000 of assets, loses the relief as well. The last case has an income of -150 and
  // owes nothing.
  it.each([
    ['3000000', {}, '150000.00', true],
    ['3000001', {}, '750000.25', false],
    ['3000000', { employees: 301 }, '750000.00', false],
    ['3000000', { total_assets: 50_000_000.01 }, '750000.00', false],
    ['100', { financial_data: { total_expenses: '200', tax_adjustments: '-50' } }, '0.00', true],
  ])('of %s with %j is %s', async (revenue, more, payable, isSmall) => {
    const { body } = await incomeTax(revenue, more)
    expect([body.tax_payable, body.is_small_micro]).toEqual([payable, isSmall])
  })

  // 1,000 less 300 is the total profit of 700. The adjustment of 60 makes 760 of taxable income,
  // and 5% of that is 38. The field named profit holds the taxable income.
  it('tells profit and taxable income apart', async () => {
    const { body } = await incomeTax('1000', { financial_data: { total_expenses: '300', tax_adjustments: '60' } })
    expect(body).toMatchObject({ total_profit: '700.00', profit: '760.00', tax_rate: 0.05, tax_payable: '38.00' })
  })

  // A missing rule is refused with a code of its own, so that no tax is worked out with the rates
  // of another year.
  it('has no rule for years in which another relief held', async () => {
    const { status, body } = await incomeTax('1000', { period_end_date: '2022-12-31' })
    expect([status, body.code]).toEqual([422, 'TAX_RULE_MISSING'])
  })
})

// The refusals come in order: first the missing address, then the missing confirmation. The same
// request is sent throughout, so the difference lies in the company alone.
it('waits until the place is known and confirmed, and is only for the mainland', async () => {
  const codeFor = async (caller: Required<Caller>) => {
    const { status, body } = await incomeTax('1', {}, caller)
    return [status, body.code]
  }
  const owner = await house.owner()
  expect(await codeFor(owner)).toEqual([409, 'TAX_LOCATION_PROFILE_MISSING'])
  const registered_address = '浙江省杭州市西湖区文三路 1 号'
  await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, { registered_address })
  expect(await codeFor(owner)).toEqual([409, 'TAX_LOCATION_CONFIRMATION_REQUIRED'])
  expect(await codeFor(await house.owner('HK'))).toEqual([409, 'JURISDICTION_TAX_MISMATCH'])
})

it('keeps each calculation with the rule that decided it, the newest first', async () => {
  const owner = await companyAt()
  await vat('2026-03-31', 'small_scale', { total_sales: '120000' }, owner)
  // Moves the clock on so that the two calculations have different times, without which the order
  // of the list would not be settled.
  house.later(1000)
  await incomeTax('1000', { period: 'quarterly', period_end_date: '2026-06-30' }, owner)
  const { body } = await house.request('GET /api/tax-calculations', owner)
  // The monthly tax has a month and no quarter, the quarterly one a quarter and no month. The
  // results are 5% of 1,000 and 1% of 120,000.
  expect(body).toMatchObject([
    {
      tax_type: 'income_tax',
      tax_year: 2026,
      tax_month: null,
      tax_quarter: 2,
      calculation_result: { annual_tax_liability: '50.00' },
    },
    {
      tax_type: 'vat',
      tax_year: 2026,
      tax_month: 3,
      tax_quarter: null,
      calculation_result: { vat_payable: '1200.00', vat_rate: 0.01 },
    },
  ])
  // Reads the tables directly to see which rule version each row points to. It sorts the oldest
  // first, the reverse of the list above.
  const { rows } = await house.superuser.query(
    `select r.rule_key from tax_calculations c join tax_rule_versions v on v.id = c.rule_version_id
     join tax_rules r on r.id = v.rule_id where workspace_id = $1 order by c.created_at`,
    [owner.workspaceId],
  )
  expect(rows.map(({ rule_key }) => rule_key)).toEqual(['vat.small-scale.rate.1', 'cit.small.rate.5'])
})

it('fills the form with the profit that the income statement has', async () => {
  const owner = await companyAt()
  const { body: periods } = await house.request('GET /api/accounting-periods', owner)
  const december = periods.find(({ end_date }: { end_date: string }) => end_date === '2026-12-31').id
  const basis = () => house.request('POST /api/tax/income-statement-basis', owner, { period_id: december })
  // Asked before anything is posted, the period is refused and doesn't come back as a form of
  // zeros.
  expect(await basis()).toMatchObject({ status: 422, body: { code: 'NO_POSTED_VOUCHERS' } })
  await post(owner, [
    ['1002', '10000', ''],
    ['5001', '', '10000'],
  ])
  for (const [account, amount] of Object.entries({
    5401: '4000',
    5403: '120.05',
    5601: '300',
    5602: '700',
    5603: '50',
    5711: '9',
  }))
    await book(owner, account, '1002', amount)
  await book(owner, '1002', '5301', '33')
  // A loss of 500 on investments. The form shows it within cost, which is why 4,000 becomes 4,500
  // below.
  await book(owner, '5111', '1002', '500')
  const { body } = await basis()
  // What remains in expenses is subtracted in full further down, so another kind of income in the
  // answer would have to be taken out here by name.
  const { revenue, cost, nonOperatingIncome, ...expenses } = body.income
  expect({ revenue, cost, nonOperatingIncome }).toEqual({
    revenue: '10000.00',
    cost: '4500.00',
    nonOperatingIncome: '33.00',
  })
  // 10,000 - 4,500 + 33 less expenses of 1,179.05 leaves 4,353.95. It is summed in cents, so that
  // no rounding can hide a difference from the statement.
  const profit = Object.values(expenses as Record<string, string>).reduce(
    (rest, expense) => rest - toCents(expense),
    toCents(revenue) - toCents(cost) + toCents(nonOperatingIncome),
  )
  const statement = await house.request('POST /api/rpc/generate_income_statement', owner, { p_period_id: december })
  const line = statement.body.items.find(({ item_name }: { item_name: string }) => item_name.includes('利润总额'))
  expect(toDecimal(profit)).toBe(line.current_amount)
})
