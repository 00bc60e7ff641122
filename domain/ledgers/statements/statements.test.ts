/*
 * Checks the sheets and ratios built from account sums. Books, random or written out by hand, go
 * through `sumsIn` for a range of days, and the sums it returns feed the sheet builders. The first
 * test looks for properties that hold over six quarters in a row; the others follow small samples
 * with known results. Sums are bigint cents, positive for debit and negative for credit, while the
 * sheets show decimal text.
 */
import { expect, it } from 'vitest'
import { DefaultChart } from '../../bookkeeping/default-chart.ts'
import { addDays } from '../../dates.ts'
import { type Cents, sumOf, toDecimal } from '../../money.ts'
import { randomBooks } from '../../testing/random-books.ts'
import { type AccountSums, sumsIn } from '../books.ts'
import { evaluateFormula } from '../statement-lines.ts'
import type { ReportLine } from './api.ts'
import { yearToDate } from './columns.ts'
import { creditors, debitors } from './form.ts'
import { linesOf } from './forms.ts'
import { balanceSheet, financialRatios, formsFor, incomeStatement } from './sheets.ts'

const quarterEnds = ['2025-03-31', '2025-06-30', '2025-09-30', '2025-12-31', '2026-03-31', '2026-06-30']
const quarters = quarterEnds.map((end, place) => ({ start: addDays(quarterEnds[place - 1] ?? '2024-12-31', 1), end }))

/**
 * Since debit is positive, profit is the fall of a balance: revenue going from 0 to -2_000_000
 * gives 2_000_000 when `transferred` and `earnedBefore` are zero. This is a second way to the
 * figure on the statement, worked out from the sums alone.
 */
const profitOf = (sums: AccountSums[]): Cents =>
  sumOf(
    sums
      .filter(({ type }) => type === 'profit_loss')
      .map(({ opening, closing, transferred, earnedBefore }) => opening + transferred - closing - earnedBefore),
  )
const columnOf = (sheet: object, column: 'current_amount' | 'previous_amount') =>
  linesOf<ReportLine>(sheet, 'line_no').map((line) => line[column])

it.each([
  ['small_business', 1],
  ['enterprise', 1000],
])(
  'balances for any books, with one net profit and each closing balance the next opening one: %s',
  (standard, first) => {
    const { balanceSheet: balanceForm, incomeStatement: incomeForm } = formsFor('CN', standard)
    for (let seed = first; seed < first + 25; seed++) {
      const books = randomBooks(seed)
      const sheets = quarters.map((quarter) => {
        const [sums, year] = [sumsIn(books, quarter), sumsIn(books, yearToDate(quarter))]
        const sheet = balanceSheet(balanceForm, sums)
        expect(sheet, `books ${seed}, ${quarter.end}`).toMatchObject({
          is_balanced: true,
          validation: { difference: '0.00' },
        })
        const { items, summary } = incomeStatement(incomeForm, { current: sums, previous: year })
        const net = items.find(({ item_name }) => item_name.startsWith('四、净利润'))
        // The quarter's profit must stand both in the summary and in the current column. The year
        // to date went in as `previous`, so its profit is expected in that column.
        const profits = [profitOf(sums), profitOf(sums), profitOf(year)]
        expect([summary.net_profit, net?.current_amount, net?.previous_amount]).toEqual(profits.map(toDecimal))
        return sheet
      })
      // Without the last closing and the first opening, five pairs remain: the end of each quarter
      // against the start of the one after it.
      const closings = sheets.map((sheet) => columnOf(sheet, 'current_amount')).slice(0, -1)
      expect(sheets.map((sheet) => columnOf(sheet, 'previous_amount')).slice(1)).toEqual(closings)
    }
  },
)

/**
 * Takes opening and closing balances in cents by account code. One movement inside the range
 * carries the difference as a debit, so -500_000 to -700_000 becomes a debit of -200_000. Codes
 * that the default chart lacks drop out without an error.
 */
const sumsOf = (rows: Record<string, [opening: number, closing: number]>): AccountSums[] => {
  const accounts = DefaultChart.filter(({ code }) => rows[code]).map((account) => ({
    ...account,
    id: account.code,
    entered: BigInt(rows[account.code]?.[0] ?? 0),
  }))
  const movements = accounts.map(({ id, entered }) => {
    const moved = BigInt(rows[id]?.[1] ?? 0) - entered
    return { accountId: id, day: '2026-05-01', debit: moved, credit: 0n, transferred: 0n, lines: 1 }
  })
  return sumsIn({ accounts, movements }, { start: '2026-01-01', end: '2026-12-31' })
}

// Nothing moves here: the opening debit of 500 against a credit of 300 leaves 200 cents, hence
// 2.00.
it('names what is missing while the opening balances are off', () =>
  expect(
    balanceSheet(formsFor('CN', null).balanceSheet, sumsOf({ 1002: [500, 500], 3001: [-300, -300] })),
  ).toMatchObject({
    is_balanced: false,
    validation: { difference: '2.00' },
  }))

it('shows what a customer paid too much as an advance, and how each line moved', () => {
  // The balance swings by -13_000, and the swing splits at zero: the debtors' line falls by 10_000
  // to nothing, and the creditors' line rises by 3_000.
  const sums = sumsOf({ 1122: [10_000, -3_000] })
  expect(evaluateFormula(debitors('1122', '2203'), sums)).toMatchObject({
    opening: 10_000n,
    activity: -10_000n,
    closing: 0n,
  })
  expect(evaluateFormula(creditors('2203', '1122'), sums)).toMatchObject({
    opening: 0n,
    activity: 3_000n,
    closing: 3_000n,
  })
})

it('multiplies the three factors to the return on average equity, and has none without revenue or equity', () => {
  // Profit is 2_000_000 - 1_940_000 = 60_000, a margin of 0.03. Assets average 1_000_000, so they
  // turn over twice. Equity goes from 300_000 to 440_000 plus the profit, averages 400_000 and
  // makes the multiplier 2.5.
  const { profitability, dupont, solvency } = financialRatios(
    sumsOf({
      1002: [800_000, 1_200_000],
      2001: [-500_000, -700_000],
      3001: [-300_000, -440_000],
      5001: [0, -2_000_000],
      5602: [0, 1_940_000],
    }),
  )
  expect(dupont.roe).toBeCloseTo(0.15, 12)
  expect(profitability.roe).toBe(dupont.roe)
  expect([dupont.net_profit_margin, dupont.asset_turnover, dupont.equity_multiplier]).toEqual([0.03, 2, 2.5])
  expect(solvency.debt_to_asset_ratio).toBeCloseTo(7 / 12, 12)
  // Without revenue the margins have no divisor. Equity averages (0 - 300) / 2 = -150 and yields
  // no return either, but assets average 50, so their return is -300 / 50 = -6.
  const broke = financialRatios(sumsOf({ 1002: [0, 100], 2001: [0, -400], 5602: [0, 300] }))
  expect(broke.profitability).toEqual({ gross_profit_margin: null, net_profit_margin: null, roe: null, roa: -6 })
  expect(broke.dupont.equity_multiplier).toBeNull()
})

it('finds by their names what only the general standard has', () => {
  const brought: [code: string, name: string, debit: bigint][] = [
    ['1122', '应收账款', 1000n],
    ['1231', '坏账准备', -40n],
    ['1231.01', '应收账款坏账准备', -60n],
    ['2205', '合同负债', -300n],
    ['3001', '实收资本', -700n],
    ['3201', '库存股', 50n],
    ['6117', '其他收益', -30n],
    ['6702', '信用减值损失', 80n],
  ]
  // Liabilities and capital are typed as assets too, so the right lines have to come out although
  // this field says otherwise.
  const accounts = brought.map(([code, name]) => ({
    ...{ id: code, code, name },
    type: code.startsWith('6') ? ('profit_loss' as const) : ('asset' as const),
    direction: 'debit' as const,
  }))
  const movements = brought.map(([accountId, , debit]) => ({
    ...{ accountId, debit, day: '2026-05-01', credit: 0n, transferred: 0n, lines: 1 },
  }))
  const sums = sumsIn({ accounts, movements }, { start: '2026-01-01', end: '2026-12-31' })
  const forms = formsFor('CN', 'enterprise')
  const sheets = [
    balanceSheet(forms.balanceSheet, sums),
    incomeStatement(forms.incomeStatement, { current: sums, previous: undefined }),
  ]
  const filled = sheets
    .flatMap((sheet) => linesOf<ReportLine>(sheet, 'line_no'))
    .filter(({ current_amount, is_total, is_subtotal }) => current_amount !== '0.00' && !is_total && !is_subtotal)
  // Both allowances come off the receivables: 1000 - 40 - 60 = 900 cents. Income of 30 less an
  // impairment of 80 is a loss of 50, which appears in both sheets.
  expect(filled.map(({ item_name, current_amount }) => `${item_name} ${current_amount}`)).toEqual([
    '应收账款 9.00',
    '合同负债 3.00',
    '实收资本（或股本） 7.00',
    '减：库存股 0.50',
    '未分配利润 -0.50',
    '加：其他收益 0.30',
    '信用减值损失（损失以“-”号填列） -0.80',
    '（一）持续经营净利润（净亏损以“-”号填列） -0.50',
  ])
})
