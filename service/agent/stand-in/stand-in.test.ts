/*
 * Runs whole sentences through standIn with the real toolbox and checks which tool is called with
 * what, or what is said instead. heardIn builds a conversation of a system message, the facts and
 * the question, and joins all that comes back into one string, the tool's name followed by its
 * arguments. No tool is executed: the tests end at the call. The expected days follow from the
 * fixed day 2027-01-05 unless a test passes other facts.
 */
import { expect, it } from 'vitest'
import { toolbox } from '../../routes.ts'
import { type Facts, factsMark } from './facts.ts'
import { standIn } from './stand-in.ts'

/**
 * Every tool is offered by name, since standIn answers a call to one that isn't offered with a
 * sentence about missing permission. The parameters may be empty because the rules don't look at
 * them.
 */
const tools = [...toolbox.tools.values()].map(({ name, description }) => ({ name, description, parameters: {} }))

/** The tool that is called and with what, beside what is said. */
async function heardIn(question: string, facts: Partial<Facts> = {}) {
  // The day is a Tuesday just after the turn of the year: 上周五 is 2027-01-01, 上个月 is 2026-12 and
  // 12月30日 falls in 2026. No vatRate is given, so sales in the large table below are answered with
  // an explanation. What the caller passes comes last and wins.
  const told: Facts = {
    company: '甲公司',
    jurisdiction: 'CN',
    isGeneralTaxpayer: false,
    today: '2027-01-05',
    currency: 'CNY',
    mode: 'agent',
    ...facts,
  }
  // The order counts: the facts are looked for in the second message and the question in the last.
  const messages = [
    { role: 'system' as const, content: '' },
    { role: 'user' as const, content: factsMark + JSON.stringify(told) },
    { role: 'user' as const, content: question },
  ]
  // The introduction in full-width brackets is cut off together with the blank line after it, so
  // patterns can begin with ^ at the tool's name or at the first word that is said.
  let heard = ''
  for await (const piece of standIn(toolbox)({ messages, tools, signal: AbortSignal.timeout(1000) })) {
    if ('text' in piece) heard += piece.text.replace(/^（.*）\s*/, '')
    if ('call' in piece) heard += `${piece.call.name} ${piece.call.arguments}`
  }
  return heard
}

/**
 * Fits the arguments as JSON text and thus relies on the order of the keys: the day before the
 * lines, the debit line before the credit line. The colon and the comma around the amount keep 300
 * from fitting 3000 or 1300.
 */
const voucher = (...[day, debit, credit, amount]: [string, string, string, number]) =>
  new RegExp(`"entryDate":"${day}".*"accountCode":"${debit}".*:${amount},.*"accountCode":"${credit}"`)

/** The books may know more of the words: the tool asks about whatever is left. */
const isOpen = /^propose_journal_entry \{"description".*"lines":\[\],"said":/

// The rows go from sentences that are understood whole, through those for which help is looked up,
// to those that leave something open and those that are refused. Periods are counted from
// 2027-01-05: 三个月内 ends on 2027-04-05 and 快到期 thirty days on, on 2027-02-04. The sentence repeated
// 60 times has 660 characters, well under the 2000 that are read, so the refusal comes from the
// number of payments and not from a cut text.
it.each([
  // Understood whole.
  ['12月30日 支付房租 3000 元，无附件', voucher('2026-12-30', '5602', '1002', 3000)],
  ['今天支付下个月房租 3000 元，无附件', voucher('2027-01-05', '5602', '1002', 3000)],
  ['支付打车费 30 元，计入差旅费，今天，无附件', voucher('2027-01-05', '5602', '1002', 30)],
  ['老板垫付办公费 300 元，昨天，1张', voucher('2027-01-04', '5602', '2241', 300)],
  ['员工小王自己掏钱打车 35 元，上周五，1张', voucher('2027-01-01', '5602', '2241', 35)],
  ['老板用自己的微信付了办公用品 120 元，5号，1张', voucher('2027-01-05', '5602', '2241', 120)],
  ['支付办公费 300 元，今天，1张，现金付的', voucher('2027-01-05', '5602', '1001', 300)],
  ['支付办公费 300 元，今天，1张，老板垫付的', voucher('2027-01-05', '5602', '2241', 300)],
  ['还老板垫付款 500 元，今天，无附件', voucher('2027-01-05', '2241', '1002', 500)],
  ['支付销售人员工资 8000 元，今天，无附件', voucher('2027-01-05', '2211', '1002', 8000)],
  ['支付员工餐费 200 元，今天，2张', voucher('2027-01-05', '5602', '1002', 200)],
  ['快递费 20 元，今天，无附件', voucher('2027-01-05', '5601', '1002', 20)],
  ['12月30日银行手续费15元，无附件', voucher('2026-12-30', '5603', '1002', 15)],
  ['12月30日银行扣了手续费 15 元，无附件', voucher('2026-12-30', '5603', '1002', 15)],
  ['今天从银行取现 5000 元，无附件', voucher('2027-01-05', '1001', '1002', 5000)],
  ['11月30日银行存款余额', 'accounts.query {"search":"银行存款","date":"2026-11-30"}'],
  ['科目余额表', 'accounts.query {}'],
  ['上海文汇书店还欠我们多少钱', 'ledger.query_debts {"side":"receivable","partner":"上海文汇书店"}'],
  ['谁欠我们钱', 'ledger.query_debts {"side":"receivable"}'],
  ['客户欠款', 'ledger.query_debts {"side":"receivable"}'],
  ['欠宁波纸品厂多少钱', 'ledger.query_debts {"side":"payable","partner":"宁波纸品厂"}'],
  ['我们还欠供应商多少钱', 'ledger.query_debts {"side":"payable"}'],
  ['增值税什么时候申报', /^各项税的申报期限/],
  ['这个月印花税几号截止', /^各项税的申报期限/],
  ['本月管理费用多少', /^ledger.query_account_detail .*"管理费用","start_date":"2027-01-01"/],
  ['銀行存款餘額多少', 'accounts.query {"search":"银行存款"}'],
  ['星河貿易的發票', 'invoices.query {"search":"星河貿易"}'],
  ['今天用現金支付辦公費 300 元，無附件', voucher('2027-01-05', '5602', '1001', 300)],
  ['合約什麼時候到期', /^contracts.find_candidates/],
  ['星河贸易的发票', 'invoices.query {"search":"星河贸易"}'],
  ['上个月卖了多少', 'reports.financial_ratios {"period":"2026-12"}'],
  ['去年第四季度利润', 'reports.financial_ratios {"period":"2026-Q4"}'],
  ['去年第四季度资产负债率', 'reports.financial_ratios {"period":"2026-Q4"}'],
  ['去年第四季度增值税', /^tax_filing_forms.query .*"start_date":"2026-10-01"/],
  ['结账', 'accounting_periods.close {}'],
  ['1月结账了吗', 'accounting_periods.query {"start_date":"2027-01-01","end_date":"2027-01-31"}'],
  ['上个月花了多少钱', 'reports.financial_ratios {"period":"2026-12"}'],
  ['工行还有多少钱', 'accounts.query {"search":"工行"}'],
  ['我们账上还有多少钱', 'accounts.query {"search":"1002"}'],
  ['账上应收账款还有多少', 'accounts.query {"search":"应收账款"}'],
  ['上个月的快递费是多少', /^ledger.query_account_detail .*"快递费","start_date":"2026-12-01"/],
  ['应收账款明细', 'ledger.query_account_detail {"account":"应收账款"}'],
  ['哪些客户还没付款', 'ledger.query_debts {"side":"receivable"}'],
  ['增值税申报了吗', /^tax_filing_forms.query/],
  ['导出去年的利润表', 'reports.prepare_export {"period":"2026"}'],
  ['豁免仓库租赁合同的押金', /^apply_contract_obligation_resolution .*"waived","payment":"仓库租赁合同的押金"/],
  ['本月有哪些合同付款', /^contracts.query_obligations .*"from":"2027-01-01"/],
  [
    '下个月要付哪些合同款',
    /^contracts.query_obligations {"from":"2027-02-01","to":"2027-02-28","direction":"payable"}/,
  ],
  ['和星河贸易的合同款什么时候收', /^contracts.query_obligations {"direction":"receivable","q":"星河贸易"}/],
  ['哪些合同款逾期了？', 'contracts.query_obligations {"overdue":true}'],
  ['有哪些合同逾期没付款', 'contracts.query_obligations {"overdue":true}'],
  ['星河贸易拖欠的合同款', 'contracts.query_obligations {"overdue":true,"q":"星河贸易"}'],
  ['合同什么时候到期', /^contracts.find_candidates {"ends_from":"2027-01-05"}/],
  ['哪些合同快到期了？', /^contracts.find_candidates {"ends_from":"2027-01-05","ends_to":"2027-02-04"}/],
  ['三个月内到期的租赁合同', /^contracts.find_candidates .*"rental",.*"ends_to":"2027-04-05"}/],
  ['和星河贸易的合同哪天到期', /^contracts.find_candidates {"ends_from":"2027-01-05","q":"星河贸易"}/],
  ['今天用现金支付银行手续费 20 元，无附件', voucher('2027-01-05', '5603', '1001', 20)],
  ['上个月管理费用花了多少', /^ledger.query_account_detail .*"管理费用","start_date":"2026-12-01"/],
  ['创建 2025 年报税更正任务', 'tax_correction_tasks.create {"fiscal_year":2025}'],
  ['我要更正去年的企业所得税年度申报', 'tax_correction_tasks.create {"fiscal_year":2026}'],
  ['帮我做2025年度的汇算清缴更正', 'tax_correction_tasks.create {"fiscal_year":2025}'],
  ['报税更正任务到哪一步了？', 'tax_correction_tasks.query {}'],
  ['有哪些更正任务', 'tax_correction_tasks.query {}'],
  ['更正底稿的格式是什么', 'tax_correction_tasks.query {}'],
  ['请绑定唯一最新版底稿', 'tax_correction_tasks.bind_workbook {}'],
  ['这是2025年度报税更正的底稿', 'tax_correction_tasks.bind_workbook {"fiscal_year":2025}'],
  ['请把这份底稿绑定到2025年报税更正任务', 'tax_correction_tasks.bind_workbook {"fiscal_year":2025}'],
  ['用这个文件更新更正任务的底稿', 'tax_correction_tasks.bind_workbook {}'],
  ['底稿没有问题，确认底稿', 'tax_correction_tasks.confirm_data {}'],
  ['怎么新增科目', 'help.find {"question":"新增科目"}'],
  // What people do by hand: how, rather than that it wasn't understood.
  ['导入银行流水', 'help.find {"question":"导入银行流水"}'],
  ['给没匹配的流水生成凭证', /^help.find .*流水生成凭证/],
  ['计提折旧', 'help.find {"question":"计提折旧"}'],
  ['帮我登记一份合同：和星河贸易签的，金额 12 万元，1月20日收 6 万元', /^help.find .*登记一份合同/],
  // What is left open is asked about.
  ['支付广告费 1060 元，不含税 1000 元', isOpen],
  ['支付快递费 20 元，发票号 12345678', isOpen],
  ['支付房租 3000 元，6月31日，无附件', isOpen],
  ['支付房租 3000 元，月初，无附件', isOpen],
  ['1月3日支付1月4日的房租 3000 元', isOpen],
  ['支付房租 3000 元，一半用现金，一半用银行转账，今天，无附件', isOpen],
  ['支付办公费 300 元，计入销售费用，今天，无附件', isOpen],
  ['支付赔偿款 500 元', isOpen],
  ['买打印机 2800 元，作为固定资产，今天，无附件', isOpen],
  ['进货文具一批 30000 元，今天银行付款，无附件', isOpen],
  ['支付房租押金 3000 元', isOpen],
  ['预付房租 3000 元', isOpen],
  ['付张三1元计入办公费，'.repeat(60), /^一次最多说明 50 笔收付/],
  // Or nothing is done.
  ['今天支付房租 3000 元，下个月付，无附件', /^“下个月付”说明这笔款没有收付/],
  ['银行存款 500 元', /^没有看懂“500 元”，所以没有查询科目余额/],
  ['过期 3 天的发票', /^没有看懂“过期 3 天”，所以没有查询发票/],
  ['请结账 11月', /^没有看懂“11月”，所以没有结账/],
  ['帮我看没结账的', /^没有看懂“没”，所以没有结账/],
  ['更正底稿还没确认', /^没有看懂“还没”，所以没有确认更正底稿/],
  ['今天销售文具，收到银行存款 5000 元', /^销售收入要和税额分开记账/],
  ['今天销售收入 1000 元，已存入银行，无附件', /^销售收入要和税额分开记账/],
])('makes something of all that “%s” says, or names the rest', async (question, heard) => {
  // An expected string may stand anywhere in what is heard, while a pattern with ^ also proves
  // that no note comes before the call.
  expect(await heardIn(question)).toMatch(heard)
})

// The expected piece starts with the end of a Markdown label, so naming the page without linking
// it wouldn't do.
it.each([
  ['HK', '](/hk-profits-tax-workpapers)'],
  ['MO', '](/mo-complementary-tax-workpapers)'],
  ['US', '](/us-tax/intake)'],
] as const)('leads people in %s who ask for a tax deadline to their own papers', async (jurisdiction, way) => {
  for (const question of ['报税截止日期是什么时候', '下一个报税日是哪天']) {
    expect(await heardIn(question, { jurisdiction })).toContain(way)
  }
})

// The amount said includes the tax: 1130 / 1.13 leaves 1000 and 130 of tax, 5050 / 1.01 leaves
// 5000 and 50.
it.each([
  ['今天销售收入 1130 元，已存入银行，无附件', 0.13, ['1002', 1130, '5001', 1000, '2221', 130]],
  ['今天销售文具，收到现金 5050 元，无附件', 0.01, ['1001', 5050, '5001', 5000, '2221', 50]],
])('takes the tax of a sale out at the company’s usual rate: “%s”', async (question, vatRate, lines) => {
  // Takes everything from the first brace on, which is the input of the call. If there was no call
  // the empty string makes JSON.parse throw, and the test fails there.
  const [call = ''] = /\{.*/.exec(await heardIn(question, { vatRate })) ?? []
  // A line has its amount on one side and 0 on the other, so the sum gives the amount for either
  // side and the lines flatten into pairs of code and amount.
  const told = JSON.parse(call).lines.flatMap(
    ({
      accountCode,
      debitAmount,
      creditAmount,
    }: {
      accountCode: string
      debitAmount: number
      creditAmount: number
    }) => [accountCode, debitAmount + creditAmount],
  )
  expect(told).toEqual(lines)
  // A rate named in the sentence isn't overruled by the company's usual one: with 9% said, both
  // companies get the explanation instead of a voucher.
  expect(await heardIn('今天销售收入 1000 元，税率 9%，已存入银行', { vatRate })).toMatch(/^销售收入要和税额分开记账/)
})

it('offers companies elsewhere nothing that only the mainland has', async () => {
  expect(await heardIn('你好')).toContain('纳税申报表')
  // The s flag lets the dot pass line breaks, so the forbidden words are looked for in all lines
  // of the answer and not just in the first.
  expect(await heardIn('你好', { jurisdiction: 'HK' })).toMatch(/^我可以查询(?!.*(发票|申报|报税|试用期))/s)
})

it('offers to change over where only asking is possible', async () => {
  // Compared as a whole: the offer comes without any note and replaces the voucher, though the
  // sentence leaves nothing open.
  expect(await heardIn('支付办公费 300 元，今天，无附件', { mode: 'ask' })).toBe('offer_mode_switch {}')
})

it('books a sale whole where there is no tax to split off', async () => {
  // HK$ is the currency of these books, so the sum is taken as it stands, with the comma inside
  // the figure read as part of 7000.
  const heard = await heardIn('今天销售收入 HK$7,000，已存入银行，无附件', { currency: 'HKD', jurisdiction: 'HK' })
  const { description, lines } = JSON.parse(/\{.*/.exec(heard)?.[0] ?? '{}')
  expect(description).not.toContain('增值税')
  // Other fields of a line are ignored, but the number of lines has to agree, so a third line for
  // tax would fail.
  expect(lines).toMatchObject([
    { accountCode: '1002', debitAmount: 7000 },
    { accountCode: '5001', creditAmount: 7000 },
  ])
  // The same sentence in a currency other than that of the books gets a request to convert, and no
  // call.
  const abroad = await heardIn('今天销售收入 US$700，已存入银行，无附件', { currency: 'HKD', jurisdiction: 'HK' })
  expect(abroad).toMatch(/^外币收入要按当天的汇率折算/)
})
