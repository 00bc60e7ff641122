import { InfoIcon } from '@phosphor-icons/react/Info'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useRead } from '#client/core/query/use-read.ts'
import { dashboardApi } from '#domain/dashboard/api.ts'
import { type Day, monthOf } from '#domain/dates.ts'
import { useTogether } from '../together.tsx'
import { Notice, NoticeLink } from './notice.tsx'

const looks = {
  error: { tone: 'destructive', icon: WarningCircleIcon, title: '税务合规错误' },
  warning: { tone: 'warning', icon: WarningIcon, title: '税务合规提醒' },
  info: { tone: 'info', icon: InfoIcon, title: '税务提示' },
} as const

const hour = 3_600_000

/** The calendar begins with the present month, so the link names that of what is overdue. */
const calendarAt = (due: Day): string => `/tax-calendar?month=${monthOf(due)}`

/** What the service is certain of, until it is done. */
export function TaxComplianceAlerts() {
  const { data, isPending } = useRead(
    'tax-compliance-dashboard',
    dashboardApi.compliance,
    {},
    { refetchInterval: hour },
  )
  const areAllThere = useTogether(isPending)
  if (!areAllThere) return null
  return data?.warnings.map(({ code, type, message, due_date }) => (
    <Notice key={code} {...(looks[type] ?? looks.info)} text={message}>
      {due_date && <NoticeLink to={calendarAt(due_date)}>去处理</NoticeLink>}
    </Notice>
  ))
}
