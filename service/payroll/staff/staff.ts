/*
 * Answers who is on the staff register, page by page, and gives the plain names of those still
 * employed. A page is built from its rows, then a total under the same condition, then the
 * deductions in force for the people on that page. One flag, whether the reader may see pay,
 * decides both what each row is turned into and whether deductions are looked up.
 */
import { asc, count, eq } from 'drizzle-orm'
import { accountingDay, monthOf, yearOf } from '#domain/dates.ts'
import { endOfNumber } from '#domain/id-number.ts'
import { toDecimal } from '#domain/money.ts'
import type { Employee, EmployeeListAnswer } from '#domain/payroll/staff/api.ts'
import type { EmployeeStatus } from '#domain/payroll/staff/inputs.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { employees } from '../tables.ts'
import { deductionsInForce, type EmployeeRow } from '../tax-year/index.ts'

const employeeFields = fields(
  'id name id_card_type department position employment_type hire_date leave_date nationality is_resident',
  'is_cumulative status remark linked_user_id',
)

const payFields = fields('mobile_phone monthly_special_deduction opening_cumulative_taxable opening_cumulative_tax')

/** Without a right to the payroll somebody learns who works here, but neither phone, amounts nor the whole number. */
export function toEmployee(row: EmployeeRow, seesPay: boolean): Employee {
  // Spreading `false` adds no keys, so without the right the pay fields are absent rather than
  // null.
  return {
    ...employeeFields.toPayload(row),
    id_card_no: row.idCardNo && !seesPay ? endOfNumber(row.idCardNo) : row.idCardNo,
    ...(seesPay && payFields.toPayload(row)),
  }
}

interface Asked {
  status?: EmployeeStatus | undefined
  page: number
  page_size: number
}

/** In the order in which they were entered, which is that of the company's own list. */
export async function listStaff(db: Db, asked: Asked, seesPay: boolean, now: Date): Promise<EmployeeListAnswer> {
  const { status, page, page_size } = asked
  // Without a status this is undefined, which drizzle takes as no condition, so people who have
  // left are listed too.
  const wanted = status && eq(employees.status, status)
  // Pages count from 1: page 3 of 20 skips 40 rows. The order by id keeps pages from overlapping.
  const rows = await db
    .select()
    .from(employees)
    .where(wanted)
    .orderBy(asc(employees.id))
    .limit(page_size)
    .offset((page - 1) * page_size)
  const [{ total } = { total: 0 }] = await db.select({ total: count() }).from(employees).where(wanted)
  const month = monthOf(accountingDay(now))
  // An empty list makes `deductionsInForce` return an empty map without a query, so nobody gets
  // `special_deduction_in_force` below.
  const ids = seesPay ? rows.map(({ id }) => id) : []
  const deductions = await deductionsInForce(db, ids, yearOf(month))
  // There is at least one page: nobody gives 1, and 41 people at 20 a page give 3.
  return {
    employees: rows.map((row) => {
      // Compared with undefined below, not by truth, so that a deduction of zero is still told.
      const special = deductions.get(row.id)?.specialIn(month)
      return {
        ...toEmployee(row, seesPay),
        ...(special !== undefined && { special_deduction_in_force: toDecimal(special) }),
      }
    }),
    pagination: { page, page_size, total, total_pages: Math.max(1, Math.ceil(total / page_size)) },
  }
}

/** For the bank, which takes payments to them for wages. */
export async function activeNames(db: Db): Promise<string[]> {
  const rows = await db.select({ name: employees.name }).from(employees).where(eq(employees.status, 'active'))
  return rows.map(({ name }) => name)
}
