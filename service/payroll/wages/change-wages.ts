import { and, eq, isNotNull } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import { companysFirstMonth, lockEmployees, recalculateYear } from '../tax-year/index.ts'

async function everybodyWithDrafts(db: Db): Promise<string[]> {
  const wages = await db
    .selectDistinct({ id: payrollRecords.employeeId })
    .from(payrollRecords)
    .where(eq(payrollRecords.status, 'draft'))
  const bonuses = await db
    .selectDistinct({ id: withheldIncome.employeeId })
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, 'annual_bonus'),
        eq(withheldIncome.status, 'draft'),
        isNotNull(withheldIncome.employeeId),
      ),
    )
  return [...wages, ...bonuses].flatMap(({ id }) => id ?? [])
}

/** Changes wages of these people in a month, and works out anew whatever tax rests on them. */
export async function changeWages<Result>(
  db: Db,
  { employeeIds, period }: { employeeIds: readonly string[]; period: string },
  now: Date,
  work: () => Promise<Result>,
): Promise<Result> {
  await hold(db, 'wages')
  const before = await companysFirstMonth(db)
  // Since the company's first wages everybody's 5,000 are counted, so a change of them concerns all.
  const mayMove = before === undefined || period <= before
  await lockEmployees(db, mayMove ? [...employeeIds, ...(await everybodyWithDrafts(db))] : employeeIds)
  const result = await work()
  const hasMoved = before !== (await companysFirstMonth(db))
  await recalculateYear(db, hasMoved ? await everybodyWithDrafts(db) : employeeIds, yearOf(period), now)
  return result
}
