/*
 * Finds the returns that a given return builds on and that should have been confirmed but aren't.
 * The stored forms, the start of the books and the taxpayer's history are read once; the function
 * handed back then works from memory, so it can be asked about many forms but doesn't see later
 * changes.
 */
import { min } from 'drizzle-orm'
import { addDays } from '#domain/dates.ts'
import type { KeptPeriod } from '#domain/tax/returns/api.ts'
import { returnKinds } from '#domain/tax/returns/kinds.ts'
import { daysOf, periodsBehind, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { accountDaySums } from '../../ledgers/tables.ts'
import type { MainlandCompany } from '../company.ts'
import { taxFilingForms } from '../tables.ts'
import { midYearTakeover, restsOnOldBooks } from './late-start.ts'
import { othersReturns } from './types.ts'

const keyOf = ({ form_type, fiscal_year, period_number }: ReturnPeriod) =>
  `${form_type} ${fiscal_year} ${period_number}`

/** Tells of a return which ones it rests on without their having been confirmed, as far as the books go back. */
export async function unconfirmedBehind(
  db: Db,
  company: MainlandCompany,
): Promise<(form: ReturnPeriod) => KeptPeriod[]> {
  const { formType, fiscalYear, periodNumber, status } = taxFilingForms
  const made = await db
    .selectDistinct({ form_type: formType, fiscal_year: fiscalYear, period_number: periodNumber, status })
    .from(taxFilingForms)
  const drafts = new Set(made.filter((one) => one.status === 'draft').map(keyOf))
  // A period can be in both sets if it has several forms. Being confirmed wins, as the filter
  // below looks at that first.
  const confirmed = new Set(made.filter((one) => one.status !== 'draft').map(keyOf))
  const [books] = await db.select({ begin: min(accountDaySums.day) }).from(accountDaySums)
  const oldBooksEnd = await midYearTakeover(db)
  // If old books ended on 2026-08-31, the new ones begin on 2026-09-01. Without old books or any
  // sums begin is missing, and only drafts can be expected.
  const begin = oldBooksEnd ? addDays(oldBooksEnd, 1) : books?.begin
  const isOthers = await othersReturns(db, company)
  const isExpected = (period: ReturnPeriod) => {
    // Compares with the last day, so the period in which the books begin counts too.
    const isSinceBegin = !!begin && begin <= daysOf(period).end
    // What was paid from old books is told in the first return after them.
    const isDraft = drafts.has(keyOf(period)) && (isSinceBegin || !restsOnOldBooks(period, oldBooksEnd))
    return isDraft || (isSinceBegin && !isOthers(period))
  }
  return (form) =>
    periodsBehind(form)
      .filter((period) => !confirmed.has(keyOf(period)) && isExpected(period))
      .map((period) => ({ ...period, period_type: returnKinds[period.form_type].period }))
}
