/*
 * Checks how incomes are spread over the declaration's sheets, how one person's payments become a
 * single row, and what the remark says. The cases build incomes with one helper and mostly read
 * the result through another, which turns rows into objects keyed by heading, so that an
 * expectation names only the columns it is about.
 */
import { expect, it } from 'vitest'
import { type DeclaredIncome, declaredSheets } from './sheets.ts'

/**
 * Amounts are in cents, so the default gross of 500_000n is 5,000.00. Whatever is passed in more
 * replaces the defaults.
 */
const paid = (kind: DeclaredIncome['kind'], more: Partial<DeclaredIncome> = {}): DeclaredIncome => ({
  kind,
  employeeId: null,
  name: '王芳',
  idCardType: '居民身份证',
  idCardNo: '11010519491231002X',
  gross: 500_000n,
  taxable: 400_000n,
  tax: 80_000n,
  details: {},
  ...more,
})

/**
 * No year is given here, so the columns accumulated since January stay null.
 */
const sheetsOf = (...incomes: DeclaredIncome[]) =>
  declaredSheets(incomes, () => undefined).map(({ sheet, columns, rows }) => [
    sheet,
    ...rows.map((row) => Object.fromEntries(columns.map((column, place) => [column, row[place]]))),
  ])

it.each<[string, DeclaredIncome, sheet: string, item?: string]>([
  ['a wage', paid('wage'), '正常工资薪金收入'],
  [
    'a commission',
    paid('wage', { employmentType: 'insurance_agent' }),
    '劳务报酬（适用累计预扣法）',
    '保险营销员佣金收入',
  ],
  ['wages of a foreigner', paid('wage', { isResident: false }), '其他所得', '无住所个人正常工资薪金'],
  ['a separate bonus', paid('annual_bonus', { details: { tax_method: 'separate' } }), '全年一次性奖金收入'],
  ['a labour fee', paid('labor_fee'), '劳务报酬（不适用累计预扣法）', '一般劳务报酬所得'],
  [
    'an intern',
    paid('labor_fee', { details: { use_cumulative_method: true } }),
    '劳务报酬（适用累计预扣法）',
    '其他连续劳务报酬',
  ],
  ['a manuscript', paid('royalty', { details: { income_type: 'manuscript' } }), '稿酬所得', '稿酬所得'],
  ['severance', paid('severance', { details: { severance_type: 'termination' } }), '解除劳动合同一次性补偿金'],
  [
    'early retirement',
    paid('severance', { details: { severance_type: 'early_retirement' } }),
    '其他所得',
    '提前退休一次性补贴',
  ],
  ['a dividend', paid('dividend'), '其他所得', '利息、股息、红利所得'],
  ['an annuity', paid('pension_payment', { details: { pension_type: 'annuity' } }), '其他所得', '企业年金'],
  [
    'a personal pension',
    paid('pension_payment', { details: { pension_type: 'personal_pension' } }),
    '其他所得',
    '个人养老金',
  ],
])('declares %s where it belongs', (_, income, sheet, item) => {
  // Without an item the spread adds nothing, and only sheet and name are compared. The arrays must
  // still agree in length, so an income that gave a second sheet or row would fail.
  expect(sheetsOf(income)).toMatchObject([[sheet, { '*姓名': '王芳', ...(item && { '*所得项目': item }) }]])
})

it('adds up what one person got, a combined bonus with the wages, and keeps apart who shares a name or a number', () => {
  // A combined bonus goes to the wage sheet under the same item as wages, so 500_000n + 100_000n
  // makes one row of 600_000n. Another number or another name changes payeeKey and starts a row of
  // its own.
  const bonus = paid('annual_bonus', { details: { tax_method: 'combined' }, gross: 100_000n })
  expect(
    sheetsOf(
      paid('wage', { insurance: 50_000n }),
      bonus,
      paid('wage', { idCardNo: '440524188001010014' }),
      paid('wage', { name: '李雷' }),
    ),
  ).toMatchObject([
    ['正常工资薪金收入', { 本期收入: 600_000n, 基本养老保险费: 50_000n }, { 本期收入: 500_000n }, { '*姓名': '李雷' }],
  ])
})

it("names the allowance that last year's low wages give, in the words that the authority grants it for", () => {
  const year = { deductions: new Map(), pension: 0n, untyped: 150_000n, hasWholeYearAtOnce: true }
  const [sheet] = declaredSheets([paid('wage')], () => year)
  // The remark is the last heading of the wage sheet, hence at(-1). The 150_000n cents without a
  // type appear as 1,500.00.
  expect(sheet?.rows[0]?.at(-1)).toBe(
    '上年各月均有申报且全年收入不超过6万元；累计专项附加扣除另有 1,500.00 元，请在扣缴端更新',
  )
})
