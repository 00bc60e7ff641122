import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import { useIsActiveTab } from '#client/shell/tabs/tab-context.ts'
import { resolveTabValue } from '#client/ui/resolve-tab-value.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { type Day, isDay } from '#domain/dates.ts'
import { ledgerRange } from '#domain/ledgers/default-range.ts'

const first = 'balance'

/** Which view and which account the address names. An account stays chosen when the address names none. */
export function useLedgerAddress<Tab extends string>(tabs: readonly Tab[]) {
  const [parameters, setParameters] = useSearchParams()
  const isActive = useIsActiveTab()
  const named = parameters.get('accountId') || parameters.get('accountIds')?.split(',')[0] || ''
  const [kept, setKept] = useState(named)
  if (named && named !== kept) setKept(named)

  const asked = parameters.get('tab')
  const tab = resolveTabValue(asked, tabs, first as Tab)
  const change = (changes: Record<string, string | null>, replace = false) =>
    setParameters(withParameters(changes), { replace })
  const name = useEffectEvent(() => change({ tab }, true))
  useEffect(() => {
    if (isActive && asked !== tab) name()
  }, [isActive, asked, tab])

  return {
    tab,
    openTab: (tab: string) => change({ tab }),
    accountId: named || kept,
    openAccount: (id: string) => change({ tab: 'detail', accountId: id, accountIds: null }),
  }
}

/** The days that a link brings, such as those of the statement that it stands in, else those chosen here. */
export function useLedgerDays(usual: (today: Day) => DateRange = ledgerRange) {
  const today = useToday()
  const [parameters, setParameters] = useSearchParams()
  const link: DateRange = { startDate: parameters.get('start_date') ?? '', endDate: parameters.get('end_date') ?? '' }
  const brought = isDay(link.startDate) && isDay(link.endDate) ? `${link.startDate} ${link.endDate}` : ''
  const [{ days, taken }, setChosen] = useState<{ days?: DateRange; taken: string }>({ taken: '' })
  if (brought !== taken) setChosen({ ...(brought ? { days: link } : days && { days }), taken: brought })
  const choose = (days: DateRange) => {
    setChosen({ days, taken: brought })
    // The same link counts again when it is followed again.
    if (brought) setParameters(withParameters({ start_date: null, end_date: null }), { replace: true })
  }
  // Until somebody chooses days, they move on with the calendar.
  return { today, days: days ?? usual(today), choose }
}
