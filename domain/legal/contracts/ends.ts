import { type Day, daysBetween } from '../../dates.ts'
import type { Contract } from './records.ts'

export interface EndHint {
  text: string
  tone: 'near' | 'over'
}

/** What is to be known of a contract's end, if anything. One that renews itself is never over. */
export function endHintOf(
  { expiry_date: end, auto_renewal: renews, status }: Pick<Contract, 'expiry_date' | 'auto_renewal' | 'status'>,
  today: Day,
): EndHint | undefined {
  if (!end || status === 'terminated') return undefined
  const days = daysBetween(today, end)
  if (days >= 0 && days <= 30) return { text: `(${days}天)`, tone: 'near' }
  if (days < 0 && !renews) return { text: `(过期${-days}天)`, tone: 'over' }
  return undefined
}
