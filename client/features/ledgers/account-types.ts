import { type AccountType, type BalanceDirection, levelOfAccount } from '#domain/bookkeeping/accounts.ts'
import type { ReportAccountType } from '#domain/ledgers/api.ts'
import { sided } from '#domain/ledgers/side.ts'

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

/** What a column of balances is made of: each stands beside its side. */
export function balance<Row extends { balance_direction: BalanceDirection }>(read: (row: Row) => string) {
  const of = (row: Row) => sided(read(row), row.balance_direction)
  return {
    isAmount: true,
    value: (row: Row) => of(row).amount,
    side: (row: Row) => of(row).side,
    isOnWrongSide: (row: Row) => of(row).isOnWrongSide,
  }
}

/** The others stand below one of these, whose amounts hold theirs. */
export const isTopLevel = ({ account_code }: { account_code: string }): boolean => levelOfAccount(account_code) === 0

const indents = ['', 'pl-3', 'pl-6']
export const indentOf = (code: string): string | undefined => indents[levelOfAccount(code)]
