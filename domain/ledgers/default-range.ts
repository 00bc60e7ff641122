import type { DateRange } from '../date-presets.ts'
import type { Day } from '../dates.ts'

/** The last month up to today. Where the month before lacks the day, its excess carries on: 31 March has 3 March. */
export function ledgerRange(today: Day): DateRange {
  const [year = 0, month = 1, date = 1] = today.split('-').map(Number)
  return { startDate: new Date(Date.UTC(year, month - 2, date)).toISOString().slice(0, 10), endDate: today }
}
