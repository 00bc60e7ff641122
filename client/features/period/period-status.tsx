import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import type { PeriodStatus } from '#domain/period/api.ts'
import { PeriodStatusNames } from '#domain/period/periods.ts'

const tones: Record<Exclude<PeriodStatus, 'open'>, Tone> = { closed: 'info', locked: 'warning', future: 'neutral' }

interface PeriodStatusBadgeProps {
  status: PeriodStatus
  names?: Record<PeriodStatus, string>
}

/** Open is the rule, so the word steps back and the exceptions stand out. */
export const PeriodStatusBadge = ({ status, names = PeriodStatusNames }: PeriodStatusBadgeProps) =>
  status === 'open' ? (
    <span className="text-muted-foreground text-xs">{names.open}</span>
  ) : (
    <ToneBadge tone={tones[status]}>{names[status]}</ToneBadge>
  )
