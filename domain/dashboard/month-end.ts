import { addDays, type Day, daysBetween, monthOf } from '../dates.ts'

interface Ending {
  end_date: Day
}

/**
 * How many days this month has after today, where the period that covers today ends with it; else null, as for a company
 * that closes by the quarter and is in its first month.
 */
export const monthEnd = (period: Ending | null | undefined, today: Day): number | null =>
  period && monthOf(period.end_date) === monthOf(today) ? daysBetween(today, period.end_date) : null

/** A period that has ended should be closed by the tenth of the next month, before its taxes are due. */
export const isClosingUrgent = (waiting: Ending, today: Day): boolean => today >= addDays(waiting.end_date, 10)
