/*
 * Covers the pure parts of a tax correction: the line that tells the tax, the closing of
 * differences, the portal's step ids, the reading of amounts, the bureau over a place and the
 * progress bar. None of the tests needs a server or a portal; workbooks are given as plain rows of
 * cells.
 */
import { expect, it } from 'vitest'
import { taxBureauAt } from './authority.ts'
import { areDifferencesClosed } from './differences.ts'
import { buildSubmissionDisclosure } from './disclosure.ts'
import { portalStepId, portalStepsFor, readPortalStepId } from './portal-steps.ts'
import { taxCorrectionProgress } from './statuses.ts'
import type { TaxCorrectionFieldMapping } from './task.ts'
import { readCorrectionWorkbook } from './workbook.ts'

type Line = [form: string, field: string, original: number, proposed: number]

/**
 * Gives a mapping only the four fields that the disclosure reads; the empty cast stands in for the
 * others. Undefined comes back where no line names the tax.
 */
const taxChangeOf = (...lines: Line[]) =>
  buildSubmissionDisclosure({
    fiscal_year: 2025,
    tax_authority: '国家税务总局深圳市税务局',
    field_mappings: lines.map(([form, field, original_value, proposed_value]) => ({
      ...({} as TaxCorrectionFieldMapping),
      form,
      field,
      original_value,
      proposed_value,
    })),
  })?.tax_change

const taxable: Line = ['A100000', '应纳税所得额', 100_000, 120_000]
/**
 * Changes by 5000 where the two lines after it change by 1000, so the result shows which line was
 * taken.
 */
const before: Line = ['A100000', '应纳所得税额', 25_000, 30_000]
const owed: Line = ['A100000', '应纳税额', 5_000, 6_000]
const paid: Line = ['A100000', '实际应纳所得税额', 5_000, 6_000]

// "八、实际应纳所得税额（28+29-30）" loses its number and its brackets before it is compared. The same case
// proves the sum is done in cents: 30 - 10 = 20 gives exactly 0.2, while 0.3 - 0.1 in floating
// point does not.
it.each<[string, Line[], number | undefined]>([
  ['counts one line of the tax', [taxable, before, owed, paid], 1000],
  ['takes the line before it where the last one is missing', [taxable, before], 5000],
  ['never takes income for tax', [taxable], undefined],
  ['knows the line as the form prints it', [['A100000', '八、实际应纳所得税额（28+29-30）', 0.1, 0.3], before], 0.2],
  ['knows it with its number in the form', [['A100000', '31 实际应纳所得税额', 0, 7], before], 7],
  [
    'knows the main form by its name',
    [
      ['A109000', '实际应纳所得税额', 1, 9],
      ['企业所得税年度纳税申报表（A 类）', '应纳税额', 1, 3],
    ],
    2,
  ],
  ['prefers the main form to others', [['A109000', '实际应纳所得税额', 1, 9], before], 5000],
  ['takes another form where there is no main one', [['A109000', '实际应纳所得税额', 1, 9]], 8],
  ['leaves out what is named alike', [['A100000', '境外所得应纳所得税额', 1, 9], before], 5000],
])('%s', (_, lines, change) => {
  expect(taxChangeOf(...lines)).toBe(change)
})

it.each([
  [0.0099, true],
  [0.01, false],
  [-0.01, false],
])('takes a difference of %d for closed: %s', (difference, isClosed) => {
  const accounts = { cashDifference: 0, closedAccountDifference: difference }
  // Without `assetBridgeDifference`, which then counts as 0.
  const books = { account_reconciliation: accounts, financial_reconciliation: { balanceDifference: 0 } }
  expect(areDifferencesClosed(books)).toBe(isClosed)
})

it('tells the locator place and value by the id alone, and saves no more fields at once than it can read', () => {
  const fields = Array.from({ length: 60 }, (_, place) => ({
    form: 'A105000 调整',
    field: `第 ${place} 行`,
    proposed: 5n,
  }))
  // The payable is left to people, and as the only field of its form it takes the form along: no
  // third save appears. Two steps for the year and one that opens the form come first, so
  // `steps[3]` fills the first field, 5 cents. The fallback has no form and would read back as
  // undefined, failing the test.
  const steps = portalStepsFor(2025, [...fields, { form: 'A100000', field: '其他应付款（支付）', proposed: 1n }])
  expect(steps.filter(({ act }) => act === '保存').map((save) => save.fields.length)).toEqual([50, 10])
  expect(steps.some(({ field }) => field?.includes('应付款'))).toBe(false)
  expect(readPortalStepId(portalStepId(4, steps[3] ?? { act: '打开', form: '' }))).toEqual({
    act: '填写',
    form: 'A105000调整',
    field: '第0行',
    value: '0.05',
  })
})

it('takes figures to the cent, and rounds none by itself', () => {
  const rowsOf = (amount: string) => [
    ['申报表', '字段', '门户原值', '拟更正值', '来源'],
    ['A100000', '实际应纳所得税额', '5000.1', amount, '账簿'],
  ]
  const read = (amount: string) => {
    const rows = rowsOf(amount).map((cells, place) => ({ line: place + 1, cells }))
    const sheets = [{ name: '申报映射', rows }]
    const { workbook, blockers } = readCorrectionWorkbook({ sheets, is_whole: true })
    return [workbook.fields[0]?.proposed, blockers.filter((blocker) => blocker.startsWith('“申报映射”'))]
  }
  // A tail left by binary fractions is no third decimal: 6000.349999999999 is 600035 cents.
  // 6000.355 does have one and is refused.
  expect(read('6000.349999999999')).toEqual([600_035n, []])
  expect(read('6000.355')).toEqual([
    undefined,
    ['“申报映射”第 2 行：“拟更正值”精确到分，请四舍五入到两位小数：6000.355'],
  ])
  expect(read('#REF!')).toEqual([undefined, ['“申报映射”第 2 行：“拟更正值”不是有效金额：#REF!']])
})

// Four digits are tried before two: 4403 has a bureau of its own, while 4401 falls back to
// province 44.
it.each([
  ['440305', '国家税务总局深圳市税务局'],
  ['440106', '国家税务总局广东省税务局'],
  ['210211', '国家税务总局大连市税务局'],
  ['110105', '国家税务总局北京市税务局'],
])('knows the bureau over %s', (code, bureau) => {
  expect(taxBureauAt(code)).toBe(bureau)
})

// The last step stays current even when archived, and an unknown status leaves every step pending.
it.each([
  ['MAPPING_TAX_FORMS', 'completed current pending pending pending pending'],
  ['ARCHIVED', 'completed completed completed completed completed current'],
  ['ELSEWHERE', 'pending pending pending pending pending pending'],
])('shows how far %s has come', (status, states) => {
  expect(
    taxCorrectionProgress(status)
      .map(({ state }) => state)
      .join(' '),
  ).toBe(states)
})
