/*
 * Lets the agent answer questions about how the business is doing, with the same figures as the
 * home page. `asked` recognises such a sentence without a model's input, and `read` fetches the
 * figures and puts them into lines of text.
 */
import { z } from 'zod'
import { formatAmount } from '#domain/money.ts'
import { mayReadBooks } from '#domain/permissions.ts'
import { type AgentTool, tool } from '../agent/index.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { dashboardKpis } from './kpis.ts'

/**
 * 12.34 becomes （较上月同期 +12.3%）. A minus comes with the number itself, zero has no sign, and null
 * leaves the text out.
 */
const change = (percent: number | null): string =>
  percent === null ? '' : `（较上月同期 ${percent > 0 ? '+' : ''}${percent.toFixed(1)}%）`

const keyFigures = tool({
  name: 'reports.dashboard_kpis',
  title: '查询经营概览',
  description:
    '本月的营收、支出和利润，今天的货币资金和应收应付，以及待审核凭证和待匹配银行流水的数量，与首页一致；给出会计期间时为该期间最后一个月',
  permission: mayReadBooks,
  isBasic: true,
  risk: 'read',
  input: z.object({ period_id: z.uuid().optional().describe('页面参数 periodId') }),
  // The input stays empty, so that `read` passes null for the period and the figures are those of
  // today.
  asked: ({ sentence }) => {
    const isMeant = sentence.has(/经营(情况|概览|状况|数据|指标)?|关键指标|核心指标|首页看板/)
    // The figures are this month's. Any other time stays in the sentence, so that it is asked about.
    sentence.take(/本月|这个?月|今天/)
    return isMeant && { input: {} }
  },
  read: async ({ db, input, now }) => {
    const [kpis, currency] = [await dashboardKpis(db, input.period_id ?? null, now), await bookCurrencyOf(db)]
    const { cash, revenue, expenses, profit, journal_entries: entries, receivables, payables } = kpis
    const amount = (text: string) => formatAmount(text, currency)
    const lines = [
      `营收 ${amount(revenue.current)}${change(revenue.change_percent)}`,
      `支出 ${amount(expenses.current)}`,
      `毛利润 ${amount(profit.gross)}，净利润 ${amount(profit.net)}`,
      `货币资金 ${amount(cash.balance)}`,
      `应收账款 ${amount(receivables.balance)}，应付账款 ${amount(payables.balance)}`,
      `待审核凭证 ${entries.pending} 张，待匹配银行流水 ${kpis.bank_reconciliation.unmatched_count} 条`,
    ]
    // The data keeps the plain decimal texts of the dashboard; only the lines carry amounts
    // formatted in the book currency.
    return { data: kpis, text: ['经营概览：', ...lines.map((line) => `- ${line}`)].join('\n') }
  },
})

export const dashboardTools: AgentTool[] = [keyFigures]
