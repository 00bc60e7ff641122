const withYearLast = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})(?=\D|$)/

/**
 * Banks outside the mainland write 13/01/2026 or 01/13/2026. Where one day of a file shows which, all are turned into
 * 2026-01-13; else they stay as they are, and nobody takes a month for a day.
 */
export function withYearFirst(days: readonly string[]): string[] {
  const parts = days.map((day) => withYearLast.exec(day.trim()) ?? [])
  const isDay = (place: 1 | 2) => parts.some((found) => Number(found[place]) > 12)
  if (isDay(1) === isDay(2)) return [...days]
  const order = isDay(1) ? '$3-$2-$1' : '$3-$1-$2'
  return days.map((day) => day.trim().replace(withYearLast, order))
}
