/*
 * Gives the Chinese labels for the statuses of bank lines and reconciliations; a status without
 * one fails the type check.
 */
import type { BankTransactionStatus } from './lines/api.ts'
import type { ReconciliationStatus } from './reconciliation/api.ts'

export const BankLineStatusLabels: Record<BankTransactionStatus, string> = {
  unmatched: '待匹配',
  matched: '已匹配',
  manual: '手工匹配',
  ignored: '已标记重复',
}

export const ReconciliationStatusLabels: Record<ReconciliationStatus, string> = {
  completed: '已完成',
  in_progress: '进行中',
  failed: '有差额',
}
