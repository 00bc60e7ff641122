import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import type { DeductionStatus } from '#domain/payroll/deductions/api.ts'

const tones: Readonly<Record<DeductionStatus, Tone>> = {
  active: 'success',
  expired: 'neutral',
  cancelled: 'destructive',
}

export const DeductionStatusLabels: Readonly<Record<DeductionStatus, string>> = {
  active: '有效',
  expired: '已过期',
  cancelled: '已取消',
}

export const DeductionStatusBadge = ({ status }: { status: DeductionStatus }) => (
  <ToneBadge tone={tones[status]}>{DeductionStatusLabels[status]}</ToneBadge>
)
