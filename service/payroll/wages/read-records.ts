/*
 * Reads wage records with the names of their people and answers the list request with them. The
 * request first settles whose wages it may show, and that choice shapes the filter, the note for
 * the audit log and whether special deductions are added. Rows become payloads in one place, which
 * the steps that end a draft share, so a wage looks the same wherever it is returned.
 */
import { and, asc, desc, eq, gte, or, type SQL } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { type PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { seesPayroll } from '../access.ts'
import { noteLook } from '../note-look.ts'
import { employees, payrollRecords } from '../tables.ts'
import { deductionsInForce } from '../tax-year/index.ts'
import { monthAfter, usualDelay } from './payment.ts'

export type WageRow = typeof payrollRecords.$inferSelect

const recordFields = fields(
  'id employee_id period tax_month gross_salary social_insurance housing_fund other_deduction special_deduction',
  'taxable_income income_tax net_salary status remark',
)

export const toRecord = (row: WageRow, name: string): PayrollRecord => ({
  ...recordFields.toPayload(row),
  employee_name: name,
})

/** A wage as the audit log names it. */
export const subjectOf = ({ id, employee_name, period }: PayrollRecord) =>
  ({ entityType: 'payroll_record', entityId: id, entityDescription: `${employee_name} ${period}` }) as const

/** The newest month first, people in the order of the staff register. */
const readRecords = async (db: Db, which: SQL | undefined): Promise<PayrollRecord[]> => {
  // The limit is one above mostRows, so the answer can hold one record more than that number.
  const rows = await db
    .select({ row: payrollRecords, name: employees.name })
    .from(payrollRecords)
    .innerJoin(employees, eq(employees.id, payrollRecords.employeeId))
    .where(which)
    .orderBy(desc(payrollRecords.period), asc(payrollRecords.employeeId), asc(payrollRecords.id))
    .limit(payrollRecordsApi.list.mostRows + 1)
  return rows.map(({ row, name }) => toRecord(row, name))
}

/** Of everybody who may be paid for that month, in the one in which that is usual. */
async function specialDeductions(db: Db, period: string): Promise<Record<string, string>> {
  // The deductions belong to the month of payment, not to the wages' own: with a usual delay of 1,
  // wages of 2026-12 look at 2027-01, and so at the deductions of 2027.
  const month = monthAfter(period, await usualDelay(db))
  // Somebody who is no longer active counts only with a leave date on or after the first of the
  // month; without a date the comparison fails and they are left out.
  const staff = await db
    .select({ id: employees.id })
    .from(employees)
    .where(or(eq(employees.status, 'active'), gte(employees.leaveDate, `${period}-01`)))
  const ids = staff.map(({ id }) => id)
  const deductions = await deductionsInForce(db, ids, yearOf(month))
  return Object.fromEntries([...deductions].map(([id, { specialIn }]) => [id, toDecimal(specialIn(month))]))
}

export async function listRecords({
  db,
  user,
  member,
  query: { period, own },
  now,
  record,
}: CallOf<typeof payrollRecordsApi.list>) {
  // Without a period this is undefined or an empty string; the fallback below turns both into
  // undefined, which the filter skips.
  const isOfMonth = period && eq(payrollRecords.period, period)
  const isOwn = and(eq(employees.linkedUserId, user.id), eq(payrollRecords.status, 'posted'))
  // Asking for one's own wages narrows the answer even for those who may see all, and then drafts
  // are hidden from them too.
  const seesAll = !own && seesPayroll(member)
  const records = await readRecords(db, and(isOfMonth || undefined, seesAll ? undefined : isOwn))
  await noteLook(
    db,
    user.id,
    {
      action: 'payroll_record_view',
      entityType: 'payroll_record',
      entityId: `${seesAll ? '' : 'own '}${period ?? 'all'}`,
      entityDescription: [...(seesAll ? [] : ['本人']), period ?? '各月', '工资单'].join(' '),
    },
    now,
    record,
  )
  return { records, special_deductions: seesAll && period ? await specialDeductions(db, period) : {} }
}
