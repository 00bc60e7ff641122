/*
 * Exercises the ledger and report tools through the HTTP API, both by invoking them by name and by
 * asking questions in the chat. One house serves all the tests. The first test books on the shared
 * owner and checks exact totals, while the later ones create a company of their own so that their
 * amounts do not mix. Within a test the order matters, since answers are compared before and after
 * bookings.
 */
import { expect, it } from 'vitest'
import { bookkeeperOf } from '../testing/books.ts'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()
const { book, post, openBelow } = bookkeeperOf(house)
const owner = await house.owner()

/**
 * Returns the body whatever the status, so a refusal is checked through its error field and a
 * success through text and data.
 */
const use = async (name: string, input: object = {}, caller: Caller = owner) =>
  (await house.request(`POST /api/agent/tools/${name}/invoke`, caller, { arguments: input })).body

it('tells the assistant of accounts and statements what their pages show', async () => {
  await post(
    owner,
    [
      ['1002', '1000', ''],
      ['3001', '', '600'],
      ['5001', '', '400'],
    ],
    '2026-12-01',
  )
  // The customer pays 30 though nothing was sold on 1122. The bank rises to 1,030 and 1122 is left
  // with a credit of 30, which the export and the anomaly check below depend on.
  await post(
    owner,
    [
      ['1122', '', '30'],
      ['1002', '30', ''],
    ],
    '2026-12-02',
  )

  // A code, a full name and a fragment must all lead to the same account. Without dates the tool
  // takes the recent month, which holds both vouchers.
  for (const account of ['1002', '银行存款', '银行']) {
    const { text, data } = await use('ledger.query_account_detail', { account })
    expect(text).toMatch(
      /^1002 银行存款，2026-11-23 至 2026-12-23.*\n期初 0.00，借方 1,030.00，贷方 0.00，期末 1,030.00\n/,
    )
    expect(data.entries).toHaveLength(2)
  }
  // Both 1121 and 1122 fit this word equally well, so the tool must ask back instead of choosing.
  expect((await use('ledger.query_account_detail', { account: '应收' })).error).toMatch(/可能是 1121 应收票据、1122/)
  expect((await use('ledger.query_account_detail', { account: '办公费' })).text).toMatch(/^5602 管理费用/)
  expect((await use('ledger.query_account_detail', { account: '比特币' })).error).toMatch(/没有名为“比特币”的科目/)

  // All amounts fall in December, so the month, the quarter, the year and the default give the
  // same figures. The line about the month alone is optional in the pattern.
  for (const period of [undefined, '2026-Q4', '2026-12', '2026']) {
    const { text } = await use('reports.financial_ratios', { period })
    expect(text).toMatch(
      /^(12月：收入 400.00，净利润 400.00。.*\n)?2026年(第4季度|度)的利润与财务比率：\n- 收入 400.00，费用 0.00，净利润 400.00\n/,
    )
    expect(text).toContain('净利率 100.00%')
  }
  // A month without bookings answers with zeros, whereas a quarter that has no accounting period
  // is an error.
  expect((await use('reports.financial_ratios', { period: '2026-11' })).text).toMatch(/^11月：收入 0.00，净利润 0.00。/)
  expect((await use('reports.financial_ratios', { period: '2020-Q1' })).error).toMatch(/没有2020-Q1会计期间/)

  const { text: exported, data } = await use('reports.prepare_export')
  // Assets are 1,030 and not 1,000: the credit of 30 on 1122 is not deducted from them. It stands
  // opposite, with 600 of capital and 400 of profit.
  expect(exported).toMatch(/\[资产负债表\]\(\/reports\?tab=balance-sheet&periodId=.*会小企01表，资产总计 1,030.00/)
  expect(data).toMatchObject({ is_balanced: true, formats: ['Excel', 'PDF', '税局报送格式'] })
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  expect((await use('reports.prepare_export', {}, viewer)).error).toMatch(/没有该操作的权限/)

  expect((await use('reports.review_anomalies')).text).toMatch(/借贷都平衡。\n.*\n- 1122 应收账款：借方发生 0.00，贷方/)
})

it('says since when there are books, rather than nothing for the time before', async () => {
  const company = await house.owner()
  const ask = async (question: string) => {
    const asked = { question, runtime_context: { surface: 'copilot', mode: 'ask' } }
    return (await house.request('POST /api/agent/chat', company, asked)).body.answer
  }
  expect(await ask('2025年管理费用多少')).toContain('没有已过账的明细')
  // This first booking sets the day on which the books begin, so the same question now gets a
  // different answer.
  await book(company, '5602', '1002', '100', '2026-12-05')
  const none = '账簿从 2026-12-05 开始，2025-01-01 至 2025-12-31 没有账目。'
  expect(await ask('2025年管理费用多少')).toContain(none)
  // The year began before the books did, but there are no old books whose amounts could be
  // missing, so no warning is due.
  expect(await ask('今年管理费用多少')).not.toContain('账簿从')
  // Opening balances as of 2026-10-31 move the beginning from the first booking to the following
  // day, 2026-11-01.
  await house.request('POST /api/rpc/import_opening_balances', company, {
    p_year: 2026,
    p_month: 10,
    p_as_of_date: '2026-10-31',
    p_balances: [
      { accountCode: '1002', debitAmount: '9', creditAmount: '0' },
      { accountCode: '3001', debitAmount: '0', creditAmount: '9' },
    ],
  })
  expect(await ask('2025年管理费用多少')).toContain('账簿从 2026-11-01 开始')
  expect(await ask('今年管理费用多少')).toMatch(/账簿从 2026-11-01 开始，此前的发生额不在其中。\n.*\n.*借方 100.00/)
  expect(await ask('2025年12月31日银行存款余额')).toContain('账簿从 2026-11-01 开始，没有 2025-12-31 的余额')
  // The last day of the old books can still be answered, from the imported balance of 9.
  expect(await ask('10月31日银行存款余额')).toContain('借 ¥9.00')
})

it('answers for an account with all that stands below it', async () => {
  const company = await house.owner()
  // The index makes the codes 1002.01 and 1002.02. With 600 on each, 1002 must show 1,200 though
  // nothing is booked on it directly.
  for (const [place, name] of ['工行', '建行'].entries()) {
    await openBelow(company, `1002.0${place + 1}`, name)
    await book(company, `1002.0${place + 1}`, '3001', '600', '2026-12-01')
  }
  const { text } = await use('accounts.query', { search: '银行存款' }, company)
  expect(text).toBe('- 1002 银行存款：借 ¥1,200.00')
  const ask = async (question: string) => {
    const runtime_context = { surface: 'copilot', mode: 'ask' }
    const { body } = await house.request('POST /api/agent/chat', company, { question, runtime_context })
    // Only the paragraph after the first blank line is compared.
    return body.answer.split('\n\n')[1]
  }
  expect(await ask('银行存款还有多少？')).toBe('- 1002 银行存款：借 ¥1,200.00')
  await openBelow(company, '1002.03', '招商银行一般户')
  // The short name has to be expanded to match 招商银行一般户, and the account is shown although it is
  // empty.
  expect(await ask('招行一般户余额')).toBe('- 1002.03 招商银行一般户：借 ¥0.00')
  expect(await ask('1002.02 余额')).toBe('- 1002.02 建行：借 ¥600.00')
  expect(await ask('星河贸易的余额')).toBe('没有名为“星河贸易”的科目。')
  expect(await ask('公司有几个银行账户')).toMatch(/1002.01 工行.*\n.*1002.02 建行.*\n.*1002.03 招商银行一般户/)
  expect((await use('ledger.query_account_detail', { account: '银行' }, company)).text).toMatch(/期末 1,200.00/)
})

it('tells what each customer owes, and what is owed to a supplier, with the opening balances', async () => {
  const company = await house.owner()
  await openBelow(company, '1122.01', '上海文汇书店')
  await openBelow(company, '1122.02', '杭州育才教具')
  await book(company, '1122.01', '5001', '500', '2026-12-05')
  // Money from a customer who was sold nothing counts against the total: 500 − 80 = 420.
  await book(company, '1002', '1122.02', '80', '2026-12-06')
  const ask = async (input: object) => (await use('ledger.query_debts', input, company)).text
  expect(await ask({ side: 'receivable' })).toBe(
    '- 上海文汇书店：应收 ¥500.00\n- 杭州育才教具：多收 ¥80.00\n\n共 2 家，合计应收 ¥420.00。',
  )
  expect(await ask({ side: 'receivable', partner: '文汇' })).toBe('- 上海文汇书店：应收 ¥500.00')
  expect(await ask({ side: 'payable', partner: '纸品厂' })).toBe('没有找到名为“纸品厂”的往来单位，请核对名称。')
})

it('finds an account by its name before anything is booked there', async () => {
  const company = await house.owner()
  // No booking follows, so the account can only be found in the chart, not among the balances.
  await openBelow(company, '1002.01', '招商银行')
  expect((await use('accounts.query', { search: '招商' }, company)).text).toBe('- 1002.01 招商银行：借 ¥0.00')
  expect((await use('accounts.query', { search: '比特币' }, company)).text).toBe('没有名为“比特币”的科目。')
})
