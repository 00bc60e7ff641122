/*
 * Works out what each given employee may deduct in the months of a year. Two sources are joined
 * per person and handed to `deductionsOfYear`: the monthly amount on the employee's own row, and
 * the entries kept in `taxDeductions`.
 */
import { inArray } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
import { type DeductionsOfYear, deductionsOfYear } from '#domain/payroll/deductions/in-force.ts'
import type { Db } from '../../core/database/database.ts'
import { employees, taxDeductions } from '../tables.ts'
import { keptDeduction } from './kept-deduction.ts'

/** By employee, what family, home and study deduct in each month of a year, as it is known today. */
export async function deductionsInForce(
  db: Db,
  employeeIds: readonly string[],
  year: number,
): Promise<ReadonlyMap<string, DeductionsOfYear>> {
  // Spares both queries; the staff list passes no ids for readers without a right to pay.
  if (employeeIds.length === 0) return new Map()
  const ids = [...employeeIds]
  const people = await db
    .select({ id: employees.id, registered: employees.monthlySpecialDeduction })
    .from(employees)
    .where(inArray(employees.id, ids))
  const rows = await db.select().from(taxDeductions).where(inArray(taxDeductions.employeeId, ids))
  const kept = groupBy(rows, ({ employeeId }) => employeeId)
  // Built from the people, not from the entries, so somebody without any still gets a result from
  // the registered amount.
  return new Map(
    people.map(({ id, registered }) => [
      id,
      deductionsOfYear(year, (kept.get(id) ?? []).map(keptDeduction), registered),
    ]),
  )
}
