/** Accounting days are calendar dates as text, "2026-03-31". */
export type Day = string

const mainlandOffset = 8 * 3600 * 1000
const newYorkDay = new Intl.DateTimeFormat('en-US', {
  timeZone: 'America/New_York',
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
})

/** Which day it is where the company is at home, for everybody who keeps its books: in New York, or at UTC+8. */
export function accountingDay(now: Date, jurisdiction?: string): Day {
  if (jurisdiction !== 'US') return new Date(now.getTime() + mainlandOffset).toISOString().slice(0, 10)
  const parts = newYorkDay.formatToParts(now)
  return (['year', 'month', 'day'] as const).map((name) => parts.find(({ type }) => type === name)?.value).join('-')
}

/** The moment at which the mainland's clocks show this hour of the day. */
export const momentOf = (day: Day, hour = 0): Date =>
  new Date(Date.parse(`${day}T00:00:00Z`) + hour * 3_600_000 - mainlandOffset)

/** "2026-03" */
export const monthOf = (day: Day): string => day.slice(0, 7)

export const yearOf = (day: Day): number => Number(day.slice(0, 4))
/** From 1 to 12. */
export const monthNumberOf = (day: Day): number => Number(day.slice(5, 7))
export const firstDayOf = (year: number, month: number): Day =>
  `${String(year).padStart(4, '0')}-${String(month).padStart(2, '0')}-01`

export function isDay(text: string): boolean {
  // The calendar has no year 0, and the database refuses it.
  if (!/^(?!0000)\d{4}-\d{2}-\d{2}$/.test(text)) return false
  const date = new Date(`${text}T00:00:00Z`)
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text)
}

/** What people write as a day: "2026/1/5", "20260105" and "２０２６．１．５" too. */
export function readDay(text: string): Day | undefined {
  const plain = text.normalize('NFKC').trim()
  const [, year, month = '', date = ''] =
    /^(\d{4})\D(\d{1,2})\D(\d{1,2})日?$/.exec(plain) ?? /^(\d{4})(\d{2})(\d{2})$/.exec(plain) ?? []
  const day = `${year}-${month.padStart(2, '0')}-${date.padStart(2, '0')}`
  return isDay(day) ? day : undefined
}

export const firstOfYear = (day: Day): Day => firstDayOf(yearOf(day), 1)

/** What people write as a month: "2026-3", "202603" and "2026年3月" too. */
export function readMonth(text: string): string | undefined {
  const plain = text.normalize('NFKC').trim()
  const [, year, month = ''] = /^(\d{4})\D?(\d{1,2})月?$/.exec(plain) ?? []
  const day = `${year}-${month.padStart(2, '0')}-01`
  return isDay(day) ? monthOf(day) : undefined
}

export const firstOfMonth = (day: Day): Day => `${monthOf(day)}-01`

export function lastOfMonth(day: Day): Day {
  const [year = 0, month = 1] = day.split('-').map(Number)
  return new Date(Date.UTC(year, month, 0)).toISOString().slice(0, 10)
}

export const addDays = (day: Day, days: number): Day =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10)

/** How many months have days from one to the other. */
export const monthsIn = (start: Day, end: Day): number =>
  (yearOf(end) - yearOf(start)) * 12 + monthNumberOf(end) - monthNumberOf(start) + 1

/** The months from one to the other, both included: "2026-11", "2026-12", "2027-01". */
export function monthsBetween(first: string, last: string): string[] {
  const start = yearOf(first) * 12 + monthNumberOf(first) - 1
  return Array.from({ length: Math.max(0, monthsIn(first, last)) }, (_, place) =>
    monthOf(firstDayOf(Math.floor((start + place) / 12), ((start + place) % 12) + 1)),
  )
}

/** Below zero where the other day comes first. */
export const daysBetween = (from: Day, to: Day): number => (Date.parse(to) - Date.parse(from)) / 86_400_000

/** The same day of another month, or that month's last day where it is shorter. */
export function addMonths(day: Day, months: number): Day {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  const last = lastOfMonth(new Date(Date.UTC(year, month - 1 + months, 1)).toISOString().slice(0, 10))
  return `${last.slice(0, 8)}${String(Math.min(date, Number(last.slice(8)))).padStart(2, '0')}`
}

export type DateLike = Date | string | number | null | undefined

/** A text without a time is a calendar date and the same everywhere; an instant is told as the reader's clock does. */
function partsOf(value: DateLike): Record<string, number> | undefined {
  if (value === null || value === undefined || value === '') return undefined
  const isCalendarDay = typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value)
  if (isCalendarDay && !isDay(value)) return undefined
  const date = new Date(isCalendarDay ? `${value}T00:00:00` : value)
  if (Number.isNaN(date.getTime())) return undefined
  return {
    y: date.getFullYear(),
    M: date.getMonth() + 1,
    d: date.getDate(),
    H: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
  }
}

/** Writes a date by a pattern such as "yyyy年M月d日" or "MM-dd HH:mm"; a letter that stands alone adds no zero. */
export function formatDateValue(value: DateLike, pattern = 'yyyy-MM-dd', fallback = '--'): string {
  const parts = partsOf(value)
  if (!parts) return fallback
  return pattern.replace(/yyyy|MM?|dd?|HH|mm|ss/g, (name) => String(parts[name.charAt(0)]).padStart(name.length, '0'))
}
