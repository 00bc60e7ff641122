import { and, asc, eq, inArray, lt, ne } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import { employees, payrollRecords } from '../tables.ts'

/**
 * Who was paid elsewhere in this year before the company's first wages here, as far as nobody has told how much: their tax
 * would begin anew, and be too low.
 */
export async function withoutOpening(
  db: Db,
  employeeIds: readonly string[],
  { period, taxMonth }: { period: string; taxMonth: string },
): Promise<string[]> {
  if (taxMonth.endsWith('-01')) return []
  const [other] = await db
    .select({ id: payrollRecords.id })
    .from(payrollRecords)
    .where(and(eq(payrollRecords.status, 'posted'), ne(payrollRecords.period, period)))
    .limit(1)
  if (other) return []
  const { id, name, hireDate, openingCumulativeTaxable, openingCumulativeTax } = employees
  const rows = await db
    .select({ name })
    .from(employees)
    .where(
      and(
        inArray(id, [...employeeIds]),
        lt(hireDate, `${period}-01`),
        eq(openingCumulativeTaxable, 0n),
        eq(openingCumulativeTax, 0n),
      ),
    )
    .orderBy(asc(name))
  return rows.map((employee) => employee.name)
}
