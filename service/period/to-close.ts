import { asc } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { smallestPeriods } from '#domain/period/periods.ts'
import { companyDay } from '../core/company-day.ts'
import type { Db } from '../core/database.ts'
import { workspaces } from '../core/tables.ts'
import { type PeriodRow, statusOn } from './status.ts'
import { accountingPeriods, books } from './tables.ts'

type FirstDay = (db: Db) => Promise<Day | undefined>
const firstDays: FirstDay[] = []

/** An area whose records need closing says on which day they begin. */
export const recordsBegin = (firstDay: FirstDay): void => {
  firstDays.push(firstDay)
}

/**
 * The smallest periods that are still to be closed, the oldest first, those to come included. What lies before the first
 * records has nothing to close: a company whose books begin in June needn't close its January.
 */
export async function periodsToClose(db: Db, now: Date): Promise<PeriodRow[]> {
  const today = await companyDay(db, now)
  const rows = await db.select().from(accountingPeriods).orderBy(asc(accountingPeriods.startDate))
  const [company] = await db.select({ taxpayerType: workspaces.taxpayerType }).from(workspaces)
  const [begun] = await db.select().from(books)
  let first = today
  for (const firstDay of firstDays) {
    const day = await firstDay(db)
    if (day && day < first) first = day
  }
  return smallestPeriods(rows, company?.taxpayerType)
    .map((row) => ({ ...row, status: statusOn(row, today) }))
    .filter(
      ({ status, endDate }) =>
        (status === 'open' || status === 'future') && endDate >= first && (!begun || endDate > begun.openingDate),
    )
}

/** The one whose turn it is: the oldest that has begun. */
export const periodToClose = async (db: Db, now: Date): Promise<PeriodRow | undefined> =>
  (await periodsToClose(db, now)).find(({ status }) => status === 'open')
