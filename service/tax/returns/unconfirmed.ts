import { min } from 'drizzle-orm'
import type { KeptPeriod } from '#domain/tax/returns/api.ts'
import { returnKinds } from '#domain/tax/returns/kinds.ts'
import { daysOf, periodsBehind, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { accountDaySums } from '../../ledgers/tables.ts'
import type { MainlandCompany } from '../company.ts'
import { taxFilingForms } from '../tables.ts'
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
  const confirmed = new Set(made.filter((one) => one.status !== 'draft').map(keyOf))
  const [books] = await db.select({ begin: min(accountDaySums.day) }).from(accountDaySums)
  const isOthers = await othersReturns(db, company)
  const isExpected = (period: ReturnPeriod) =>
    drafts.has(keyOf(period)) || (books?.begin && books.begin <= daysOf(period).end && !isOthers(period))
  return (form) =>
    periodsBehind(form)
      .filter((period) => !confirmed.has(keyOf(period)) && isExpected(period))
      .map((period) => ({ ...period, period_type: returnKinds[period.form_type].period }))
}
