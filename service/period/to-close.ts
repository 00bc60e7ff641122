import type { Db } from '../core/database/database.ts'
import { type Calendar, type PeriodRow, readCalendar } from './calendar.ts'
import { closing } from './participants.ts'
import { books } from './tables.ts'

/**
 * The smallest periods that are still to be closed, the oldest first, those to come included. What lies before the first
 * records has nothing to close: a company whose books begin in June needn't close its January.
 */
export async function periodsToClose(db: Db, now: Date, known?: Calendar): Promise<PeriodRow[]> {
  const { today, smallest } = known ?? (await readCalendar(db, now))
  const [[begun], recorded = today] = await Promise.all([db.select().from(books), closing.firstDay(db)])
  const first = [recorded, today].sort()[0] ?? today
  return smallest.filter(
    ({ status, endDate }) =>
      (status === 'open' || status === 'future') && endDate >= first && (!begun || endDate > begun.openingDate),
  )
}

/** The one whose turn it is: the oldest that has begun. */
export const periodToClose = async (db: Db, now: Date, known?: Calendar): Promise<PeriodRow | undefined> =>
  (await periodsToClose(db, now, known)).find(({ status }) => status === 'open')
