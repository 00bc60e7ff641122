/*
 * Writes tax deductions for both screens and keeps the log and the wage drafts in step with them.
 * Adding, changing and removing follow one path: hold the employee, read or check, write, then
 * settle. The lock has to come before the check, or two calls could each find no clash and both
 * write. Callers pass in their source, and a change or removal reaches only rows of that source.
 */
import { eq } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import { yearOf } from '#domain/dates.ts'
import { type Act, changedValues } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { taxDeductions } from '../tables.ts'
import { type DeductionRow, lockEmployees, recalculateYear } from '../tax-year/index.ts'
import { checkBesideOthers, loggedValues } from './stored.ts'

interface Call {
  db: Db
  now: Date
  record: (act: Act) => void
}
type Source = DeductionRow['source']

const lockEmployee = async (db: Db, id: string) => {
  const employee = (await lockEmployees(db, [id])).get(id)
  if (!employee) throw notFound('员工档案')
  return employee
}

async function findDeduction(db: Db, source: Source, id: string): Promise<DeductionRow> {
  const [row] = await db
    .select()
    .from(taxDeductions)
    .where(eq(taxDeductions.id, existingId(id, '扣除项')))
  // A row of another source counts as not found, just like a missing one.
  if (row?.source !== source) throw notFound('扣除项')
  return row
}

/** Tells the log, and works the person's drafts out anew since the year in which either state of the record began. */
async function settle({ db, now, record }: Call, action: AuditAction, before?: DeductionRow, after?: DeductionRow) {
  // An addition has only the after state and a removal only the before state; on a change row is
  // the state before.
  const [row, ...more] = [before, after].filter((state) => state !== undefined)
  if (!row) return
  const employee = await lockEmployee(db, row.employeeId)
  record({
    action,
    entityType: 'tax_deduction',
    entityId: row.id,
    entityDescription: employee.name,
    ...changedValues(before ? loggedValues(before) : {}, after ? loggedValues(after) : {}),
  })
  // If a start moves from 2026-02-01 to 2025-11-01, the years are 2026 and 2025, and the work
  // begins with 2025.
  const years = [row, ...more].map(({ startDate }) => yearOf(startDate))
  await recalculateYear(db, [employee.id], Math.min(...years), now)
}

type NewRow = Omit<DeductionRow, 'id' | 'isCancelled' | 'createdAt' | 'updatedAt'>

export async function addDeduction(call: Call, values: NewRow): Promise<DeductionRow> {
  const { db, now } = call
  const row = { ...values, id: newId(now.getTime()), isCancelled: false, createdAt: now, updatedAt: now }
  await lockEmployee(db, row.employeeId)
  await checkBesideOthers(db, row)
  await db.insert(taxDeductions).values(row)
  await settle(call, 'create', undefined, row)
  return row
}

interface Change {
  source: Source
  id: string
  action?: AuditAction
  /**
   * Gets the row as read under the lock and may throw to refuse the change, since nothing is
   * written by then.
   */
  to: (row: DeductionRow) => DeductionRow
}

export async function changeDeduction(
  call: Call,
  { source, id, action = 'update', to }: Change,
): Promise<DeductionRow> {
  const { db, now } = call
  // Only what stands there once the person's year is held is what the change begins with.
  await lockEmployee(db, (await findDeduction(db, source, id)).employeeId)
  const before = await findDeduction(db, source, id)
  const row = { ...to(before), updatedAt: now }
  // A cancelled row is not held against the others, so no clash can stand in the way of a
  // cancellation.
  if (!row.isCancelled) await checkBesideOthers(db, row)
  await db.update(taxDeductions).set(row).where(eq(taxDeductions.id, id))
  await settle(call, action, before, row)
  return row
}

export async function removeDeduction(call: Call, source: Source, id: string): Promise<DeductionRow> {
  const { db } = call
  // This first reading only tells whom to lock; the one after it is what gets deleted and logged.
  await lockEmployee(db, (await findDeduction(db, source, id)).employeeId)
  const row = await findDeduction(db, source, id)
  await db.delete(taxDeductions).where(eq(taxDeductions.id, id))
  await settle(call, 'delete', row)
  return row
}
