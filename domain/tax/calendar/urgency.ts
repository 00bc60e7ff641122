import { type Day, daysBetween } from '../../dates.ts'

/** How near a deadline is, in the words and colours of every list that shows one. */
const bands = {
  overdue: { label: '已过期', tone: 'destructive' },
  urgent: { label: '紧急', tone: 'warning' },
  soon: { label: '即将到期', tone: 'warning' },
  later: { label: '充裕', tone: 'success' },
} as const
type DeadlineBand = keyof typeof bands

const bandOf = (days: number): DeadlineBand => {
  if (days < 0) return 'overdue'
  if (days <= 3) return 'urgent'
  return days <= 7 ? 'soon' : 'later'
}

export function dueUrgency(dueDate: Day, today: Day) {
  const days = daysBetween(today, dueDate)
  const band = bandOf(days)
  return { days, band, ...bands[band] }
}

export const daysLeftText = (days: number): string => (days < 0 ? `已过 ${-days} 天` : `还剩 ${days} 天`)
