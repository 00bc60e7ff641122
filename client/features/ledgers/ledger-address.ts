import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useSection } from '#client/shell/tabs/use-section.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { isDay } from '#domain/dates.ts'
import { type ChosenDays, ledgerRange } from '#domain/ledgers/default-range.ts'

/** Which view and which account the address names. An account stays chosen when the address names none. */
export function useLedgerAddress<Tab extends string>(tabs: readonly Tab[]) {
  const { section, open } = useSection(tabs)
  const [parameters, setParameters] = useSearchParams()
  const named = parameters.get('accountId') || parameters.get('accountIds')?.split(',')[0] || ''
  const [kept, setKept] = useState(named)
  if (named && named !== kept) setKept(named)

  return {
    tab: section,
    openTab: open,
    accountId: named || kept,
    openAccount: (id: string) => setParameters(withParameters({ tab: 'detail', accountId: id, accountIds: null })),
  }
}

/** What was chosen last in this window, for each company: the next ledger opens with it. */
const lastChoices = new Map<string, ChosenDays>()

/** The days that a link brings, such as those of the statement that it stands in, else those chosen here. */
export function useLedgerDays() {
  const today = useToday()
  const company = useWorkspaceId()
  const [last] = useState(() => lastChoices.get(company))
  const [parameters, setParameters] = useSearchParams()
  const link: DateRange = { startDate: parameters.get('start_date') ?? '', endDate: parameters.get('end_date') ?? '' }
  const brought = isDay(link.startDate) && isDay(link.endDate) ? `${link.startDate} ${link.endDate}` : ''
  const [{ days, taken }, setChosen] = useState<{ days?: DateRange; taken: string }>({ taken: '' })
  if (brought !== taken) setChosen({ ...(brought ? { days: link } : days && { days }), taken: brought })
  const choose = (days: DateRange) => {
    setChosen({ days, taken: brought })
    if (isDay(days.startDate) && isDay(days.endDate)) lastChoices.set(company, { days, on: today })
    // The same link counts again when it is followed again.
    if (brought) setParameters(withParameters({ start_date: null, end_date: null }), { replace: true })
  }
  // Until somebody chooses days, they move on with the calendar.
  return { today, days: days ?? ledgerRange(today, last), choose }
}
