import { type Day, daysBetween, isDay } from '../../dates.ts'

const oneDay = 86_400_000

/** A day counts by the calendar, a moment with an hour by what is left until then. */
const daysUntil = (moment: string, today: Day, now: Date): number =>
  isDay(moment) ? daysBetween(today, moment) : Math.ceil((Date.parse(moment) - now.getTime()) / oneDay)

/** How near a reminder is. */
export function reminderHint(moment: string, today: Day, now: Date): { text: string; isNear: boolean } {
  // A rounded moment of today may be a zero below zero.
  const days = daysUntil(moment, today, now) + 0
  if (days < 0) return { text: `已过 ${-days} 天`, isNear: false }
  return { text: days === 0 ? '今天' : `${days} 天后`, isNear: days <= 7 }
}
