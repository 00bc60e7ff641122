import type { ReactNode } from 'react'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar } from '#client/ui/filter-bar.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { firstOfMonth, lastOfMonth } from '#domain/dates.ts'
import { useLedgerDays } from './ledger-address.ts'
import { usePeeks } from './peeks.tsx'
import type { ReportProps } from './report-parts.tsx'

interface ReportPageProps {
  /** Further filters, beside the days. */
  filters?: ReactNode
  /** From the start up to the last day of the month rather than up to today. */
  isWholeMonth?: boolean
  children: (report: ReportProps) => ReactNode
}

/** A report of the ledgers on a page of its own, over the present month unless a link or somebody names other days. */
export function ReportPage({ filters, isWholeMonth = false, children }: ReportPageProps) {
  const { today, days, choose } = useLedgerDays((today) => ({
    startDate: firstOfMonth(today),
    endDate: isWholeMonth ? lastOfMonth(today) : today,
  }))
  const { onOpenEntry, drawer } = usePeeks(listed(days))
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar>
        <DateRangeFilter value={days} today={today} onChange={choose} />
        {filters}
      </FilterBar>
      {children({ days, onOpenEntry })}
      {drawer}
    </PageContainer>
  )
}
