import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import type { IitFilingStatus } from '#domain/payroll/filings/api.ts'

const looks: Readonly<Record<IitFilingStatus, [label: string, Tone]>> = {
  pending: ['待申报', 'neutral'],
  filed: ['已申报', 'primary'],
  paid: ['已缴款', 'success'],
}

export function FilingStatusBadge({ status }: { status: IitFilingStatus }) {
  const [label, tone] = looks[status]
  return <ToneBadge tone={tone}>{label}</ToneBadge>
}
