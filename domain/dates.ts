/** Accounting days are calendar dates as text, "2026-03-31"; which day it is, is settled at UTC+8 for everybody. */
export type Day = string

const mainlandOffset = 8 * 3600 * 1000

export const accountingDay = (now: Date): Day => new Date(now.getTime() + mainlandOffset).toISOString().slice(0, 10)

export const monthOf = (day: Day): string => day.slice(0, 7)

export function isDay(text: string): boolean {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) return false
  const date = new Date(`${text}T00:00:00Z`)
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text)
}

export const firstOfMonth = (day: Day): Day => `${monthOf(day)}-01`

export function lastOfMonth(day: Day): Day {
  const [year = 0, month = 1] = day.split('-').map(Number)
  return new Date(Date.UTC(year, month, 0)).toISOString().slice(0, 10)
}

export const addDays = (day: Day, days: number): Day =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10)
