import { type Day, daysBetween } from '../../dates.ts'

/** How near a deadline is, in the words of every list that shows one. */
const bands = { overdue: '已逾期', urgent: '紧急', soon: '即将到期', later: '充裕' } as const
type DeadlineBand = keyof typeof bands

const bandOf = (days: number): DeadlineBand => {
  if (days < 0) return 'overdue'
  if (days <= 3) return 'urgent'
  return days <= 7 ? 'soon' : 'later'
}

export function dueUrgency(dueDate: Day, today: Day) {
  const days = daysBetween(today, dueDate)
  const band = bandOf(days)
  return { days, band, label: bands[band] }
}

export const daysLeftText = (days: number): string => (days < 0 ? `已过 ${-days} 天` : `还剩 ${days} 天`)
