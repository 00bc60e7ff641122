import { type ReactNode, useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar } from '#client/ui/filter-bar.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import { firstOfMonth, lastOfMonth } from '#domain/dates.ts'
import { useEntryPeek } from './entry-peek.tsx'
import type { ReportProps } from './report-parts.tsx'

interface ReportPageProps {
  /** Further filters, beside the days. */
  filters?: ReactNode
  /** From the start up to the last day of the month rather than up to today. */
  isWholeMonth?: boolean
  children: (report: ReportProps) => ReactNode
}

/** A report of the ledgers on a page of its own, over the present month until somebody chooses other days. */
export function ReportPage({ filters, isWholeMonth = false, children }: ReportPageProps) {
  const today = useToday()
  const [chosen, setChosen] = useState<DateRange>()
  const { onOpenEntry, drawer } = useEntryPeek()
  const days = chosen ?? { startDate: firstOfMonth(today), endDate: isWholeMonth ? lastOfMonth(today) : today }
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar>
        <DateRangeFilter value={days} today={today} onChange={setChosen} />
        {filters}
      </FilterBar>
      {children({ days, onOpenEntry })}
      {drawer}
    </PageContainer>
  )
}
