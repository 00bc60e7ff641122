import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import type { IncomeStatus } from '#domain/payroll/registers/api.ts'

const states: Readonly<Record<IncomeStatus, [label: string, tone?: Tone]>> = {
  draft: ['草稿', 'neutral'],
  // Most are, so it isn't what should stand out.
  posted: ['已过账'],
  paid: ['已支付'],
  void: ['已作废', 'destructive'],
  cancelled: ['已取消', 'destructive'],
}

export const incomeStatusLabel = (status: IncomeStatus): string => states[status][0]

/** How far a wage or another income has come. */
export function IncomeStatusBadge({ status }: { status: IncomeStatus }) {
  const [label, tone] = states[status]
  return tone ? <ToneBadge tone={tone}>{label}</ToneBadge> : <span className="text-muted-foreground">{label}</span>
}
