import { and, eq, isNotNull, ne, sql } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import { companysFirstWages, lockEmployees, recalculateYear } from '../tax-year/index.ts'
import { usualDelay } from './payment.ts'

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

/** Drafts expect to be paid as late as the last wages were. */
async function moveDrafts(db: Db, delay: number): Promise<void> {
  const { period, taxMonth, status } = payrollRecords
  const expected = sql`to_char((${period} || '-01')::date + make_interval(months => ${delay}::int), 'YYYY-MM')`
  await db
    .update(payrollRecords)
    .set({ taxMonth: expected })
    .where(and(eq(status, 'draft'), ne(taxMonth, expected)))
}

interface Wages {
  employeeIds: readonly string[]
  period: string
  /** Then others expect to be paid as late as these. */
  arePaid?: boolean
}

/** Changes wages of these people for a month, and works out anew whatever tax rests on them. */
export async function changeWages<Result>(
  db: Db,
  { employeeIds, period, arePaid = false }: Wages,
  now: Date,
  work: () => Promise<Result>,
): Promise<Result> {
  await hold(db, 'wages')
  const [first, delay] = [await companysFirstWages(db), await usualDelay(db)]
  // Since the company's first wages everybody's 5,000 are counted, so a change of them concerns all.
  const mayConcernAll = arePaid || !first || period <= first.taxMonth
  await lockEmployees(db, mayConcernAll ? [...employeeIds, ...(await everybodyWithDrafts(db))] : employeeIds)
  const result = await work()
  const delayNow = await usualDelay(db)
  if (delayNow !== delay) await moveDrafts(db, delayNow)
  const firstNow = await companysFirstWages(db)
  const isSame = delayNow === delay && firstNow?.taxMonth === first?.taxMonth && firstNow?.period === first?.period
  await recalculateYear(db, isSame ? employeeIds : await everybodyWithDrafts(db), yearOf(period), now)
  return result
}
