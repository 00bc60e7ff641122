import { addDays, addMonths, type Day, monthsIn } from '../../dates.ts'

/** The last day of so many months; a month without such a day ends with its last one. */
export function endAfter(start: Day, months: number): Day {
  const same = addMonths(start, months)
  return same.endsWith(start.slice(8)) ? addDays(same, -1) : same
}

/** How many whole months a contract runs, its last day included: the whole of 2026 is twelve. */
export function wholeMonths(start: Day, end: Day): number {
  const most = monthsIn(start, end)
  return [most, most - 1, most - 2].find((months) => months > 0 && endAfter(start, months) <= end) ?? 0
}

/** How long somebody may be on probation, by the months of the contract. One without an end has none to count. */
export function probationCapMonths(months?: number): number {
  if (months === undefined || months >= 36) return 6
  if (months >= 12) return 2
  return months >= 3 ? 1 : 0
}
