import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { procedureDays } from '../inputs.ts'
import { mayReadBooks } from '../permissions.ts'
import type { Answer } from './statements/api.ts'

/** The accounts whose sub-accounts are worth standing side by side. */
export const multiColumnParentPresets = [
  { code: '5602', name: '管理费用', category: 'expense' },
  { code: '5601', name: '销售费用', category: 'expense' },
  { code: '5603', name: '财务费用', category: 'expense' },
  { code: '5001', name: '主营业务收入', category: 'revenue' },
  { code: '5051', name: '其他业务收入', category: 'revenue' },
  { code: '5401', name: '主营业务成本', category: 'cost' },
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
