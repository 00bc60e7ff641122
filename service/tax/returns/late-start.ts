import { addDays, type Day } from '#domain/dates.ts'
import { isBeforeBooks, knowIncomeOf } from '#domain/ledgers/old-books.ts'
import { returnKinds } from '#domain/tax/returns/kinds.ts'
import type { ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks } from '../../ledgers/index.ts'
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
