/*
 * Writes finished tax calculations into the history and reads the newest of them back. A
 * calculator hands over its result together with the row to keep; saving adds the id, the user and
 * the time of the call, and names the same id to the call's record.
 */
import { desc } from 'drizzle-orm'
import type { TaxCalculationRecord, taxCalculationsApi } from '#domain/tax/calculations/api.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { taxCalculations } from '../tables.ts'

const mostShown = 200

type Call = Pick<CallOf<typeof taxCalculationsApi.vat>, 'db' | 'user' | 'now' | 'record'>

/** What was worked out, and how the history keeps it. */
export interface Calculated<Result> {
  result: Result
  calculation: Omit<typeof taxCalculations.$inferInsert, 'id' | 'createdBy' | 'createdAt'>
}

/** For the history, and with what is to be paid for the log. */
export async function keepCalculation(
  { db, user, now, record }: Call,
  { calculation }: Calculated<unknown>,
  payable: object,
): Promise<void> {
  const id = newId()
  // The spread comes first, so that id, user and time are those of this call whatever the
  // calculation holds.
  await db.insert(taxCalculations).values({ ...calculation, id, createdBy: user.id, createdAt: now })
  record({ action: 'create', entityType: 'tax_calculation', entityId: id, newValues: { ...payable } })
}

export async function newestCalculations(db: Db): Promise<TaxCalculationRecord[]> {
  // The id decides between rows of the same time, which keeps the order and the cut at the limit
  // stable.
  const rows = await db
    .select()
    .from(taxCalculations)
    .orderBy(desc(taxCalculations.createdAt), desc(taxCalculations.id))
    .limit(mostShown)
  return rows.map(({ id, taxType, taxpayerType, status, taxYear, taxMonth, taxQuarter, result, createdAt }) => ({
    id,
    tax_type: taxType,
    taxpayer_type: taxpayerType,
    status,
    tax_year: taxYear,
    tax_month: taxMonth,
    tax_quarter: taxQuarter,
    calculation_result: result,
    created_at: createdAt.toISOString(),
  }))
}
