import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { readStored, writeStored } from '#client/core/storage.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { type Day, daysBetween, firstDayOf, monthNumberOf, yearOf } from '#domain/dates.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { taxPoliciesApi } from '#domain/tax/api.ts'
import { taxCalendarApi } from '#domain/tax/calendar/api.ts'
import { incomeTaxTerms, sizeLimitOf } from '#domain/tax/income-terms.ts'
import { useTogether } from '../together.tsx'
import { Notice } from './notice.tsx'

const annualSettlementDismissKey = (year: number): string => `annual_settlement_dismissed_${year}`

/** Last year's filing, while the company still owes it. */
function useAnnualSettlement(today: Day) {
  const workspace_id = mainlandWorkspaceId(useWorkspace().currentWorkspace)
  const { may } = usePermissions()
  const isAsked = workspace_id !== undefined && may(taxCalendarApi.tasks) && monthNumberOf(today) <= 6
  const { data, isLoading } = useRead(
    'tax-calendar',
    taxCalendarApi.tasks,
    { query: { workspace_id, from: today, to: firstDayOf(yearOf(today), 7), status: 'pending' } },
    { enabled: isAsked },
  )
  const task = isAsked ? data?.tasks.find(({ rule_id }) => rule_id === 'cit_annual') : undefined
  return { task, isLoading }
}

const inWords = (day: Day): string => `${yearOf(day)} 年 ${monthNumberOf(day)} 月 ${Number(day.slice(8))} 日`

/** Reminds in time of the year's income tax return; in its last month more loudly. */
export function AnnualSettlementAlert() {
  const today = useToday()
  const year = yearOf(today)
  const { task, isLoading } = useAnnualSettlement(today)
  const lastYear = { rate_type: 'income_tax', day: `${year - 1}-12-31` } as const
  const { data } = useRead('tax-policies', taxPoliciesApi.inForce, { query: lastYear }, { enabled: task !== undefined })
  const policies = data?.policies ?? []
  const areAllThere = useTogether(isLoading)
  const key = annualSettlementDismissKey(year)
  const [dismissed, setDismissed] = useState('')
  const isDismissed = dismissed === key || readStored(key) === 'true'
  if (!areAllThere || isDismissed || !task) return null

  const [small] = incomeTaxTerms(policies).small
  const limit = small && sizeLimitOf(small, 'taxable_income')
  const due = task.due_date
  const left = daysBetween(today, due)
  const isLastMonth = monthNumberOf(today) >= 5
  return (
    <Notice
      tone={isLastMonth ? 'destructive' : 'warning'}
      icon={isLastMonth ? WarningIcon : CalendarDotsIcon}
      title="企业所得税汇算清缴提醒"
      badges={
        isLastMonth ? (
          <ToneBadge tone="destructive">仅剩 {left} 天</ToneBadge>
        ) : (
          <ToneBadge>截止 {momentText(due, 'day')}</ToneBadge>
        )
      }
      text={`小型微利企业${limit ? `（年${limit.label}${limit.within.replace(' ', '')}）` : ''}可享受优惠税率，请确认是否符合条件。`}
      more={
        <>
          {year - 1} 年度企业所得税汇算清缴申报截止日为{' '}
          <strong className="font-medium text-foreground">{inWords(due)}</strong>。
          {isLastMonth
            ? `距截止日仅剩 ${left} 天，请尽快完成年度申报，避免逾期罚款。`
            : '请安排财务人员完成年度纳税申报表填报，核实应补退税额并完成汇算。'}
        </>
      }
      onDismiss={() => {
        writeStored(key, 'true')
        setDismissed(key)
      }}
    />
  )
}
