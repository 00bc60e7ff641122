import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import { useSection } from '#client/shell/tabs/use-section.ts'
import { defaultReportPeriod } from '#domain/ledgers/report-periods.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'

/**
 * Which statement of which period is shown, and the address that says so. The period is taken from it once: afterwards
 * the page's own choice counts, also when an older link is followed.
 */
export function useReportsAddress<Tab extends string>(
  tabs: readonly Tab[],
  periods: readonly AccountingPeriod[] | undefined,
) {
  const today = useToday()
  const named = useSearchParams()[0].get('periodId')
  const [chosen, choose] = useState(named)
  const period = periods && (periods.find(({ id }) => id === chosen) ?? defaultReportPeriod(periods, today))
  const { section, open, parameters } = useSection(tabs, {
    naming: (tab) => withParameters({ tab, periodId: period?.id ?? null }),
    isMended: periods !== undefined,
  })
  return { tab: section, openTab: open, period, choosePeriod: choose, parameters }
}
