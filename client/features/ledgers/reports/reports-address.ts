import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import { useIsActiveTab } from '#client/shell/tabs/tab-context.ts'
import { resolveTabValue } from '#client/ui/resolve-tab-value.ts'
import { defaultReportPeriod } from '#domain/ledgers/report-periods.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'

/**
 * Which statement of which period is shown, and the address that says so. The period is taken from it once: afterwards
 * the page's own choice counts, also when an older link is followed.
 */
export function useReportsAddress<Tab extends string>(
  tabs: readonly [Tab, ...Tab[]],
  periods: readonly AccountingPeriod[] | undefined,
) {
  const today = useToday()
  const isActive = useIsActiveTab()
  const [parameters, setParameters] = useSearchParams()
  const [chosen, choose] = useState(parameters.get('periodId'))
  const period = periods && (periods.find(({ id }) => id === chosen) ?? defaultReportPeriod(periods, today))
  const tab = resolveTabValue(parameters.get('tab'), tabs, tabs[0])

  const write = (tab: string, { replace }: { replace: boolean }) =>
    setParameters(withParameters({ tab, periodId: period?.id ?? null }), { replace })
  const isBehind = parameters.get('tab') !== tab || parameters.get('periodId') !== (period?.id ?? null)
  const correct = useEffectEvent(() => write(tab, { replace: true }))
  const isKnown = periods !== undefined
  useEffect(() => {
    if (isActive && isKnown && isBehind) correct()
  }, [isActive, isKnown, isBehind])

  return { tab, openTab: (tab: string) => write(tab, { replace: false }), period, choosePeriod: choose, parameters }
}
