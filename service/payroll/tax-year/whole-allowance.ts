import { and, between, eq, sql } from 'drizzle-orm'
import { yearlyAllowance } from '#domain/payroll/wage-law.ts'
import type { Db } from '../../core/database/database.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'

/** Who was paid here in every month of the year before, and no more than the allowance: they are given all of it in January. */
export async function havingWholeAllowance(
  db: Db,
  employeeIds: readonly string[],
  year: number,
): Promise<ReadonlySet<string>> {
  const allowance = yearlyAllowance(`${year}-01`)
  const lastYear = [`${year - 1}-01`, `${year - 1}-12`] as const
  const ids = sql`any(${sql.param([...employeeIds])}::uuid[])`
  const wages = await db
    .select({ id: payrollRecords.employeeId, gross: sql<string>`sum(${payrollRecords.grossSalary})` })
    .from(payrollRecords)
    .where(
      and(
        sql`${payrollRecords.employeeId} = ${ids}`,
        between(payrollRecords.period, ...lastYear),
        eq(payrollRecords.status, 'posted'),
      ),
    )
    .groupBy(payrollRecords.employeeId)
    .having(sql`count(distinct ${payrollRecords.period}) = 12 and sum(${payrollRecords.grossSalary}) <= ${allowance}`)
  if (wages.length === 0) return new Set()
  const bonuses = await db
    .select({ id: withheldIncome.employeeId, gross: sql<string>`sum(${withheldIncome.grossAmount})` })
    .from(withheldIncome)
    .where(
      and(
        sql`${withheldIncome.employeeId} = ${ids}`,
        between(withheldIncome.period, ...lastYear),
        eq(withheldIncome.kind, 'annual_bonus'),
        eq(withheldIncome.status, 'posted'),
      ),
    )
    .groupBy(withheldIncome.employeeId)
  const bonusOf = new Map(bonuses.map(({ id, gross }) => [id, BigInt(gross)]))
  const little = wages.filter(({ id, gross }) => BigInt(gross) + (bonusOf.get(id) ?? 0n) <= allowance)
  return new Set(little.map(({ id }) => id))
}
