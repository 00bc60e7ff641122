/*
 * Runs the income registers on single entries and short series of payments and compares the
 * figures they report under their own payload names, so the tax rules and the naming are checked
 * together. Each series is assessed in order, with every result fed to the next payment as an
 * earlier one, because several taxes are worked out on a sum less what was withheld before.
 * Expected figures are plain numbers joined by spaces, in the order of the requested names. A last
 * group validates raw entries and compares the message given for one field.
 */
import { expect, it } from 'vitest'
import type { WithheldKind } from '../kinds.ts'
import { incomeEntry } from './inputs.ts'
import { type Earlier, type IncomeValues, namedFigures } from './register.ts'
import { incomeRegisters } from './registers.ts'

const registerOf = (kind: WithheldKind) => {
  const register = incomeRegisters.find((one) => one.kind === kind)
  // Throwing here names the kind that has no register, where an undefined register would fail
  // later with a less telling error.
  if (!register) throw new Error(`no register ${kind}`)
  return register
}

type Paid = readonly [month: string, IncomeValues]

/** What the register tells of the last of somebody's payments in a year. */
function told(kind: WithheldKind, names: string, ...payments: Paid[]): string {
  const register = registerOf(kind)
  const earlier: Earlier[] = []
  // The arguments of push are evaluated first, so assess sees only the payments before this one.
  // The order of payments therefore matters: the tax of the last is what remains after the others.
  for (const [month, entry] of payments) earlier.push({ entry, month, figures: register.assess(entry, month, earlier) })
  const last = earlier.at(-1)
  const figures = last ? namedFigures(register, last.figures) : {}
  // Number drops trailing zeros, so a decimal text of 80000.00 compares as 80000. A name that the
  // figures lack becomes NaN, which shows a misspelt name in the comparison.
  return names
    .split(' ')
    .map((name) => Number(figures[name]))
    .join(' ')
}

// The second row checks rounding to the cent: a fifth of 333.33 is 66.666, so 66.67 is withheld
// and 266.66 is left.
it.each([
  ['100000', '20000 80000'],
  ['333.33', '66.67 266.66'],
])('withholds a fifth of a dividend of %s', (dividend_amount, expected) => {
  expect(told('dividend', 'withholding_tax net_payment', ['2026-12', { dividend_amount }])).toBe(expected)
})

// The rows sit on both sides of a bracket's edge. 36000 is taxed at 3%, which gives 1080; at
// 36000.05 the whole bonus moves to 10% with a twelfth of the yearly quick deduction, 2520 / 12 =
// 210, so 3600.005 - 210 rounds to 3390.01.
it.each([
  ['36000', '1080 34920'],
  ['36000.05', '3390.01 32610.04'],
  ['36000.12', '3390.01 32610.11'],
  ['960000', '328840 631160'],
  ['960000.12', '416840.05 543160.07'],
])('finds the rate of a bonus of %s by its twelfth', (bonus_amount, expected) => {
  const bonus = { bonus_amount, tax_method: 'separate' }
  expect(told('annual_bonus', 'income_tax net_bonus', ['2026-12', bonus])).toBe(expected)
})

/**
 * Amounts are text as in an entry, while the switch is a real boolean; left out, it means the
 * ordinary way of withholding by month.
 */
const fee = (gross_amount: string, use_cumulative_method = false) => ({ gross_amount, use_cumulative_method })

// Up to 4000 the deduction is a fixed 800, reported in full even where the fee is smaller; above
// that it is a fifth. The rate goes by what remains: 25000 leaves 20000, still at 20%, while 30000
// leaves 24000, taxed at 30% less 2000, which is 5200.
it.each([
  ['500', '800 0 0.2 0 0 500'],
  ['800', '800 0 0.2 0 0 800'],
  ['2000', '800 1200 0.2 0 240 1760'],
  ['3000', '800 2200 0.2 0 440 2560'],
  ['4000', '800 3200 0.2 0 640 3360'],
  ['4000.01', '800 3200.01 0.2 0 640 3360.01'],
  ['25000', '5000 20000 0.2 0 4000 21000'],
  ['30000', '6000 24000 0.3 2000 5200 24800'],
  ['40000', '8000 32000 0.3 2000 7600 32400'],
  ['62500', '12500 50000 0.3 2000 13000 49500'],
  ['100000', '20000 80000 0.4 7000 25000 75000'],
])('withholds on a single payment of %s for work', (amount, expected) => {
  const names = 'expense_deduction taxable_income withholding_rate quick_deduction withholding_tax net_payment'
  expect(told('labor_fee', names, ['2026-12', fee(amount)])).toBe(expected)
})

// Only the tax of the last payment is compared. Two fees of 3000 in May count as 6000, less 1200
// is 4800, which owes 960; 440 was withheld on the first, so 520 remains. By the cumulative way,
// three months of 10000 give 24000 - 15000 = 9000 at 3%, or 270, of which 180 is already paid.
it.each<[string, number, Paid[]]>([
  ['takes the payments of a month as one', 520, ['2026-05', '2026-05'].map((month) => [month, fee('3000')])],
  ['begins anew each month', 440, ['2026-05', '2026-06'].map((month) => [month, fee('3000')])],
  ['spares interns by the table of wages', 42, [['2026-07', fee('8000', true)]]],
  ['adds up their year', 90, ['2026-01', '2026-02', '2026-03'].map((month) => [month, fee('10000', true)])],
  [
    'keeps the two ways apart',
    440,
    [
      ['2026-05', fee('8000', true)],
      ['2026-05', fee('3000')],
    ],
  ],
])('%s: %d', (_, expected, payments) => {
  expect(told('labor_fee', 'withholding_tax', ...payments)).toBe(String(expected))
})

// A manuscript owes seven tenths of what a right owes on the same amount: for 30000, 24000 at 20%
// is 4800, and with three tenths left out of the base it is 3360.
it.each([
  ['800', 0, 0],
  ['2000', 240, 168],
  ['3000', 440, 308],
  ['4000', 640, 448],
  ['30000', 4800, 3360],
  ['40000', 6400, 4480],
  ['100000', 16000, 11200],
])('withholds on %s for a right or a manuscript', (gross_amount, ofRight, ofManuscript) => {
  const taxOf = (income_type: string) =>
    Number(told('royalty', 'withholding_tax', ['2026-12', { gross_amount, income_type }]))
  expect([taxOf('royalty'), taxOf('manuscript')]).toEqual([ofRight, ofManuscript])
})

// Early retirement spreads 300000 over 3 years: 100000 - 60000 leaves 40000 a year, which owes
// 1480, and three times that is 4440. Internal retirement finds its rate from 120000 / 24 + 10000
// - 5000 = 10000, so 10%; 125000 at that rate less 210 is 12290, and the wage's own 290 comes off,
// leaving 12000.
it.each<[string, IncomeValues, string]>([
  ['termination', { severance_amount: '500000', local_avg_salary: '10000' }, '360000 11480'],
  ['termination', { severance_amount: '300000', local_avg_salary: '10000' }, '300000 0'],
  ['early_retirement', { severance_amount: '300000', years_of_service: '3' }, '180000 4440'],
  ['internal_retirement', { severance_amount: '120000', years_of_service: '2', monthly_wage: '10000' }, '0 12000'],
])('withholds on what is paid at %s', (severance_type, entry, expected) => {
  const found = told('severance', 'exempt_amount income_tax', ['2026-12', { ...entry, severance_type }])
  expect(found).toBe(expected)
})

const article = (gross_amount: string, income_type = 'manuscript') => ({ gross_amount, income_type })
const compensation = { severance_type: 'termination', severance_amount: '300000', local_avg_salary: '10000' }
const pension = { monthly_amount: '4000', pension_type: 'annuity' }

// These cases show what the last payment adds to the earlier ones. Manuscripts of 3000 and 1000
// share one deduction of 800, so the second adds none and its 1000 is reduced by 300 to 700. The
// second compensation of 300000 brings the whole to 600000, of which 360000 is free; 240000 is
// taxable, so only 60000 of this part is exempt.
it.each<[string, WithheldKind, string, string, Paid[]]>([
  [
    'manuscripts of a month',
    'royalty',
    'expense_deduction taxable_income manuscript_reduction final_taxable_income withholding_tax',
    '0 1000 300 700 140',
    ['3000', '1000'].map((amount) => ['2026-05', article(amount)]),
  ],
  [
    'no manuscript with a right',
    'royalty',
    'withholding_tax',
    '440',
    [
      ['2026-05', article('3000')],
      ['2026-05', article('3000', 'royalty')],
    ],
  ],
  [
    'the parts of a compensation, which is free once',
    'severance',
    'exempt_amount income_tax',
    '60000 31080',
    ['2026-05', '2026-07'].map((month) => [month, compensation]),
  ],
  [
    'a month of a pension',
    'pension_payment',
    'income_tax',
    '400',
    ['2026-05', '2026-05'].map((month) => [month, pension]),
  ],
])('taxes together %s', (_, kind, names, expected, payments) => {
  expect(told(kind, names, ...payments)).toBe(expected)
})

it('adds up what shares bring an employee in a year, and nothing before they are exercised', () => {
  const option = (market_price: string, exercise_date = '2026-03-01') => ({
    incentive_type: 'stock_option',
    grant_quantity: '10000',
    exercise_price: '5',
    market_price,
    exercise_date,
  })
  // A gain of (25 - 5) × 10000 = 200000 owes 20% less 16920, which is 23080.
  expect(told('equity_incentive', 'income_tax', ['2026-03', option('25')])).toBe('23080')
  // The June gain of 100000 raises the year to 300000, which owes 43080; less the 23080 of March,
  // 20000 is left.
  expect(told('equity_incentive', 'income_tax', ['2026-03', option('25')], ['2026-06', option('15')])).toBe('20000')
  // An empty exercise date means that nothing has been gained yet, however high the market price
  // is.
  expect(told('equity_incentive', 'income_tax taxable_income', ['2026-03', option('25', '')])).toBe('0 0')
})

// A loss stays visible as a negative net gain while the taxable amount and the tax stop at zero.
// The three kinds of pension take different paths for the same 4000: the monthly table gives 400 -
// 210 = 190, the commercial one taxes 3000 at 10%, and the personal one takes 3% of the whole.
it.each<[WithheldKind, string, IncomeValues, string]>([
  [
    'property_transfer',
    'taxable_income withholding_tax net_gain net_payment',
    { transfer_income: '1000000', original_value: '600000', reasonable_expenses: '500' },
    '399500 79900 319600 920100',
  ],
  [
    'property_transfer',
    'taxable_income withholding_tax net_gain',
    { transfer_income: '100', original_value: '200', reasonable_expenses: '' },
    '0 0 -100',
  ],
  [
    'discount_housing',
    'discount_amount taxable_income withholding_tax net_benefit',
    { market_price: '500000', purchase_price: '300000', reasonable_expenses: '20000' },
    '180000 180000 36000 144000',
  ],
  ['incidental', 'withholding_tax net_payment', { gross_amount: '0.05' }, '0.01 0.04'],
  ['pension_payment', 'income_tax', { monthly_amount: '4000', pension_type: 'annuity' }, '190'],
  [
    'pension_payment',
    'taxable_income income_tax',
    { monthly_amount: '4000', pension_type: 'deferred_commercial' },
    '3000 300',
  ],
  ['pension_payment', 'income_tax', { monthly_amount: '4000', pension_type: 'personal_pension' }, '120'],
])('%s: %s', (kind, names, entry, expected) => {
  expect(told(kind, names, ['2026-12', entry])).toBe(expected)
})

it('deducts contributions to a pension up to what is left of the yearly limit', () => {
  const paid = (month: string, contribution_amount: string): Paid => [month, { contribution_amount }]
  const names = 'deductible_amount cumulative_deduction'
  // After 11500 in January only 500 of the 12000 is left, so half of February's 1000 is not
  // deducted.
  expect(told('pension_deduction', names, paid('2026-01', '11500'), paid('2026-02', '1000'))).toBe('500 12000')
})

// Entries are typed as unknown values because they stand for raw input that may be incomplete or
// badly formed.
it.each<[WithheldKind, Record<string, unknown>, string, string]>([
  ['dividend', { payment_date: '2026-12-01', dividend_amount: '1' }, 'shareholder_name', '请填写股东姓名'],
  ['labor_fee', { id_card_no: '**************002X' }, 'id_card_no', '证件号码含有 *，请填写完整号码'],
  ['property_transfer', { transfer_income: '1.234' }, 'transfer_income', '金额格式不正确，最多两位小数'],
  ['severance', { severance_type: 'early_retirement' }, 'years_of_service', '请填写距法定退休年限'],
  ['equity_incentive', { grant_quantity: '1000.9' }, 'grant_quantity', '授予数量应为整数'],
  [
    'equity_incentive',
    {
      employee_id: '7f1f36a2-7a53-4a3e-9c26-0d4c0ce6ba01',
      incentive_type: 'stock_option',
      grant_date: '2026-05-01',
      exercise_date: '2026-04-01',
      grant_quantity: '1,000',
      exercise_price: '5',
      market_price: '25',
      amortization_months: '12',
    },
    'exercise_date',
    '行权日期不能早于授予日期',
  ],
  [
    'labor_fee',
    { period: '2026-12', gross_amount: '1', payee_name: '李雷', use_cumulative_method: true },
    'id_card_no',
    '累计预扣需要填写身份证号',
  ],
])('%s refuses %o', (kind, entry, field, message) => {
  const issues = incomeEntry(registerOf(kind)).safeParse(entry).error?.issues ?? []
  // Incomplete entries may raise issues on other fields as well, so only the first one of the
  // named field is compared. If there is none, the message is undefined and the test fails.
  expect(issues.find(({ path }) => path[0] === field)?.message).toBe(message)
})
