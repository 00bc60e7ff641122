import type { ReactNode } from 'react'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar } from '#client/ui/filter-bar.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { useLedgerDays } from './ledger-address.ts'
import { usePeeks } from './peeks.tsx'
import type { ReportProps } from './report-parts.tsx'

interface ReportPageProps {
  /** Further filters, beside the days. */
  filters?: ReactNode
  children: (report: ReportProps) => ReactNode
}

/** A report of the ledgers on a page of its own. */
export function ReportPage({ filters, children }: ReportPageProps) {
  const { today, days, choose } = useLedgerDays()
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
