import { min } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import { beginsInMidYear } from '#domain/ledgers/opening.ts'
import type { KeptPeriod } from '#domain/tax/returns/api.ts'
import { returnKinds } from '#domain/tax/returns/kinds.ts'
import { daysOf, periodsBehind, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { accountDaySums } from '../../ledgers/tables.ts'
import { books as openings } from '../../period/tables.ts'
import type { MainlandCompany } from '../company.ts'
import { taxFilingForms } from '../tables.ts'
import { othersReturns } from './types.ts'

const keyOf = ({ form_type, fiscal_year, period_number }: ReturnPeriod) =>
  `${form_type} ${fiscal_year} ${period_number}`

/**
 * Tells of a return which ones it rests on without their having been confirmed, as far as the books go back, or those
 * from which they were taken over in mid-year.
 */
export async function unconfirmedBehind(
  db: Db,
  company: MainlandCompany,
): Promise<(form: ReturnPeriod) => KeptPeriod[]> {
  const { formType, fiscalYear, periodNumber, status } = taxFilingForms
  const made = await db
    .selectDistinct({ form_type: formType, fiscal_year: fiscalYear, period_number: periodNumber, status })
    .from(taxFilingForms)
  const drafts = new Set(made.filter((one) => one.status === 'draft').map(keyOf))
  const confirmed = new Set(made.filter((one) => one.status !== 'draft').map(keyOf))
  const [books] = await db.select({ begin: min(accountDaySums.day) }).from(accountDaySums)
  const [taken] = await db.select({ over: openings.openingDate }).from(openings)
  const isOthers = await othersReturns(db, company)
  // What old books earned since January counts along, so what was paid on it does too.
  const isOfOldBooks = ({ form_type: type, fiscal_year: year }: ReturnPeriod) =>
    taken !== undefined &&
    returnKinds[type].restsOn?.since === 'January' &&
    yearOf(taken.over) === year &&
    beginsInMidYear(taken.over)
  const isExpected = (period: ReturnPeriod) =>
    drafts.has(keyOf(period)) ||
    (((books?.begin && books.begin <= daysOf(period).end) || isOfOldBooks(period)) && !isOthers(period))
  return (form) =>
    periodsBehind(form)
      .filter((period) => !confirmed.has(keyOf(period)) && isExpected(period))
      .map((period) => ({ ...period, period_type: returnKinds[period.form_type].period }))
}
