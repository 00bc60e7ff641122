/*
 * Checks the annual return through the HTTP routes, from posted vouchers to the report, the filed
 * form and the analysis. Each test opens a company of its own, so confirmed returns and used-up
 * losses do not spill over. `filed` generates a form and hands back its data together with a way
 * to confirm it, because several effects depend on whether and when that happens.
 */
import { expect, it } from 'vitest'
import { chanceFrom } from '#domain/chance.ts'
import { bookkeeperOf, type Company, type Lines } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { post, openBelow } = bookkeeperOf(house)

const reportOf = (company: Company, year = 2026) =>
  house.request(`GET /api/reports/tax-annual-report?workspace_id=${company.workspaceId}&year=${year}`, company)

async function filed(company: Company, form_type: string, period_number: number, fiscal_year = 2026) {
  const asked = { form_type, fiscal_year, period_number }
  const { status, body } = await house.request('POST /api/tax-filing-forms/generate', company, asked)
  // The body is given as the message, so a refused form shows its reason.
  expect(status, JSON.stringify(body)).toBe(200)
  return {
    data: body.form_data,
    // Nothing is confirmed until this is called, which lets a test look at the state in between.
    confirm: () => house.request(`PUT /api/tax-filing-forms/${body.id}/confirm`, company),
  }
}

it('has one profit with the income statement, the calculator and the quarterly return', async () => {
  const company = await house.owner()
  for (const [code, name] of [
    ['5602.01', '研发费用'],
    ['5001.01', '商品销售'],
    ['5711.01', '违约金'],
  ] as const)
    await openBelow(company, code, name)
  const chance = chanceFrom(18)
  const accounts = [
    '5001.01',
    '5051',
    '5111',
    '5301',
    '5401',
    '5402',
    '5403',
    '5601',
    '5602.01',
    '5603',
    '5711.01',
    '5801',
  ]
  for (let voucher = 0; voucher < 12; voucher++) {
    // One amount for both sides keeps the voucher balanced. Between two accounts above the profit
    // before tax it only moves money from line to line; the total changes where 1002 or the income
    // tax in 5801 is on one side.
    const amount = chance.between(1, 90_000).toFixed(2)
    const lines: Lines = [
      [chance.pick(accounts), amount, ''],
      [chance.pick([...accounts, '1002']), '', amount],
    ]
    await post(company, lines, `2026-12-${String(voucher + 1).padStart(2, '0')}`)
  }
  const { body: periods } = await house.request('GET /api/accounting-periods', company)
  // It does not matter which period ending on this day comes first, since all vouchers are dated
  // in December.
  const { id } = periods.find(({ end_date }: { end_date: string }) => end_date === '2026-12-31')
  const statement = await house.request('POST /api/rpc/generate_income_statement', company, { p_period_id: id })
  const line = statement.body.items.find(({ item_name }: { item_name: string }) => item_name.includes('利润总额'))
  const { body: basis } = await house.request('POST /api/tax/income-statement-basis', company, { period_id: id })
  const { revenue, nonOperatingIncome, ...costs } = basis.income
  // Whatever is neither revenue nor non-operating income counts as a cost and is subtracted.
  const filled = [revenue, nonOperatingIncome, ...Object.values(costs).map((cost) => -Number(cost))].map(Number)
  const { body: annual } = await reportOf(company)
  // Four separate ways to the profit must agree with the statement to the cent. `toFixed` removes
  // the tiny remainders of adding floating-point numbers.
  expect([
    filled.reduce((sum, amount) => sum + amount, 0).toFixed(2),
    (await filed(company, 'cit_quarterly', 4)).data.total_profit,
    (await filed(company, 'cit_annual', 12)).data.total_profit,
    annual.a100000.totalProfit,
  ]).toEqual(Array(4).fill(line.current_amount))
})

it('takes off what quarters have prepaid, research and earlier losses, and uses those up once it is confirmed', async () => {
  const company = await house.owner()
  await post(company, [
    ['1002', '1000000', ''],
    ['5001', '', '1000000'],
  ])
  // Confirmed before the loss and the research exist, so the quarter prepays 5% of the full
  // 1,000,000, which is 50,000.
  const fourth = await filed(company, 'cit_quarterly', 4)
  await fourth.confirm()
  const loss = { loss_year: 2021, original_amount: '300000', expiry_year: 2026 }
  await house.request('POST /api/tax-loss-carryforward', company, loss)
  const research = { fiscal_year: 2026, personnel_cost: '200000', super_deduction_rate: 1 }
  const { body: expense } = await house.request('POST /api/rd-expense-deductions', company, research)
  await house.request(`PUT /api/rd-expense-deductions/${expense.id}/confirm`, company)

  const annual = await filed(company, 'cit_annual', 12)
  // 1,000,000 − 200,000 for research − 300,000 of loss = 500,000. At 5% that makes 25,000, and
  // after the 50,000 prepaid the company gets 25,000 back.
  expect(annual.data).toMatchObject({
    exemptions: '200000.00',
    loss_carryforward: '300000.00',
    taxable_income: '500000.00',
    whole_tax: '25000.00',
    tax_prepaid: '50000.00',
    tax_due: '-25000.00',
    tax_rate: 0.05,
    is_small_micro: true,
  })
  // A function, because the remainder is read anew before and after the confirmation.
  const left = async () => (await house.request('GET /api/tax-loss-carryforward', company)).body[0].remaining_amount
  // Generating the return leaves the loss untouched; only the confirmation brings it to zero.
  expect(await left()).toBe('300000.00')
  expect((await annual.confirm()).body).toMatchObject({ status: 'confirmed' })
  expect(await left()).toBe('0.00')
  // Another return of the same year takes the place of the first.
  expect((await filed(company, 'cit_annual', 12)).data.loss_carryforward).toBe('300000.00')
})

it('tells what people must fill in, also of a year without a rule, and keeps to the mainland', async () => {
  const company = await house.owner()
  const { body } = await reportOf(company, 2022)
  expect(body.a000000).toMatchObject({ taxpayerName: '测试公司', shareholders: [] })
  expect(body.needsManualInput).toContainEqual(expect.stringContaining('A100000 第26行'))
  // Without a rule the rate is null, not zero, although the tax itself is given as 0.00.
  expect((await filed(company, 'cit_annual', 12, 2022)).data).toMatchObject({ tax_rate: null, full_tax: '0.00' })
  expect((await reportOf(await house.owner('HK'))).body.code).toBe('JURISDICTION_TAX_MISMATCH')
  expect((await reportOf(company, 1990)).status).toBe(422)
})

it('analyses the books by rules where no model may, whatever figures are sent along', async () => {
  const company = await house.owner()
  await openBelow(company, '5602.01', '业务招待费')
  await post(company, [
    ['1002', '900000', ''],
    ['5602.01', '100000', ''],
    ['5001', '', '1000000'],
  ])
  // The profit of 5 sent along must have no effect: the analysis below tells 900,000, as the books
  // do.
  const asked = { workspace_id: company.workspaceId, year: 2026, a100000_data: { totalProfit: '5' } }
  const { body } = await house.request('POST /api/reports/tax-annual-report/ai-analysis', company, asked)
  expect(body.generated_by).toBe('rules')
  expect(body.analysis).toContain('利润总额 900,000.00 元')
  expect(body.analysis).toMatch(/适用规则：\[.+\]\(https:.+\)/)
  // Entertainment is deductible at 60% of its cost, 60,000, but at no more than 0.5% of the
  // revenue, here 5,000. The lower limit holds, and 95,000 is added to the income.
  expect(body.analysis).toContain(
    '第15行 业务招待费支出：账载 100,000.00 元，可扣除 5,000.00 元，**调增 95,000.00 元**',
  )
})
