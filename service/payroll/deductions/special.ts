/*
 * Serves the bare amounts entered for payroll, which carry a yearly limit and a remark. Requests
 * become rows here, with money turned into cents and details parsed from JSON, and toSpecial makes
 * the way back. Writing goes through the shared functions that lock the employee, log and
 * recalculate. Unlike the detailed deductions, these are deleted when removed.
 */
import { accountingDay, type Day } from '#domain/dates.ts'
import { inOrder } from '#domain/inputs.ts'
import { toCents } from '#domain/money.ts'
import type { SpecialDeduction, specialDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { endsTooEarly } from '#domain/payroll/deductions/inputs.ts'
import type { SpecialDeductionType } from '#domain/payroll/deductions/types.ts'
import { fields } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import type { DeductionRow } from '../tax-year/index.ts'
import { addDeduction, changeDeduction, removeDeduction } from './change.ts'
import { listDeductions, seesRelatives, statusOf } from './stored.ts'

const source = 'payroll'

/**
 * The fields that are named alike in request, row and answer; money, details and status are dealt
 * with apart where they need more than that.
 */
const typedFields = fields('employee_id deduction_type monthly_amount annual_limit start_date end_date remark')

/**
 * The type and the details come after the spread. The details are an object in the row but JSON
 * text in the answer, as in '{}'.
 */
const toSpecial = (row: DeductionRow, today: Day): SpecialDeduction => ({
  id: row.id,
  workspace_id: row.workspaceId,
  ...typedFields.toPayload(row),
  deduction_type: row.deductionType as SpecialDeductionType,
  details: JSON.stringify(row.details),
  status: statusOf(row, today),
})

export async function listSpecial({ db, member, query, now }: CallOf<typeof specialDeductionsApi.list>) {
  const rows = await listDeductions(db, member, source, query.employee_id)
  // The status depends on today's date, so it is worked out for each row before the filter can
  // compare it. Without a status in the query every row read stays.
  const deductions = rows
    .map((row) => toSpecial(row, accountingDay(now)))
    .filter(({ status }) => query.status === undefined || status === query.status)
  if (seesRelatives(member)) return { deductions }
  // The remark goes as well as the details, because free text can name a relative or an illness
  // just as they can.
  return { deductions: deductions.map((one) => ({ ...one, details: '{}', remark: null })) }
}

/** Only illness has a yearly limit. */
const limitOf = (type: string, limit: string | null): bigint | null =>
  type === 'medical' && limit !== null ? toCents(limit) : null

export async function createSpecial(call: CallOf<typeof specialDeductionsApi.create>) {
  const { member, body, now } = call
  // The amounts follow the spread, so the values in cents are the ones that reach the row. A limit
  // of 5 sent with child_education becomes null.
  const row = await addDeduction(call, {
    workspaceId: member.workspaceId,
    ...typedFields.toRow(body),
    source,
    monthlyAmount: toCents(body.monthly_amount),
    annualLimit: limitOf(body.deduction_type, body.annual_limit),
    details: JSON.parse(body.details),
  })
  return toSpecial(row, accountingDay(now))
}

export async function updateSpecial(call: CallOf<typeof specialDeductionsApi.update>) {
  const { params, body, now } = call
  const { monthly_amount: monthly, annual_limit: limit, start_date, end_date, details, remark } = body
  const today = accountingDay(now)
  const row = await changeDeduction(call, {
    source,
    id: params.id,
    // A field that is undefined keeps its old value, while null is a value of its own: an end_date
    // of null makes the deduction open-ended. The type can't be changed here, so the limit is
    // judged by the kept one.
    to: (before) => {
      const row = {
        ...before,
        ...(monthly !== undefined && { monthlyAmount: toCents(monthly) }),
        ...(limit !== undefined && { annualLimit: limitOf(before.deductionType, limit) }),
        ...(start_date !== undefined && { startDate: start_date }),
        ...(end_date !== undefined && { endDate: end_date }),
        ...(details !== undefined && { details: JSON.parse(details) }),
        ...(remark !== undefined && { remark }),
      }
      // The dates can only be compared after the merge, as a request may bring just one of them.
      // An end of 2026-02-28 fails against a kept start of 2026-03-01.
      if (!inOrder(row.startDate, row.endDate)) throw refuse(422, 'VALIDATION_ERROR', endsTooEarly.message)
      checkSeen('该扣除项', body.seen, toSpecial(before, today), toSpecial(row, today))
      return row
    },
  })
  return toSpecial(row, today)
}

export async function removeSpecial(call: CallOf<typeof specialDeductionsApi.remove>) {
  // The deleted row comes back, so the answer can still show what was removed.
  const row = await removeDeduction(call, source, call.params.id)
  return { deduction: toSpecial(row, accountingDay(call.now)) }
}
