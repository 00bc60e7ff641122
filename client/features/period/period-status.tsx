import { StateBadge } from '#client/ui/state-badge.tsx'
import type { PeriodStatus } from '#domain/period/api.ts'
import { PeriodStatusNames } from '#domain/period/periods.ts'

interface PeriodStatusBadgeProps {
  status: PeriodStatus
  names?: Record<PeriodStatus, string>
}

export const PeriodStatusBadge = ({ status, names = PeriodStatusNames }: PeriodStatusBadgeProps) => (
  <StateBadge>{names[status]}</StateBadge>
)
