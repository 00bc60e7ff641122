import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { useLastChoice } from '#client/core/workspace/last-choice.ts'
import { type DateRange, DateRangePresets, presetDateRange, presetOf } from '#domain/date-presets.ts'

const offered = DateRangePresets.flatMap(({ value }) => (value === 'custom' ? [] : [value]))

/** The range that was chosen last, up to today: the past year at first. Typed days hold while the page is open. */
export function useLastPeriod(page: string): [days: DateRange, choose: (days: DateRange) => void] {
  const today = useToday()
  const [last, keep] = useLastChoice(`period_${page}`, offered, 'last_year')
  const [chosen, setChosen] = useState<DateRange>()
  const choose = (days: DateRange) => {
    setChosen(days)
    const preset = presetOf(days, today)
    if (preset !== 'custom') keep(preset)
  }
  return [chosen ?? presetDateRange(last, today), choose]
}
