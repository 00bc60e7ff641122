import { StateBadge } from '#client/ui/state-badge.tsx'
import type { IitFilingStatus } from '#domain/payroll/filings/api.ts'

const labels: Readonly<Record<IitFilingStatus, string>> = { pending: '待申报', filed: '已申报', paid: '已缴款' }

export const FilingStatusBadge = ({ status }: { status: IitFilingStatus }) => <StateBadge>{labels[status]}</StateBadge>
