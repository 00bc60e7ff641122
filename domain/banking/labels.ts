import type { BankTransactionStatus } from './lines/api.ts'

export const BankLineStatusLabels: Record<BankTransactionStatus, string> = {
  unmatched: '未匹配',
  matched: '已匹配',
  manual: '手工匹配',
  ignored: '已标记重复',
}
