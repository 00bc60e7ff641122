import { z } from 'zod'
import { Day } from '../bookkeeping/api.ts'
import { endpoint, reply } from '../contract.ts'

export const ReportAccountTypes = ['asset', 'liability', 'equity', 'revenue', 'expense'] as const
export type ReportAccountType = (typeof ReportAccountTypes)[number]

export interface AccountBalance {
  account_id: string
  account_code: string
  account_name: string
  account_type: ReportAccountType
  total_debit: string
  total_credit: string
  /** Positive on the account's own side. */
  balance: string
}

export const reports = {
  accountBalances: endpoint('GET /api/reports/account-balances', 'reports:view', {
    query: z.object({
      start_date: Day.optional(),
      end_date: Day.optional(),
      account_type: z.enum(ReportAccountTypes).optional(),
    }),
    reply: reply<AccountBalance[]>(),
  }),
}
