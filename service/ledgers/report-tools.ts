/*
 * Gives the agent three tools that only read the books: profit and ratios, links for exporting
 * statements, and a check for anomalies. In each, asked decides by patterns whether a sentence is
 * meant for the tool and yields its input, and read answers with data and a text in Chinese. The
 * first two find their accounting period through periodFor, which turns the asked period into a
 * condition and picks the best match. The third works on a range of days instead.
 */
import { and, desc, eq, lte, or, type SQL, sql } from 'drizzle-orm'
import { z } from 'zod'
import { type Day, lastOfMonth, monthNumberOf, monthOf } from '#domain/dates.ts'
import { days } from '#domain/inputs.ts'
import { ratioGroups } from '#domain/ledgers/ratios.ts'
import { isFiledForm } from '#domain/ledgers/statements/api.ts'
import { incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { formatFigure, toDecimal } from '#domain/money.ts'
import { periodName, quarterOf } from '#domain/period/periods.ts'
import { mayReadBooks } from '#domain/permissions.ts'
import { type AgentTool, tool, type Working } from '../agent/index.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { accountingPeriods } from '../period/tables.ts'
import { accountSums } from './balances.ts'
import { explainByRules } from './explain-difference.ts'
import { allStatements, calculateRatios, generateIncomeStatement } from './statements.ts'
import { diagnoseTrialBalance } from './trial-balance.ts'

/**
 * A year, a quarter or a month, all optional. The pattern guarantees the shape that conditionFor
 * splits at the dash.
 */
const AskedPeriod = z.object({
  period: z
    .string()
    .regex(/^\d{4}(-Q[1-4]|-(0[1-9]|1[0-2]))?$/, '会计期间请写成 2026、2026-Q4 或 2026-12')
    .optional()
    .describe('2026、2026-Q4 或 2026-12；不给时为当前季度'),
  period_id: z.uuid().optional().describe('页面参数 periodId'),
})
type Asked = z.output<typeof AskedPeriod>

/**
 * The id wins over a written period. With neither, every period that has begun by today qualifies
 * and the order in periodFor chooses. A month also matches its quarter: 2026-05 finds month 5 or
 * quarter 2 of 2026.
 */
function conditionFor({ period, period_id }: Asked, today: Day): SQL | undefined {
  if (period_id) return eq(accountingPeriods.id, period_id)
  if (!period) return lte(accountingPeriods.startDate, today)
  const [year, part] = period.split('-')
  const isIn = eq(accountingPeriods.year, Number(year))
  if (!part) return and(isIn, eq(accountingPeriods.periodType, 'year'))
  const quarter = part.startsWith('Q') ? Number(part.slice(1)) : quarterOf(Number(part))
  const isQuarter = and(eq(accountingPeriods.periodType, 'quarter'), eq(accountingPeriods.quarter, quarter))
  // A company that closes by quarters has no months.
  return and(isIn, part.startsWith('Q') ? isQuarter : or(isQuarter, eq(accountingPeriods.month, Number(part))))
}

/** The one that was named, else the present quarter. */
async function periodFor({ db, now }: Working, asked: Asked) {
  // True sorts first in descending order. A written month thus gets its own period if there is
  // one, else the quarter around it; without a written period the latest quarter that has begun
  // comes first, and other kinds of period only if there is no quarter.
  const [found] = await db
    .select()
    .from(accountingPeriods)
    .where(conditionFor(asked, await companyDay(db, now)))
    .orderBy(
      sql`${accountingPeriods.periodType} = ${asked.period ? 'month' : 'quarter'} desc`,
      desc(accountingPeriods.startDate),
    )
    .limit(1)
  if (!found) throw refuse(404, 'PERIOD_UNKNOWN', `没有${asked.period ?? '可用的'}会计期间，请先在“期末处理”中初始化`)
  const { id, startDate: start, endDate: end } = found
  return { id, start, end, name: periodName(found) }
}

/** What a month has brought to a company that closes by quarters, as its home page tells it. */
async function incomeIn(db: Db, month: string): Promise<string> {
  // Expects the month as YYYY-MM, which makes this its first day.
  const start = `${month}-01`
  const { revenue, netProfit } = incomeFigures(await accountSums(db, { start, end: lastOfMonth(start) }))
  const figures = `收入 ${formatFigure(toDecimal(revenue))}，净利润 ${formatFigure(toDecimal(netProfit))}`
  return `${monthNumberOf(start)}月：${figures}。公司按季结账，整个季度如下。`
}

const ratios = tool({
  name: 'reports.financial_ratios',
  title: '计算财务比率',
  description: '计算一个会计期间的收入、费用和净利润，以及偿债能力、盈利能力和运营效率比率',
  permission: mayReadBooks,
  isBasic: true,
  risk: 'read',
  input: AskedPeriod,
  asked: ({ sentence }) => {
    const isAboutRatios = sentence.has(/(?:财务|流动|速动)?比率|财务分析|(?:资产)?负债率|净利率|毛利率|周转率|ROE/i)
    // The lookahead leaves the income statement (利润表) to the export tool, and words for details,
    // accounts or balances rule profit out. Asking how much (多少) isn't enough by itself: income or
    // spending must be named too.
    const isAboutProfit =
      !/明细|科目|余额/.test(sentence.text) &&
      (sentence.has(/净?利润(?!表)|盈利|赚|亏损?/) ||
        (sentence.has(/多少钱?/) && sentence.has(/收入|营业额|销售额|营收|卖了?|花了?|支出|开销/)))
    // False tells that the sentence isn't for this tool.
    return (isAboutRatios || isAboutProfit) && { input: { period: sentence.period() } }
  },
  read: async (call) => {
    // The id is split off here, so the data shows only the name and days of the period.
    const { id, ...period } = await periodFor(call, call.input)
    const result = await calculateRatios(call.db, id)
    const income = await generateIncomeStatement(call.db, id)
    // A failed calculation is told as text with the period, not thrown.
    if (!result.success) return { data: { period }, text: result.error }
    if (!income.success) return { data: { period }, text: income.error }
    const { total_revenue, total_expenses, net_profit } = income.summary
    const profit = `收入 ${formatFigure(total_revenue)}，费用 ${formatFigure(total_expenses)}，净利润 ${formatFigure(net_profit)}`
    const lines = ratioGroups(result).map(
      ({ title, rows }) => `- ${title}：${rows.map(({ label, figure }) => `${label} ${figure}`).join('，')}`,
    )
    const asked = call.input.period ?? ''
    // True when a month was asked for but a longer period was found. 2026-05 answered by the
    // quarter from April to June gets a line for May first; 2026-Q2 doesn't match the pattern, as
    // a letter follows its dash.
    const isWithin = /^\d{4}-\d/.test(asked) && monthOf(period.start) !== monthOf(period.end)
    const text = [
      ...(isWithin ? [await incomeIn(call.db, asked)] : []),
      `${period.name}的利润与财务比率：`,
      `- ${profit}`,
      ...lines,
    ]
    return { data: { period, ...income.summary, ...result }, text: text.join('\n') }
  },
})

const prepareExport = tool({
  name: 'reports.prepare_export',
  title: '准备导出报表',
  description: '核对一个会计期间的资产负债表、利润表和现金流量表能否导出，并给出导出的位置',
  permission: 'reports:export',
  risk: 'read',
  input: AskedPeriod,
  asked: ({ sentence }) => {
    const isToExport = sentence.has(/导出/)
    // The name of a statement is enough by itself; the general word for reports needs the wish to
    // export beside it.
    const isMeant = sentence.has(/资产负债表|利润表|现金流量表/) || (isToExport && sentence.has(/财务?报表|报表/))
    return isMeant && { input: { period: sentence.period() } }
  },
  read: async (call) => {
    const { id, ...period } = await periodFor(call, call.input)
    const { error, balance, income, cash } = await allStatements(call.db, id)
    if (error !== undefined) return { data: { period, reports: [] }, text: error }
    // The link carries the id of the period found, so the page opens on the same period as the
    // figures in the text.
    const report = (tab: string, name: string, code: string, figure: string, amount: string) => ({
      name,
      code,
      href: `/reports?tab=${tab}&periodId=${id}`,
      figure: `${figure} ${formatFigure(amount)}`,
    })
    const reports = [
      report(
        'balance-sheet',
        '资产负债表',
        balance.header.report_code,
        '资产总计',
        balance.assets.total_assets.current_amount,
      ),
      report('income-statement', '利润表', income.header.report_code, '净利润', income.summary.net_profit),
      report('cash-flow', '现金流量表', cash.header.report_code, '期末现金', cash.ending_balance.current_amount),
    ]
    // The format for the tax office is offered only if the balance sheet is on a form that is
    // filed.
    const formats = ['Excel', 'PDF', ...(isFiledForm(balance.header.report_code) ? ['税局报送格式'] : [])]
    // An unbalanced sheet puts a warning with the difference at the top, but the links are still
    // given.
    const text = [
      ...(balance.is_balanced
        ? []
        : [`资产负债表不平，差额 ${formatFigure(balance.validation.difference)}，请先更正期初余额再导出。`]),
      `${period.name}的报表可从以下页面导出（${formats.join('、')}）：`,
      ...reports.map(({ name, code, href, figure }) => `- [${name}](${href})，${code}，${figure}`),
      '打开报表后点右上方的“导出”。',
    ]
    return { data: { period, is_balanced: balance.is_balanced, formats, reports }, text: text.join('\n') }
  },
})

const reviewAnomalies = tool({
  name: 'reports.review_anomalies',
  title: '检查账簿异常',
  description: '检查期初余额是否平衡，以及哪些科目的余额与其正常方向相反',
  permission: mayReadBooks,
  risk: 'read',
  input: days({}),
  // Talk of anomalies (异常) counts only together with the books; a trial balance (试算) counts alone.
  asked: ({ sentence }) =>
    (sentence.has(/试算平?衡?/) || (sentence.has(/异常/) && sentence.has(/账[簿目]?/))) && {
      input: { period: sentence.period() },
    },
  read: async ({ db, input }) => {
    const found = await diagnoseTrialBalance(db, { start: input.start_date, end: input.end_date })
    // Shows what moved on both sides, by which a reader can see where a balance turned.
    const accounts = found.abnormal_accounts.map(({ account_code, account_name, total_debit, total_credit }) => {
      const moved = `借方发生 ${formatFigure(total_debit)}，贷方发生 ${formatFigure(total_credit)}`
      return `- ${account_code} ${account_name}：${moved}`
    })
    // The two findings are independent: books that balance may still have accounts on the wrong
    // side. The explanation of a difference is asked for only when there is one.
    const text = [
      found.is_balanced ? '期初余额和已过账凭证的借贷都平衡。' : explainByRules(found),
      ...(accounts.length > 0
        ? ['以下科目的余额与正常方向相反，请核对是否记错方向，或应作为预收、预付列示：', ...accounts]
        : ['没有余额方向异常的科目。']),
    ]
    return { data: found, text: text.join('\n') }
  },
})

export const reportTools: AgentTool[] = [ratios, prepareExport, reviewAnomalies]
