/*
 * Gathers what both deduction screens need around the kept rows: a status for the day, the list a
 * member may see, the check for clashes and the fields fit for the log. The right to manage
 * deductions decides here whether rows about illness are read at all, and the screens ask the same
 * question again to trim what is left.
 */
import { and, asc, eq, ne, notInArray } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { type DeductionStatus, employeeTaxDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { clashBetween } from '#domain/payroll/deductions/clash.ts'
import type { DeductionDetails } from '#domain/payroll/deductions/details.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { refuse } from '../../core/refusal.ts'
import { taxDeductions } from '../tables.ts'
import { type DeductionRow, keptDeduction } from '../tax-year/index.ts'

export function statusOf(row: DeductionRow, today: Day): DeductionStatus {
  // A cancellation outweighs the dates, whatever end the row has.
  if (row.isCancelled) return 'cancelled'
  const { end } = keptDeduction(row)
  // The last day still counts: with an end of 2026-05-02 the deduction is active on that day and
  // expired on the next. One without an end doesn't expire.
  return end !== null && end < today ? 'expired' : 'active'
}

/** Who only may look learns of nobody's illness. */
export const seesRelatives = (member: Member): boolean => can(member, 'deduction:manage')

/**
 * A condition that is undefined drops out of the query. Illness goes by two names, one for each
 * screen, and both have to be excluded.
 */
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
  // Rows of every source are read, the cancelled ones too. The row itself is left out by its id,
  // or each change would clash with its own older state.
  const others = await db
    .select()
    .from(taxDeductions)
    .where(and(eq(taxDeductions.employeeId, row.employeeId), ne(taxDeductions.id, row.id)))
  // Both sides are brought to the same type names, so a bare amount can be held against a detailed
  // one. The details go along because a clash can hang on them, as with the name of a child.
  const claimed = (one: DeductionRow) => ({ ...keptDeduction(one), details: one.details as DeductionDetails })
  for (const other of others) {
    const clash = clashBetween(claimed(row), claimed(other))
    if (clash) throw refuse(422, 'DEDUCTION_CLASH', clash)
  }
}

/** What the log keeps of it: neither names nor what they were treated for. */
export const loggedValues = fields('deduction_type monthly_amount start_date end_date').toPayload
