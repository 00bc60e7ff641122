/*
 * Finds the employees for whom the whole yearly allowance counts from January. One query keeps
 * those with twelve distinct months and gross wages within the allowance; a second adds their
 * posted annual bonuses, which may still lift them above it. The sums arrive as text and are
 * compared as bigint.
 */
import { and, between, eq, gt, or, sql } from 'drizzle-orm'
import { yearlyAllowance } from '#domain/payroll/wage-law.ts'
import type { Db } from '../../core/database/database.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import { counts, idIn, monthPaid, type Paying } from './paying.ts'

/**
 * Who was paid here in every month of the year before, or for every one, and no more than the allowance: they are given
 * all of it in January.
 */
export async function havingWholeAllowance(
  db: Db,
  employeeIds: readonly string[],
  year: number,
  paying?: Paying,
): Promise<ReadonlySet<string>> {
  const allowance = yearlyAllowance(`${year}-01`)
  const lastYear = [`${year - 1}-01`, `${year - 1}-12`] as const
  const month = monthPaid(paying)
  const { period, status, grossSalary, employeeId } = payrollRecords
  const isPaid = and(between(month, ...lastYear), eq(status, 'posted'))
  // A December wage paid in January leaves eleven months by payment but twelve by period, which is
  // enough. Its amount stays out of the sum, which takes isPaid alone.
  const isPaidLater = and(between(period, ...lastYear), gt(month, lastYear[1]))
  // Without coalesce, somebody whose wages were all paid later would have a null sum and drop out.
  const wages = await db
    .select({ id: employeeId, gross: sql<string>`coalesce(sum(${grossSalary}) filter (where ${isPaid}), 0)` })
    .from(payrollRecords)
    .where(and(idIn(employeeId, employeeIds), counts(paying), or(isPaid, isPaidLater)))
    .groupBy(employeeId)
    .having(sql`12 in (count(distinct ${month}) filter (where ${isPaid}),
        count(distinct ${period}) filter (where ${between(period, ...lastYear)}))
      and coalesce(sum(${grossSalary}) filter (where ${isPaid}), 0) <= ${allowance}`)
  if (wages.length === 0) return new Set()
  const bonuses = await db
    .select({ id: withheldIncome.employeeId, gross: sql<string>`sum(${withheldIncome.grossAmount})` })
    .from(withheldIncome)
    .where(
      and(
        idIn(withheldIncome.employeeId, employeeIds),
        between(withheldIncome.period, ...lastYear),
        eq(withheldIncome.kind, 'annual_bonus'),
        eq(withheldIncome.status, 'posted'),
      ),
    )
    .groupBy(withheldIncome.employeeId)
  const bonusOf = new Map(bonuses.map(({ id, gross }) => [id, BigInt(gross)]))
  // Wages of 55,000 pass the query, but with a bonus of 6,000 they drop out here if the allowance
  // is 60,000.
  const little = wages.filter(({ id, gross }) => BigInt(gross) + (bonusOf.get(id) ?? 0n) <= allowance)
  return new Set(little.map(({ id }) => id))
}
