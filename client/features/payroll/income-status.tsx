import { StateBadge } from '#client/ui/state-badge.tsx'
import type { IncomeStatus } from '#domain/payroll/registers/api.ts'

const labels: Readonly<Record<IncomeStatus, string>> = {
  draft: '草稿',
  posted: '已过账',
  paid: '已支付',
  void: '已作废',
  cancelled: '已取消',
}

export const incomeStatusLabel = (status: IncomeStatus): string => labels[status]

/** How far a wage or another income has come. */
export const IncomeStatusBadge = ({ status }: { status: IncomeStatus }) => <StateBadge>{labels[status]}</StateBadge>
