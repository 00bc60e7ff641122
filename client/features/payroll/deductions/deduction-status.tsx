import { StateBadge } from '#client/ui/state-badge.tsx'
import type { DeductionStatus } from '#domain/payroll/deductions/api.ts'

export const DeductionStatusLabels: Readonly<Record<DeductionStatus, string>> = {
  active: '有效',
  expired: '已过期',
  cancelled: '已取消',
}

export const DeductionStatusBadge = ({ status }: { status: DeductionStatus }) => (
  <StateBadge>{DeductionStatusLabels[status]}</StateBadge>
)
