import { addDays, type Day, yearOf } from '#domain/dates.ts'
import { isBeforeBooks, knowIncomeOf } from '#domain/ledgers/old-books.ts'
import { beginsInMidYear } from '#domain/ledgers/opening.ts'
import { returnKinds } from '#domain/tax/returns/kinds.ts'
import type { ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks } from '../../ledgers/index.ts'
import { books as openings } from '../../period/tables.ts'
import type { ReturnDays } from './preparation.ts'

/** On which day the books begin, where a return also has to tell of the time before and nobody has said what it brought. */
export async function lateStart(
  db: Db,
  { form_type: type }: ReturnPeriod,
  { year, start, end }: ReturnDays,
): Promise<Day | undefined> {
  const isOfYear = returnKinds[type].restsOn?.since === 'January'
  const range = { start: isOfYear ? `${year}-01-01` : start, end }
  const books = await readBooks(db, [range])
  const isKnown = isOfYear ? knowIncomeOf(books, range) : !isBeforeBooks(books, range)
  return books.openingDay && !isKnown ? addDays(books.openingDay, 1) : undefined
}

/** The last day of old books, where they ended within a year. */
export async function midYearTakeover(db: Db): Promise<Day | undefined> {
  const [taken] = await db.select({ over: openings.openingDate }).from(openings)
  return taken && beginsInMidYear(taken.over) ? taken.over : undefined
}

/** Whether old books hold a part of what a return adds up since January. */
export const restsOnOldBooks = ({ form_type: type, fiscal_year: year }: ReturnPeriod, lastDay: Day | undefined) =>
  lastDay !== undefined && returnKinds[type].restsOn?.since === 'January' && yearOf(lastDay) === year
