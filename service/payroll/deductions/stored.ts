import { and, asc, eq, ne, notInArray } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { type DeductionStatus, employeeTaxDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { clashBetween } from '#domain/payroll/deductions/clash.ts'
import type { DeductionDetails } from '#domain/payroll/deductions/details.ts'
import type { StoredDeduction } from '#domain/payroll/deductions/in-force.ts'
import { type Deduction, lastDayOf } from '#domain/payroll/deductions/rules.ts'
import { type DeductionType, type SpecialDeductionType, sameType } from '#domain/payroll/deductions/types.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { taxDeductions } from '../tables.ts'

export type DeductionRow = typeof taxDeductions.$inferSelect

const typeOf = ({ deductionType }: DeductionRow) => sameType(deductionType as DeductionType | SpecialDeductionType)

/** As the settings page tells it. */
export const detailed = (row: DeductionRow): Deduction => ({
  deduction_type: typeOf(row),
  monthly_amount: toDecimal(row.monthlyAmount),
  details: row.details as DeductionDetails,
  start_date: row.startDate,
  end_date: row.endDate,
})

export const storedDeduction = (row: DeductionRow): StoredDeduction => ({
  source: row.source,
  type: typeOf(row),
  monthly: row.monthlyAmount,
  start: row.startDate,
  end: row.source === 'settings' ? lastDayOf(detailed(row)) : row.endDate,
})

export function statusOf(row: DeductionRow, today: Day): DeductionStatus {
  if (row.isCancelled) return 'cancelled'
  const { end } = storedDeduction(row)
  return end !== null && end < today ? 'expired' : 'active'
}

/** Who only may look learns of nobody's illness. */
export const seesRelatives = (member: Member): boolean => can(member, 'deduction:manage')

export const listDeductions = (
  db: Db,
  member: Member,
  source: DeductionRow['source'],
  employeeId?: string,
): Promise<DeductionRow[]> =>
  db
    .select()
    .from(taxDeductions)
    .where(
      and(
        eq(taxDeductions.source, source),
        employeeId === undefined ? undefined : eq(taxDeductions.employeeId, employeeId),
        seesRelatives(member) ? undefined : notInArray(taxDeductions.deductionType, ['serious_illness', 'medical']),
      ),
    )
    .orderBy(asc(taxDeductions.startDate), asc(taxDeductions.id))
    .limit(employeeTaxDeductionsApi.list.mostRows + 1)

/** Refuses what can't stand beside the person's other deductions; their row is locked by then. */
export async function checkBesideOthers(db: Db, row: DeductionRow): Promise<void> {
  const others = await db
    .select()
    .from(taxDeductions)
    .where(and(eq(taxDeductions.employeeId, row.employeeId), ne(taxDeductions.id, row.id)))
  const claimed = (one: DeductionRow) => ({ ...storedDeduction(one), details: one.details as DeductionDetails })
  for (const other of others) {
    const clash = clashBetween(claimed(row), claimed(other))
    if (clash) throw refuse(422, 'DEDUCTION_CLASH', clash)
  }
}

/** What the log keeps of it: neither names nor what they were treated for. */
export const loggedValues = (row: DeductionRow) => ({
  deduction_type: row.deductionType,
  monthly_amount: toDecimal(row.monthlyAmount),
  start_date: row.startDate,
  end_date: row.endDate,
})
