import { type DateRange, presetDateRange, presetOf } from '../date-presets.ts'
import type { Day } from '../dates.ts'

/** The days that somebody chose for a ledger, and when. */
export interface ChosenDays {
  days: DateRange
  on: Day
}

/** What every ledger opens with: the days chosen last, of which "近三月" moves on with the calendar, else this month. */
export function ledgerRange(today: Day, last?: ChosenDays): DateRange {
  if (!last) return presetDateRange('this_month', today)
  const preset = presetOf(last.days, last.on)
  return preset === 'custom' ? last.days : presetDateRange(preset, today)
}
