import { and, desc, eq, inArray } from 'drizzle-orm'
import { type FilingPeriod, returnPeriodOf } from '#domain/tax/calendar/due.ts'
import type { TaxFilingFormType } from '#domain/tax/returns/forms.ts'
import type { Db } from '../../core/database/database.ts'
import { taxFilingForms } from '../tables.ts'

interface Filed {
  /** What the filing consists of. */
  types: readonly TaxFilingFormType[]
  period: FilingPeriod
}

function ofPeriod({ types, period }: Filed, status: 'confirmed' | 'filed') {
  const { year, kind, number } = returnPeriodOf(period)
  return and(
    inArray(taxFilingForms.formType, [...types]),
    eq(taxFilingForms.fiscalYear, year),
    eq(taxFilingForms.periodType, kind),
    eq(taxFilingForms.periodNumber, number),
    eq(taxFilingForms.status, status),
  )
}

/** The period's confirmed return has gone to the authority. Of several, the last one is what was filed. */
export async function markFiled(db: Db, filed: Filed): Promise<void> {
  const [last] = await db
    .select({ id: taxFilingForms.id })
    .from(taxFilingForms)
    .where(ofPeriod(filed, 'confirmed'))
    .orderBy(desc(taxFilingForms.confirmedAt))
    .limit(1)
  if (last) await db.update(taxFilingForms).set({ status: 'filed' }).where(eq(taxFilingForms.id, last.id))
}

/** It hasn't after all. */
export const takeBackFiling = (db: Db, filed: Filed) =>
  db.update(taxFilingForms).set({ status: 'confirmed' }).where(ofPeriod(filed, 'filed'))
