import { addDays, type Day } from '../../dates.ts'

/** After a contract has renewed itself, its end is the old one, and nothing tells of the next notice period. */
export const afterRenewal = -1

export interface Term {
  expiryDate: Day | null
  autoRenewal: boolean
  renewalNoticeDays: number
  alertDays: readonly number[]
}

/** How many days before a contract's end people hear of it. */
export const reminderDaysOf = ({ alertDays, autoRenewal, renewalNoticeDays }: Term): number[] => [
  ...new Set([...alertDays, ...(autoRenewal ? [renewalNoticeDays, afterRenewal] : [])]),
]

export interface EndReminder {
  daysBefore: number
  remindOn: Day
}

/**
 * On which days people hear of a contract's end. Where all of them passed before the contract was there, the last one
 * is made up for today.
 */
export function endRemindersOf(expiryDate: Day, days: readonly number[], today: Day): EndReminder[] {
  const ahead = [...new Set(days)]
    .map((daysBefore) => ({ daysBefore, remindOn: addDays(expiryDate, -daysBefore) }))
    .filter(({ remindOn }) => remindOn >= today)
  const beforeEnd = days.filter((count) => count >= 0)
  const isMissed = expiryDate >= today && beforeEnd.length > 0 && !ahead.some(({ remindOn }) => remindOn <= expiryDate)
  return isMissed ? [{ daysBefore: Math.min(...beforeEnd), remindOn: today }, ...ahead] : ahead
}

const paymentNotice = 3

/** On which day people hear of a payment; of one that is due sooner, today. Of a late one nobody is told ahead. */
export function paymentReminderOn(dueDate: Day, today: Day): Day | undefined {
  if (dueDate < today) return undefined
  const ahead = addDays(dueDate, -paymentNotice)
  return ahead < today ? today : ahead
}

export interface Deadline {
  /** Which of its source's deadlines it is. */
  kind: string
  title: string
  dueDate: Day
}

/** What is still to be done about a contract's end, and by when. */
export function contractDeadlines({ title, ...term }: Term & { title: string }, today: Day): Deadline[] {
  const { expiryDate, autoRenewal, renewalNoticeDays } = term
  if (!expiryDate) return []
  const ahead = autoRenewal
    ? {
        kind: 'renewal_notice',
        title: `不再续约请先通知对方：${title}`,
        dueDate: addDays(expiryDate, -renewalNoticeDays),
      }
    : { kind: 'end', title: `合同到期：${title}`, dueDate: expiryDate }
  const renewedOn = addDays(expiryDate, 1)
  const newEnd = { kind: 'new_end', title: `合同已自动续约，请填写新的到期日：${title}` }
  return [
    ...(ahead.dueDate >= today ? [ahead] : []),
    // Also of one that renewed itself long ago: without its new end nobody hears of the next notice period.
    ...(autoRenewal ? [{ ...newEnd, dueDate: renewedOn < today ? today : renewedOn }] : []),
  ]
}
