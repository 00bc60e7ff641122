import type { Day } from '../../dates.ts'
import type { JurisdictionCode } from '../../jurisdictions/index.ts'
import { dayIn } from '../../table-files/cells.ts'

type Order = 'day' | 'month'

const withYearLast = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})(?=\D|$)/
const yearFirst: Record<Order, string> = { day: '$3-$2-$1', month: '$3-$1-$2' }

/** What stands first in 03/01/2026, where a company's banks write so. */
const homeOrders: Partial<Record<JurisdictionCode, Order>> = { HK: 'day', MO: 'day', US: 'month' }

/**
 * Banks outside the mainland write 13/01/2026, 01/13/2026 or 13 Jan 2026. Where one day of a file shows which, or else
 * where the company is at home, all are turned into 2026-01-13; else they stay as they are, and nobody takes a month for a
 * day.
 */
export function withYearFirst(days: readonly string[], jurisdiction: JurisdictionCode): string[] {
  const inFigures = days.map((day) => monthInFigures(day.trim()))
  const order = orderOf(inFigures, homeOrders[jurisdiction])
  return order ? inFigures.map((day) => day.replace(withYearLast, yearFirst[order])) : inFigures
}

const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']

function monthInFigures(day: string): string {
  const [, before, name = '', after, year] =
    /^(?:(\d{1,2})[ -])?([a-z]{3,9})\.?[ -](?:(\d{1,2}),? )?(\d{4})$/i.exec(day) ?? []
  const month = months.indexOf(name.slice(0, 3).toLowerCase()) + 1
  return month && (before ?? after) ? `${year}-${month}-${before ?? after}` : day
}

function orderOf(days: readonly string[], home: Order | undefined): Order | undefined {
  const parts = days.map((day) => withYearLast.exec(day) ?? [])
  const isDay = (place: 1 | 2) => parts.some((found) => Number(found[place]) > 12)
  if (isDay(1) !== isDay(2)) return isDay(1) ? 'day' : 'month'
  if (isDay(1) || !home) return undefined
  // A few days that would be spread over months were written elsewhere.
  return spanOf(days, home) <= spanOf(days, home === 'day' ? 'month' : 'day') ? home : undefined
}

function spanOf(days: readonly string[], order: Order): number {
  const read = days.map((day) => dayIn(day.replace(withYearLast, yearFirst[order])))
  const sorted = read.filter((day): day is Day => day !== undefined).sort()
  return Date.parse(sorted.at(-1) ?? '') - Date.parse(sorted[0] ?? '')
}
