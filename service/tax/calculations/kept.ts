/*
 * Stores tax calculations and reads the newest of them back as the snake_case records of the API.
 */
import { desc } from 'drizzle-orm'
import type { TaxCalculationRecord } from '#domain/tax/calculations/api.ts'
import type { Db } from '../../core/database.ts'
import { newId } from '../../core/ids.ts'
import { taxCalculations } from '../tables.ts'

const mostShown = 200

export async function keepCalculation(
  db: Db,
  calculation: Omit<typeof taxCalculations.$inferInsert, 'id'>,
): Promise<string> {
  // Made here, so that it can be answered without reading the row back.
  const id = newId()
  await db.insert(taxCalculations).values({ ...calculation, id })
  return id
}

export async function newestCalculations(db: Db): Promise<TaxCalculationRecord[]> {
  // Rows of the same time are ordered by id, so that the cut at the limit falls on the same rows
  // each time.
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
