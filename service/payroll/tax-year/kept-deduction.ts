/*
 * Turns a stored deduction into the shape for the settings page and into the one from which a year
 * is calculated. The second builds on the first where it needs the last day.
 */
import { toDecimal } from '#domain/money.ts'
import type { DeductionDetails } from '#domain/payroll/deductions/details.ts'
import type { StoredDeduction } from '#domain/payroll/deductions/in-force.ts'
import { type Deduction, lastDayOf } from '#domain/payroll/deductions/rules.ts'
import { type DeductionType, type SpecialDeductionType, sameType } from '#domain/payroll/deductions/types.ts'
import type { taxDeductions } from '../tables.ts'

export type DeductionRow = typeof taxDeductions.$inferSelect

/**
 * The column is plain text, so the cast is only a claim to the compiler and checks nothing.
 */
const typeOf = ({ deductionType }: DeductionRow) => sameType(deductionType as DeductionType | SpecialDeductionType)

/** As the settings page tells it. */
export const detailed = (row: DeductionRow): Deduction => ({
  deduction_type: typeOf(row),
  monthly_amount: toDecimal(row.monthlyAmount),
  details: row.details as DeductionDetails,
  start_date: row.startDate,
  end_date: row.endDate,
})

/**
 * Amounts stay in cents here, unlike above. For entries from the settings, the end is worked out
 * from the whole deduction, details included; those from payroll end on their stored day.
 */
export const keptDeduction = (row: DeductionRow): StoredDeduction => ({
  source: row.source,
  type: typeOf(row),
  monthly: row.monthlyAmount,
  start: row.startDate,
  end: row.source === 'settings' ? lastDayOf(detailed(row)) : row.endDate,
})
