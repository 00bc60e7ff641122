import { z } from 'zod'
import { AccountCodes } from '../bookkeeping/chart-roles.ts'
import { endpoint, reply } from '../endpoint.ts'
import { procedureDays } from '../inputs.ts'
import { mayReadBooks } from '../permissions.ts'
import type { Answer } from './statements/api.ts'

/** The accounts whose sub-accounts are worth standing side by side. */
export const multiColumnParentPresets = [
  { code: AccountCodes.administrativeExpenses, name: '管理费用', category: 'expense' },
  { code: AccountCodes.sellingExpenses, name: '销售费用', category: 'expense' },
  { code: AccountCodes.financialExpenses, name: '财务费用', category: 'expense' },
  { code: AccountCodes.revenue, name: '主营业务收入', category: 'revenue' },
  { code: AccountCodes.otherRevenue, name: '其他业务收入', category: 'revenue' },
  { code: AccountCodes.costOfSales, name: '主营业务成本', category: 'cost' },
] as const
const parentCodes = multiColumnParentPresets.map(({ code }) => code)
export type MultiColumnParent = (typeof parentCodes)[number]

/** All amounts are positive on the parent's own side, without transfers of profit. */
export type MultiColumnLedgerResult = Answer<{
  parent_account: { code: string; name: string }
  /** Each account right below the parent with everything below it; the parent itself where it has lines of its own. */
  sub_accounts: { code: string; name: string }[]
  /** Only the sub-accounts that moved on the day. */
  data: { date: string; columns: Record<string, { amount: string }>; total: string }[]
}>

export type MultiColumnSummaryResult = Answer<{
  summary: { code: string; name: string; total_amount: string; transaction_count: number }[]
  grand_total: string
}>

const question = {
  isLogged: false as const,
  body: procedureDays({ p_parent_account_code: z.enum(parentCodes, '请从列表中选择科目') }),
  mostRows: 10_000,
}

export const multiColumnApi = {
  ledger: endpoint('POST /api/rpc/get_multi_column_ledger', mayReadBooks, {
    ...question,
    reply: reply<MultiColumnLedgerResult>(),
  }),
  summary: endpoint('POST /api/rpc/get_multi_column_summary', mayReadBooks, {
    ...question,
    reply: reply<MultiColumnSummaryResult>(),
  }),
}
