/*
 * Takes a company over in the middle of its year from an exported table of balances and follows
 * the figures into the statements and the tax forms. The one test runs for both accounting
 * standards: `takeOver` reads and imports the table as of 30 November, a December sale is posted
 * on top, and the statements must then show both together. The order of steps is part of the test,
 * for the quarter's cash flows are read before `tellCashFlows` fills in the earlier months and the
 * year's afterwards.
 */
import { strFromU8, unzipSync } from 'fflate'
import { expect, it } from 'vitest'
import { openingBalancesIn } from '#domain/ledgers/opening-import.ts'
import { placeAccounts } from '#domain/ledgers/place-accounts.ts'
import type { ReportLine } from '#domain/ledgers/statements/api.ts'
import { linesOf } from '#domain/ledgers/statements/forms.ts'
import { gapInFile, withContrary } from '#domain/ledgers/year-of-file.ts'
import { tableOf } from '#domain/table-files/testing.ts'
import { bookkeeperOf, type Company } from './testing/books.ts'
import { openHouse } from './testing/house.ts'

const house = await openHouse()
const { post } = bookkeeperOf(house)

/*
 * Tables of balances on 2026-11-30 as programs export them: sales of 1,000,000, a profit of 214,000. Interest of 300 was
 * credited to financial expenses, once among them and once as a part of its own.
 */
const heading = [
  ['科目余额表'],
  ['科目编码', '科目名称', '年初余额', '', '本年累计发生额', '', '期末余额', ''],
  ['', '', '借方', '贷方', '借方', '贷方', '借方', '贷方'],
]
/**
 * The cells after code and name are opening, year's turnover and closing, each as debit and
 * credit. For the bank, 205,000 + 1,130,300 − 935,300 = 400,000. Its one child repeats the same
 * figures and must not be counted a second time.
 */
const common = (fund: string) => `
${fund}|银行存款|205000||1130300|935300|400000|
1002001|工商银行|205000||1130300|935300|400000|
1122|应收账款|||1130000|1130000||
1405|库存商品|100000||600000|550000|150000|
1601|固定资产|120000||||120000|
1602|累计折旧||24000||11000||35000
2211|应付职工薪酬||20000|200000|220000||40000
2221|应交税费|||134500|134500||`
/**
 * The small business shows its interest apart: 5603 has 1,100 on each side, 800 of fees and 300 of
 * interest. The enterprise table has only 800 on each side of 6603, yet 4103 was debited with
 * 786,000 where the expenses add up to 786,300. These 300 are the gap that `takeOver` expects.
 */
const files = {
  small_business: `${common('1002')}
3001|实收资本||300000||||300000
3103|本年利润|||786300|1000300||214000
3104|利润分配||81000||||81000
5001|主营业务收入|||1000000|1000000||
5401|主营业务成本|||550000|550000||
5602|管理费用|||231000|231000||
5603|财务费用|||1100|1100||
5603-01|手续费|||800|800||
5603-02|利息收入|||300|300||
5801|所得税费用|||4500|4500||`,
  enterprise: `${common('1002')}
4001|实收资本||300000||||300000
4103|本年利润|||786000|1000000||214000
4104|利润分配||81000||||81000
410406|未分配利润||81000||||81000
6001|主营业务收入|||1000000|1000000||
6401|主营业务成本|||550000|550000||
6602|管理费用|||231000|231000||
6603|财务费用|||800|800||
6801|所得税费用|||4500|4500||`,
}
type Standard = keyof typeof files

/** As the import's preview does it, with the one answer that it asks for. */
async function takeOver(company: Company, standard: Standard) {
  // The shared rows begin with a line break, which `trim` removes; otherwise an empty row would
  // follow the heading.
  const table = files[standard].trim().split('\n')
  const rows = openingBalancesIn(tableOf([...heading, ...table.map((line) => line.split('|'))]), 'Excel')
  const { body: chart } = await house.request('GET /api/accounts', company)
  const { codes, doubts } = placeAccounts(rows, chart)
  // Each row has to find its account without a question, since nobody is here to answer one.
  expect(doubts).toEqual([])
  // `codes` runs parallel to `rows`, so neither may be filtered or sorted before this step.
  const placed = rows.map((row, index) => ({ ...row, accountCode: codes[index] ?? '' }))
  const gap = gapInFile(placed, chart)
  // In cents: 30,000 is the interest of 300.00. The small business must show no gap at all.
  expect(gap?.amount).toBe(standard === 'enterprise' ? 30_000n : undefined)
  // The gap is assigned to 5603, a code of the company's own chart, even though the enterprise
  // table calls that account 6603.
  const { body } = await house.request('POST /api/rpc/import_opening_balances', company, {
    ...{ p_year: 2026, p_month: 11, p_as_of_date: '2026-11-30', p_open_accounts: true },
    p_balances: gap ? withContrary(placed, '5603', gap) : placed,
  })
  expect(body, JSON.stringify(body)).toMatchObject({ success: true })
}

/**
 * Parts of line names with the amounts up to the end of November. They explain the whole growth of
 * the bank account: 1,130,000 + 300 − 678,000 − 200,000 − 56,500 − 800 = 195,000.
 */
const cashBefore = {
  销售: '1130000',
  收到其他与经营: '300',
  购买: '678000',
  职工: '200000',
  支付的税费: '56500',
  支付其他与经营: '800',
}

async function tellCashFlows(company: Company) {
  const { body: asked } = await house.request('GET /api/opening-balances/cash-flows', company)
  expect(asked).toMatchObject({ days: { start: '2026-01-01', end: '2026-11-30' }, growth: '195000.00' })
  // A fresh map for each call, because entries are removed from it and the test runs twice.
  const left = new Map(Object.entries(cashBefore))
  const lines = asked.lines.map(({ line_no, item_name }: { line_no: number; item_name: string }) => {
    // 各项 is taken out of the line's name so that 支付的各项税费 still contains 支付的税费. A line that matches
    // nothing gets an empty amount.
    const [name = '', amount = ''] = [...left].find(([part]) => item_name.replace('各项', '').includes(part)) ?? []
    // Each amount is used up by the first line that fits, so a second line with a similar name
    // cannot repeat it.
    left.delete(name)
    return { line_no, amount }
  })
  // An amount left over would mean that a form has no line for it.
  expect(left.size).toBe(0)
  const { status, body } = await house.request('PUT /api/opening-balances/cash-flows', company, { lines })
  expect(status, JSON.stringify(body)).toBe(200)
}

async function statementsOf(company: Company, type: string) {
  const { body: periods } = await house.request('GET /api/accounting-periods', company)
  // Month, quarter and year can all end on 31 December, so the end date alone would not pick out
  // one period.
  const period = periods.find(
    ({ period_type, end_date }: Record<string, string>) => period_type === type && end_date === '2026-12-31',
  )
  const amounts = async (form: string, column: 'current_amount' | 'previous_amount') => {
    const { body } = await house.request(`POST /api/rpc/generate_${form}`, company, { p_period_id: period.id })
    return {
      ...body.header,
      // Takes the first line whose name contains the given part; undefined means that no line has
      // it, while null is an empty cell of the statement.
      of: (name: string) =>
        linesOf<ReportLine>(body, 'line_no').find((line) => line.item_name.includes(name))?.[column],
    }
  }
  return { id: period.id as string, amounts }
}

it.each<Standard>(['small_business', 'enterprise'])(
  'takes over a company in mid-year with all that its year needs: %s',
  async (standard) => {
    const company = await house.owner()
    const path = `PATCH /api/workspaces/${company.workspaceId}`
    // The standard is set first, before `takeOver` reads the chart and places the rows on it.
    await house.request(path, company, { accounting_standard: standard })
    await takeOver(company, standard)
    await post(
      company,
      [
        ['1002.01', '100000', ''],
        ['5001', '', '100000'],
      ],
      '2026-12-05',
    )

    const quarter = await statementsOf(company, 'quarter')
    const balance = await quarter.amounts('balance_sheet', 'previous_amount')
    // The opening assets are 205,000 + 100,000 + 120,000 − 24,000 = 401,000.
    expect([balance.gap, balance.of('实收资本'), balance.of('资产总计')]).toEqual([undefined, '300000.00', '401000.00'])
    const income = await quarter.amounts('income_statement', 'previous_amount')
    // In the quarter's income statement this column runs from the start of the year: sales are
    // 1,000,000 + 100,000, financial expenses 800 − 300 = 500, and net profit 214,000 + 100,000.
    expect(['营业收入', '财务费用', '净利润'].map(income.of)).toEqual(['1100000.00', '500.00', '314000.00'])
    const cash = await quarter.amounts('cash_flow_statement', 'previous_amount')
    // Receipts from sales are empty as long as the flows before December are untold, but the
    // opening cash already follows from the imported balances.
    expect([cash.of('销售'), cash.of('期初现金')]).toEqual([null, '205000.00'])

    await tellCashFlows(company)
    const year = await statementsOf(company, 'year')
    const whole = await year.amounts('cash_flow_statement', 'current_amount')
    expect(whole.current_since).toBeUndefined()
    // Sales are 1,130,000 + 100,000, and the closing cash is 205,000 + 195,000 + 100,000 =
    // 500,000.
    expect(['销售', '职工', '期初现金', '期末现金'].map(whole.of)).toEqual([
      '1230000.00',
      '200000.00',
      '205000.00',
      '500000.00',
    ])

    const asked = { form_type: 'cit_quarterly', fiscal_year: 2026, period_number: 4 }
    const { body: prepayment } = await house.request('POST /api/tax-filing-forms/generate', company, asked)
    // Profit before tax adds the income tax expense to the net profit again: 314,000 + 4,500 =
    // 318,500. The same 4,500 counts as prepaid in earlier quarters.
    expect(prepayment.form_data).toMatchObject({ total_profit: '318500.00', tax_prepaid_prior_quarters: '4500.00' })
    const workbook = await house.download('/api/tax-filing-forms/cit-annual/workbook.xlsx?fiscal_year=2026', company)
    const parts = unzipSync(new Uint8Array(workbook))
    const names = [...strFromU8(parts['xl/workbook.xml'] ?? new Uint8Array()).matchAll(/<sheet [^>]*name="([^"]+)"/g)]
    const cell = (sheet: string, place: string) => {
      // Sheets are numbered from 1 in the order of the workbook's list. An unknown name gives 0, a
      // part that does not exist, and in the end undefined.
      const index = names.findIndex(([, name]) => name === sheet) + 1
      const xml = strFromU8(parts[`xl/worksheets/sheet${index}.xml`] ?? new Uint8Array())
      // Skips a formula, if the cell has one, and reads the value stored beside it.
      return new RegExp(`<c r="${place}"[^>]*>(?:<f>.*?</f>)?<v>(.*?)</v>`).exec(xml)?.[1]
    }
    // Wages, and what was written off this year.
    expect([cell('A105050', 'C5'), cell('A105080', 'D11')]).toEqual(['220000', '11000'])
  },
)
