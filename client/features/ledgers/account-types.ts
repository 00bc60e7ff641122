import type { AccountType } from '#domain/bookkeeping/accounts.ts'
import type { ReportAccountType } from '#domain/ledgers/api.ts'

export const AccountTypeLabels: Record<ReportAccountType, string> = {
  asset: '资产',
  liability: '负债',
  equity: '权益',
  revenue: '收入',
  expense: '费用',
}

/** By the chart of accounts, which knows no sides of the result. */
export const ShortAccountTypeLabels: Record<AccountType, string> = {
  asset: '资产',
  liability: '负债',
  equity: '权益',
  cost: '成本',
  profit_loss: '损益',
}
