import { eq } from 'drizzle-orm'
import type { Db } from '../../core/database.ts'
import { lockEmployees } from '../staff/index.ts'
import { payrollRecords } from '../tables.ts'
import { companysFirstMonth } from './read-years.ts'
import { recalculateYear } from './recalculate-year.ts'

async function everybodyWithDrafts(db: Db): Promise<string[]> {
  const rows = await db
    .selectDistinct({ id: payrollRecords.employeeId })
    .from(payrollRecords)
    .where(eq(payrollRecords.status, 'draft'))
  return rows.map(({ id }) => id)
}

/** Changes wages of these people in a month, and works out anew whatever tax rests on them. */
export async function changeWages<Result>(
  db: Db,
  { employeeIds, period }: { employeeIds: readonly string[]; period: string },
  now: Date,
  work: () => Promise<Result>,
): Promise<Result> {
  await lockEmployees(db, employeeIds)
  const before = await companysFirstMonth(db)
  const result = await work()
  // Since that month everybody's 5,000 are counted.
  const hasMoved = before !== (await companysFirstMonth(db))
  await recalculateYear(db, hasMoved ? await everybodyWithDrafts(db) : employeeIds, Number(period.slice(0, 4)), now)
  return result
}
