import type { Icon } from '@phosphor-icons/react'
import { BookOpenTextIcon } from '@phosphor-icons/react/BookOpenText'
import { InfoIcon } from '@phosphor-icons/react/Info'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { EmptyState, type FeedbackAction } from '#client/ui/empty-state.tsx'
import type { DateRange } from '#domain/date-presets.ts'

/** A report shows the days that its page gives it, be that the ledger hub or a page of its own. */
export interface ReportProps {
  days: DateRange
  /** Opens a voucher in place; without it, voucher numbers are plain text. */
  onOpenEntry?: ((entryId: string) => void) | undefined
}

export const periodOf = ({ startDate, endDate }: DateRange): string => `${startDate} 至 ${endDate}`

export const hasBothDays = ({ startDate, endDate }: DateRange): boolean => startDate !== '' && endDate !== ''

/** For requests: a day that was cleared is left out. */
export const daysOf = ({ startDate, endDate }: DateRange) => ({
  start_date: startDate || undefined,
  end_date: endDate || undefined,
})

/** The same where days are nulls rather than left out. */
export const procedureDaysOf = ({ startDate, endDate }: DateRange) => ({
  p_start_date: startDate || null,
  p_end_date: endDate || null,
})

/** What people can mend by themselves, such as an account that is missing. */
export const Problem = ({ children }: { children: string }) => (
  <p role="alert" className="px-card py-6 text-destructive text-sm">
    {children}
  </p>
)

interface NothingBookedProps {
  title: string
  description: string
  icon?: Icon
  secondaryAction?: FeedbackAction | undefined
}

/** A report is filled by vouchers, so that is where it leads. */
export function NothingBooked({ icon = BookOpenTextIcon, secondaryAction, title, description }: NothingBookedProps) {
  const navigate = useNavigate()
  return (
    <EmptyState
      variant="bare"
      icon={icon}
      action={{ label: '去记账', onClick: () => void navigate('/journal-entries/new') }}
      {...(secondaryAction && { secondaryAction })}
      title={title}
      description={
        <>
          {description}
          <span className="block">账簿只统计已过账的凭证，草稿需提交、审核并过账后才计入。</span>
        </>
      }
    />
  )
}

interface ReportHelpProps {
  title: string
  tip: string
  children: ReactNode
}

/** Stands where a report can't be asked for, because a day is missing. */
export const ReportHelp = ({ title, tip, children }: ReportHelpProps) => (
  <section className="flex gap-3 px-card py-6 text-sm">
    <InfoIcon aria-hidden className="mt-0.5 size-5 shrink-0 text-info" />
    <div className="grid gap-1.5">
      <h3 className="font-medium">{title}</h3>
      <p>{children}</p>
      <p className="text-muted-foreground">{tip}</p>
    </div>
  </section>
)
