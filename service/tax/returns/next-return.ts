import { and, asc, desc, eq, gt, ne, or } from 'drizzle-orm'
import type { TaxFilingFormType } from '#domain/tax/returns/forms.ts'
import type { ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { taxFilingForms } from '../tables.ts'

/** The returns that go on from one of a type: with its credit, or with what it has prepaid. */
const goingOn: Readonly<Partial<Record<TaxFilingFormType, TaxFilingFormType>>> = {
  vat_general: 'vat_general',
  cit_quarterly: 'cit_annual',
}

/** The earliest confirmed return that was made from this one; of several for its period, the last that was confirmed. */
export async function nextConfirmed(
  db: Db,
  { form_type: type, fiscal_year: year, period_number: number }: ReturnPeriod,
) {
  const last = goingOn[type]
  if (!last) return undefined
  const { formType, fiscalYear, periodNumber, status, confirmedAt } = taxFilingForms
  const isLater = and(eq(formType, type), eq(fiscalYear, year), gt(periodNumber, number))
  const isLast =
    last === type
      ? and(eq(formType, type), eq(fiscalYear, year + 1), eq(periodNumber, 1))
      : and(eq(formType, last), eq(fiscalYear, year))
  const [next] = await db
    .select()
    .from(taxFilingForms)
    .where(and(ne(status, 'draft'), or(isLater, isLast)))
    .orderBy(asc(fiscalYear), asc(periodNumber), desc(confirmedAt))
    .limit(1)
  return next
}
