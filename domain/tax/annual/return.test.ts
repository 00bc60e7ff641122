/*
 * Follows the annual return from given cells or from books to its finished lines. Most tests pass
 * decimal text under cell or field names, which becomes cents, runs through annualSheets and
 * fillSheets, and comes back as text. The last two start from account movements and hold the
 * return against the income statement made from the same sums. They share one basis of steps,
 * losses and research rate, and replace parts of it where a rule depends on them.
 */
import { expect, it } from 'vitest'
import { sumsIn } from '../../ledgers/books.ts'
import { incomeFigures } from '../../ledgers/statements/sheets.ts'
import { toCents, toDecimal } from '../../money.ts'
import { randomBooks } from '../../testing/random-books.ts'
import { figuresFromBooks } from './from-books.ts'
import { stepFor } from './main-form.ts'
import { annualSheets, fillSheets } from './return.ts'
import { summedLines } from './sheet.ts'

type Amounts = Record<string, string>
const small = { upTo: toCents('3000000'), rate: '0.05', isForSmallOnes: true }
const steps = [small, { upTo: null, rate: '0.25', isForSmallOnes: false }]
const basis = { year: 2025, steps, losses: [{ lossYear: 2022, expiryYear: 2027 }], researchRate: '1' }

/**
 * Entries in more replace whole entries of the basis, so a given losses list stands instead of the
 * shared one and isn't added to it.
 */
function filled(given: Amounts, names: string[], more: Partial<typeof basis> = {}) {
  const figures = Object.fromEntries(Object.entries(given).map(([name, text]) => [name, toCents(text)]))
  const { figureOf } = fillSheets(annualSheets({ ...basis, ...more }), figures)
  return names.map((name) => {
    const figure = figureOf(name)
    // undefined marks a cell that waits for an unknown. A name that no sheet has comes back as
    // 0.00 instead, so a misspelt name shows up as a zero and not as undefined.
    return figure === undefined ? undefined : toDecimal(figure)
  })
}

it('reads the sums that official names print', () => {
  // The dots stand between 3 and 8 and are filled with the 8 - 3 - 1 = 4 whole numbers from 4 to
  // 7.
  expect(summedLines('一、收入类调整项目（2+3+…+8+10+11）').join()).toBe('2,3,4,5,6,7,8,10,11')
  expect(summedLines('（三）特殊行业准备金（39.1+39.2+39.4）').join()).toBe('39.1,39.2,39.4')
  // Brackets without a plus sign hold no sum, so the line stays open for a figure.
  expect(summedLines('三、本年计算扣除限额的基数（填写A105060）')).toEqual([])
})

it('fills in the year of a small enterprise with limits, a fine and earlier losses', () => {
  // Costs of 4,790,000, 2,300,000, 100,000 and 1,800,000 and the fine of 10,000 make 9,000,000,
  // which leaves a profit of 1,000,000.
  const year = {
    'A101010.3.1': '10000000',
    'A102010.3.1': '4790000',
    'A102010.23.1': '10000',
    'A104000.1.3': '2300000',
    'A104000.4.3': '100000',
    'A104000.5.1': '1800000',
    'A105050.1.1': '2000000',
    'A105050.3.1': '300000',
    'A105000.19.1': '10000',
    'A106000.8.9': '-380000',
    tax_prepaid: '31000',
  }
  // The increases are 50,000 + 300,000 + 20,000 + 10,000 = 380,000, and the earlier loss takes the
  // same amount off again. On 1,000,000 the full tax is 250,000; the small rate of 5% leaves
  // 50,000, so the relief is 200,000, and 31,000 prepaid leaves 19,000 due.
  const lines = {
    total_profit: '1000000.00',
    'A105000.15.3': '50000.00',
    'A105000.16.3': '300000.00',
    'A105060.13.1': '300000.00',
    'A105000.14.3': '20000.00',
    'A105000.19.3': '10000.00',
    increases: '380000.00',
    decreases: '0.00',
    adjusted_income: '1380000.00',
    loss_carryforward: '380000.00',
    'A106000.12.12': '0.00',
    taxable_income: '1000000.00',
    full_tax: '250000.00',
    reliefs: '200000.00',
    whole_tax: '50000.00',
    tax_due: '19000.00',
  }
  expect(filled(year, Object.keys(lines))).toEqual(Object.values(lines))
  // A part of the lines has other numbers, and none another result.
  expect(filled(year, Object.keys(lines), { year: 2023, losses: [{ lossYear: 2020, expiryYear: 2025 }] })).toEqual(
    Object.values(lines),
  )
  const adjustedBy = (amount: string) =>
    filled({ ...year, 'A105000.30.1': amount }, ['taxable_income', 'reliefs', 'tax_due'])
  // At exactly the limit the small rate still holds: 150,000 of tax less 31,000 prepaid.
  expect(adjustedBy('2000000')).toEqual(['3000000.00', '600000.00', '119000.00'])
  // One cent more puts the whole income at 25%, not just the part above the limit: 750,000 less
  // 31,000 is 719,000.
  expect(adjustedBy('2000000.01')).toEqual(['3000000.01', '0.00', '719000.00'])
})

it('goes by the rule for small enterprises up to their limit and with it', () =>
  expect(['3000000', '3000000.01'].map((income) => stepFor(steps, toCents(income))?.rate)).toEqual(['0.05', '0.25']))

it('uses the oldest loss first and carries the rest on until it expires', () => {
  const losses = [
    { lossYear: 2020, expiryYear: 2025 },
    { lossYear: 2024, expiryYear: 2029 },
  ]
  const given = { 'A101010.3.1': '120', 'A106000.6.9': '-100', 'A106000.10.9': '-50' }
  const names = ['A106000.6.10', 'A106000.10.10', 'A106000.10.12', 'A106000.12.12', 'taxable_income']
  // The profit of 120 uses up the 100 of 2020 first, then 20 of the 50 from 2024, and 30 are
  // carried on.
  expect(filled(given, names, { losses })).toEqual(['100.00', '20.00', '30.00', '30.00', '0.00'])
  // Now the year itself ends with a loss of 70, so neither earlier loss is used. The 100 of 2020
  // expire with 2025, and what goes on is 50 + 70 = 120.
  const loss = { ...given, 'A101010.3.1': '0', 'A102010.3.1': '70' }
  expect(filled(loss, names, { losses })).toEqual(['0.00', '0.00', '50.00', '120.00', '0.00'])
})

// Without steps the relief is unknown, and fillSheets passes that on to the tax due, which needs
// it. The full tax doesn't depend on the steps and is still worked out.
it('leaves empty what no rule decides', () =>
  expect(filled({ 'A101010.3.1': '100' }, ['full_tax', 'reliefs', 'tax_due'], { year: 2022, steps: [] })).toEqual([
    '25.00',
    undefined,
    undefined,
  ]))

it('deducts donations up to a share of the profit, those of earlier years first', () => {
  const given = { 'A101010.3.1': '1100', 'A102010.21.1': '100', 'A105070.5.2': '30' }
  const names = ['A105070.2.3', 'A105000.17.2', 'A105000.17.3', 'A105000.17.4', 'A105070.2.7']
  // The profit is 1,000 and the limit 120. The 30 of earlier years go first and lower the income,
  // which leaves 90 for this year's 100 and adds 10 back, to be carried on.
  expect(filled(given, names)).toEqual(['120.00', '90.00', '10.00', '30.00', '10.00'])
})

it('adds what research may deduct beyond its costs', () => {
  // At a rate of 1, the 90 and the 20 would give 110. The expected 100 shows that just 10 of the
  // 20 count.
  const given = { 'A101010.3.1': '1000', 'A107012.4.1': '90', 'A107012.29.1': '20' }
  expect(filled(given, ['exemptions', 'adjusted_income'])).toEqual(['100.00', '900.00'])
  expect(filled(given, ['exemptions'], { year: 2022 })).toEqual(['100.00'])
})

it('gives what only the general standard has its own lines', () => {
  // The last number is a net debit in cents, so income is negative here and the loss positive.
  const accounts = [
    ['5001', '主营业务收入', 'credit', -1000n],
    ['6117', '其他收益', 'credit', -30n],
    ['6702', '信用减值损失', 'debit', 80n],
  ] as const
  const sums = sumsIn(
    {
      accounts: accounts.map(([code, name, direction]) => ({ id: code, code, name, direction, type: 'profit_loss' })),
      movements: accounts.map(([accountId, , , debit]) => ({
        ...{ accountId, debit, day: '2026-05-01', credit: 0n, transferred: 0n, lines: 1 },
      })),
    },
    { start: '2026-01-01', end: '2026-12-31' },
  )
  // The income statement has no line of its own for the 30 and shows them as non-operating income,
  // while the return below keeps them apart. Both reach 1000 + 30 - 80 = 950.
  expect(incomeFigures(sums)).toMatchObject({ revenue: 1000n, nonOperatingIncome: 30n, totalProfit: 950n })
  const { figureOf } = fillSheets(
    annualSheets({ ...basis, year: 2026 }),
    figuresFromBooks(sums, { form: 'since2024', isTurnoverKnown: true }),
  )
  expect(['operating_revenue', 'other_income', 'credit_impairment', 'total_profit'].map(figureOf)).toEqual([
    1000n,
    30n,
    -80n,
    950n,
  ])
})

it('has the profit of the income statement for any books, in either form', () => {
  for (let seed = 1; seed <= 60; seed++) {
    const year = seed % 2 ? 2025 : 2026
    const sums = sumsIn(randomBooks(seed), { start: `${year}-01-01`, end: `${year}-12-31` })
    const { totalProfit, revenue, costOfSales, adminExpenses } = incomeFigures(sums)
    // Each set of books goes through both forms, whatever its own year, because the form's year is
    // set apart from that of the sums.
    for (const form of ['since2024', 'until2023'] as const) {
      const sheets = annualSheets({ ...basis, year: form === 'since2024' ? 2025 : 2023 })
      const { figureOf } = fillSheets(sheets, figuresFromBooks(sums, { form, isTurnoverKnown: true }))
      const of = (field: string) => figureOf(field) ?? 0n
      // The statement counts research within its administrative expenses, so the return's two
      // fields are added before they are compared.
      expect([
        of('total_profit'),
        of('operating_revenue'),
        of('operating_cost'),
        of('admin_expenses') + of('research_expenses'),
      ]).toEqual([totalProfit, revenue, costOfSales, adminExpenses])
    }
  }
})
