import type { ReportAccountType } from '#domain/ledgers/api.ts'

export const AccountTypeLabels: Record<ReportAccountType, string> = {
  asset: '资产',
  liability: '负债',
  equity: '权益',
  revenue: '收入',
  expense: '费用',
}
