import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import { type Day, monthNumberOf, yearOf } from '#domain/dates.ts'
import type { TaxFilingFormType } from '#domain/tax/returns/forms.ts'
import type { Db } from '../../core/database.ts'
import { taxFilingForms } from '../tables.ts'

interface Filed {
  /** What the filing consists of. */
  types: readonly TaxFilingFormType[]
  /** The last day of the period. */
  end: Day
}

const lastMonth = sql`${taxFilingForms.periodNumber} * case ${taxFilingForms.periodType} when 'quarterly' then 3 else 1 end`

const ofPeriod = ({ types, end }: Filed, status: 'confirmed' | 'filed') =>
  and(
    inArray(taxFilingForms.formType, [...types]),
    eq(taxFilingForms.fiscalYear, yearOf(end)),
    eq(lastMonth, monthNumberOf(end)),
    eq(taxFilingForms.status, status),
  )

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
