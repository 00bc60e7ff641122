/*
 * Serves the deductions told in detail, from the request to the row and back. New and changed
 * values pass through columnsOf, which refuses what the rules forbid, and the writing itself is
 * left to addDeduction and changeDeduction with their lock, log and recalculation. Rows go out
 * through toDeduction, with a status worked out for today. The list of what is in force also
 * covers the other places where a deduction can be kept.
 */
import { accountingDay, addDays, type Day, firstOfMonth, monthOf, yearOf } from '#domain/dates.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import type { EmployeeTaxDeduction, employeeTaxDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { detailsFor, openDetails } from '#domain/payroll/deductions/details.ts'
import { type Deduction, faultIn } from '#domain/payroll/deductions/rules.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { seesPayroll } from '../access.ts'
import { employees } from '../tables.ts'
import { type DeductionRow, deductionsInForce, detailed } from '../tax-year/index.ts'
import { addDeduction, changeDeduction } from './change.ts'
import { listDeductions, seesRelatives, statusOf } from './stored.ts'

const source = 'settings'

const toDeduction = (row: DeductionRow, today: Day): EmployeeTaxDeduction => {
  const deduction = detailed(row)
  // Cancelling in the month of the start puts the end before the start: begun on 2026-12-01 and
  // cancelled that December, it ends on 2026-11-30. Such an end is answered as null, since the
  // deduction never applied.
  const wasNever = row.endDate !== null && row.endDate < row.startDate
  return {
    ...deduction,
    id: row.id,
    employee_id: row.employeeId,
    end_date: wasNever ? null : row.endDate,
    status: statusOf(row, today),
  }
}

/** As it is kept, once the law has nothing against it. */
function columnsOf(wanted: Deduction) {
  // The details are first fitted to the type, and that result is both judged and stored, not the
  // details as they were sent.
  const deduction = { ...wanted, details: detailsFor(wanted.deduction_type, wanted.details) }
  const fault = faultIn(deduction)
  if (fault) {
    const issues = [{ path: fault.path.join('.'), message: fault.message }]
    throw refuse(422, 'VALIDATION_ERROR', fault.message, { issues })
  }
  return {
    deductionType: deduction.deduction_type,
    monthlyAmount: toCents(deduction.monthly_amount || '0'),
    details: deduction.details,
    startDate: deduction.start_date,
    endDate: deduction.end_date,
  }
}

export async function listDetailed({ db, member, query, now }: CallOf<typeof employeeTaxDeductionsApi.list>) {
  const rows = await listDeductions(db, member, source, query.employee_id)
  const deductions = rows.map((row) => toDeduction(row, accountingDay(now)))
  if (seesRelatives(member)) return { deductions }
  // The row stays, but its details are cut down: whether somebody is an only child remains, a
  // parent's name does not.
  return { deductions: deductions.map((one) => ({ ...one, details: openDetails(one.details) })) }
}

export async function listInForce({ db, member, now }: CallOf<typeof employeeTaxDeductionsApi.inForce>) {
  const month = monthOf(accountingDay(now))
  const staff = await db.select({ id: employees.id }).from(employees).orderBy(employees.id)
  const ofStaff = await deductionsInForce(
    db,
    staff.map(({ id }) => id),
    yearOf(month),
  )
  const seesRegister = seesPayroll(member)
  // One employee can yield several parts, or none. A part from the register has no type and is
  // answered with null, and it is left out for members who don't see the payroll.
  const deductions = [...ofStaff].flatMap(([employee_id, { partsIn }]) =>
    partsIn(month)
      .filter(({ source }) => source !== 'register' || seesRegister)
      .map(({ type = null, source, amount }) => ({
        employee_id,
        deduction_type: type,
        monthly_amount: toDecimal(amount),
        kept_in: source,
      })),
  )
  return { deductions }
}

export async function createDetailed(call: CallOf<typeof employeeTaxDeductionsApi.create>) {
  const { member, body, now } = call
  const row = await addDeduction(call, {
    ...columnsOf(body),
    workspaceId: member.workspaceId,
    employeeId: body.employee_id,
    source,
    annualLimit: null,
    remark: null,
  })
  return toDeduction(row, accountingDay(now))
}

const isGone = () => changedMeanwhile('该扣除项已取消，不能再修改。如仍需扣除，请重新添加')

export async function updateDetailed(call: CallOf<typeof employeeTaxDeductionsApi.update>) {
  const { params, now } = call
  // What the caller had seen is not a field of the deduction, so it is taken out before the rest
  // is laid over the row.
  const { seen, ...body } = call.body
  const today = accountingDay(now)
  const row = await changeDeduction(call, {
    source,
    id: params.id,
    to: (row) => {
      if (row.isCancelled) throw isGone()
      // The kept row is brought into the shape of a request, and the new fields are laid over it.
      // So a single changed field is judged together with all that stay: 700 alone is refused for
      // a housing loan of 1000.
      const next = { ...row, ...columnsOf({ ...detailed(row), ...body }) }
      // Both states are given in the shape of the answer, the form in which a caller gets to see a
      // deduction.
      checkSeen('该扣除项', seen, toDeduction(row, today), toDeduction(next, today))
      return next
    },
  })
  return toDeduction(row, today)
}

/** From this month on; what it has lowered before stays as it was. */
export async function cancelDetailed(call: CallOf<typeof employeeTaxDeductionsApi.cancel>) {
  const { params, now } = call
  // On 2026-12-15 the first of the month is 2026-12-01, and a day earlier gives 2026-11-30.
  const lastMonthsEnd = addDays(firstOfMonth(accountingDay(now)), -1)
  const row = await changeDeduction(call, {
    source,
    id: params.id,
    action: 'cancel',
    to: (row) => {
      if (row.isCancelled) throw isGone()
      // A cancellation never lengthens a deduction: one that ended on 2026-05-02 keeps that end
      // when cancelled in December, while an open or later end is drawn back to last month's.
      const endDate = row.endDate !== null && row.endDate < lastMonthsEnd ? row.endDate : lastMonthsEnd
      return { ...row, isCancelled: true, endDate }
    },
  })
  return toDeduction(row, accountingDay(now))
}
