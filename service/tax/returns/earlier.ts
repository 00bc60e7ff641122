/*
 * Looks up what the non-draft returns of earlier periods in the same year say, and reads single
 * amounts from such data in cents.
 */
import { and, asc, eq, lt, ne } from 'drizzle-orm'
import { type Cents, toCents } from '#domain/money.ts'
import { lineOf, type TaxFilingFormData, type TaxFilingFormType } from '#domain/tax/returns/forms.ts'
import type { Db } from '../../core/database/database.ts'
import { taxFilingForms } from '../tables.ts'

/** The confirmed returns of a year's periods before this one, by period. Of several for one period the last counts. */
export async function earlierReturns(
  db: Db,
  formType: TaxFilingFormType,
  { year, before }: { year: number; before: number },
): Promise<Map<number, TaxFilingFormData>> {
  const rows = await db
    .select({ number: taxFilingForms.periodNumber, data: taxFilingForms.formData })
    .from(taxFilingForms)
    .where(
      and(
        eq(taxFilingForms.formType, formType),
        eq(taxFilingForms.fiscalYear, year),
        lt(taxFilingForms.periodNumber, before),
        ne(taxFilingForms.status, 'draft'),
      ),
    )
    .orderBy(asc(taxFilingForms.confirmedAt))
  // A later entry replaces an earlier one with the same number, so the order by confirmedAt
  // decides which return counts. If period 2 was confirmed in April and again in May, May's data
  // stays.
  return new Map(rows.map(({ number, data }) => [number, data]))
}

export const amountIn = (data: TaxFilingFormData, line: string): Cents => toCents(lineOf(data, line))
