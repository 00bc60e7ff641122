import { ToneBadge } from '#client/ui/badge.tsx'
import type { Employee } from '#domain/payroll/staff/api.ts'

/** Most of the staff works here: only who has left stands out. */
export const EmployeeStatusBadge = ({ status }: Pick<Employee, 'status'>) =>
  status === 'active' ? <span className="text-muted-foreground">在职</span> : <ToneBadge>已离职</ToneBadge>

interface MethodBadgeProps {
  isCumulative: boolean
  labels?: readonly [cumulative: string, monthly: string]
}

/** How somebody's income tax is worked out; all but a few are taxed by the year so far. */
export const MethodBadge = ({ isCumulative, labels = ['累计', '单月'] }: MethodBadgeProps) =>
  isCumulative ? (
    <span className="text-muted-foreground">{labels[0]}</span>
  ) : (
    <ToneBadge tone="info">{labels[1]}</ToneBadge>
  )
