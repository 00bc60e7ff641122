/*
 * Turns the posted income of one month into one common shape, whether it comes from payroll
 * records or from the register of withheld income. `readDeclared` runs a query for each source and
 * maps the rows: wages through `ofStaff`, the rest through `declaredOf`, which falls back on the
 * payee's own name and number when no employee is joined. A missing number becomes an empty
 * string, not null.
 */
import { and, asc, eq, isNotNull } from 'drizzle-orm'
import type { DeclaredIncome } from '#domain/payroll/filings/sheets.ts'
import type { Db } from '../../core/database/database.ts'
import { employees, payrollRecords, withheldIncome } from '../tables.ts'

type Person = typeof employees.$inferSelect

const ofStaff = ({ id, name, idCardType, idCardNo, employmentType, isResident }: Person) => ({
  employeeId: id,
  name,
  idCardType,
  idCardNo: idCardNo ?? '',
  employmentType,
  isResident,
})

/** Others are known by their number alone; most have an identity card. */
const payeeNamed = ({ payeeName, idCardNo }: typeof withheldIncome.$inferSelect) => ({
  employeeId: null,
  name: payeeName ?? '',
  idCardType: !idCardNo || /^\d{17}[\dX]$/i.test(idCardNo) ? '居民身份证' : '其他个人证件',
  idCardNo: idCardNo ?? '',
})

/** An entry of a register, of somebody on the staff or another payee. */
export const declaredOf = ({
  paid,
  person,
}: {
  paid: typeof withheldIncome.$inferSelect
  person: Person | null
}): DeclaredIncome => ({
  ...(person ? ofStaff(person) : payeeNamed(paid)),
  kind: paid.kind,
  gross: paid.grossAmount,
  taxable: paid.taxableIncome,
  tax: paid.incomeTax,
  details: paid.details,
})

/** Everything that is booked under a month, wages first. */
export async function readDeclared(db: Db, period: string): Promise<DeclaredIncome[]> {
  // Wages count for their `taxMonth`, not for the month in their `period`, and without a posting
  // they are left out.
  const wages = await db
    .select({ paid: payrollRecords, person: employees })
    .from(payrollRecords)
    .innerJoin(employees, eq(employees.id, payrollRecords.employeeId))
    .where(and(eq(payrollRecords.taxMonth, period), isNotNull(payrollRecords.postingId)))
    .orderBy(asc(employees.id))
  // The left join keeps payees who are no employees; an inner join would drop their income from
  // the month.
  const others = await db
    .select({ paid: withheldIncome, person: employees })
    .from(withheldIncome)
    .leftJoin(employees, eq(employees.id, withheldIncome.employeeId))
    .where(and(eq(withheldIncome.period, period), isNotNull(withheldIncome.postingId)))
    .orderBy(asc(withheldIncome.id))
  // Insurance, housing fund and other deductions are fields of their own for wages, so `details`
  // stays empty there.
  return [
    ...wages.map(({ paid, person }) => ({
      ...ofStaff(person),
      kind: 'wage' as const,
      gross: paid.grossSalary,
      taxable: paid.taxableIncome,
      tax: paid.incomeTax,
      insurance: paid.socialInsurance,
      housingFund: paid.housingFund,
      otherDeduction: paid.otherDeduction,
      details: {},
    })),
    ...others.map(declaredOf),
  ]
}
