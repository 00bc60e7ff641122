import { accountingDay, addDays, momentOf } from '#domain/dates.ts'

const [morning, evening] = [8, 20]

/** Now, or at eight in the morning: nobody is woken for a deadline. */
export function nextDaytime(now: Date): Date {
  const today = accountingDay(now)
  const [begin, end] = [momentOf(today, morning), momentOf(today, evening)]
  if (now < begin) return begin
  return now < end ? now : momentOf(addDays(today, 1), morning)
}
