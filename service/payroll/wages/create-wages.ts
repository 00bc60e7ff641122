/*
 * Creates draft wages for one month, for a single employee or many, along the same path. Input is
 * parsed and checked first; then the rows are inserted inside changeWages, which takes the locks
 * and works out the tax, and drafts whose net pay turns out negative are deleted again. Failures
 * are kept by their place in the request. Creating a single wage throws its failure, while
 * creating many returns them all beside the count of created rows.
 */
import { and, eq, inArray, lt, ne } from 'drizzle-orm'
import type { z } from 'zod'
import { yearOf } from '#domain/dates.ts'
import { toCents } from '#domain/money.ts'
import type { payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { WageEntry } from '#domain/payroll/wages/inputs.ts'
import { recordOf } from '#domain/records.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { isId, newId } from '../../core/ids.ts'
import { notFound, type Refusal, refuse } from '../../core/refusal.ts'
import { checkMonthAhead } from '../pay-month.ts'
import { payrollRecords } from '../tables.ts'
import { type EmployeeRow, recalculateYear, staffOf } from '../tax-year/index.ts'
import { changeWages } from './change-wages.ts'
import { monthAfter, usualDelay } from './payment.ts'
import { subjectOf, toRecord } from './read-records.ts'

type NewRow = typeof payrollRecords.$inferInsert

const isThere = () => refuse(409, 'PAYROLL_RECORD_EXISTS', '本月已有工资单；需要更正时，请先删除草稿，或冲销其凭证')
const isBelowZero = () => refuse(422, 'VALIDATION_ERROR', '实发工资小于 0，请核对应发工资和各项扣除')

/**
 * A field left out or left empty counts as 0.
 */
const amount = (typed = ''): bigint => toCents(typed || '0')

/** Before its tax is known. */
function newRow(
  { workspaceId, period }: Wages,
  taxMonth: string,
  wage: z.output<typeof WageEntry>,
  now: Date,
): NewRow & { netSalary: bigint } {
  const grossSalary = amount(wage.gross_salary)
  const deducted = {
    socialInsurance: amount(wage.social_insurance),
    housingFund: amount(wage.housing_fund),
    otherDeduction: amount(wage.other_deduction),
  }
  // Net pay is still before tax here: 12,000 less 1,500 of insurance gives 10,500. isSpecialTyped
  // tells a typed 0 from a field left out, whose special deduction is left to the recalculation.
  return {
    workspaceId,
    id: newId(now.getTime()),
    employeeId: wage.employee_id,
    period,
    taxMonth,
    grossSalary,
    ...deducted,
    specialDeduction: amount(wage.special_deduction),
    isSpecialTyped: wage.special_deduction !== undefined,
    netSalary: Object.values(deducted).reduce((left, part) => left - part, grossSalary),
    remark: wage.remark || null,
    createdAt: now,
    updatedAt: now,
  }
}

const idIn = (item: unknown): string => String(recordOf(item).employee_id ?? '')

interface Wages {
  workspaceId: string
  period: string
  items: readonly unknown[]
}

interface Checked {
  /** By employee. */
  rows: Map<string, { place: number; row: NewRow }>
  /** Why the others fell, by their place in the request. */
  failures: Map<number, Refusal>
  staff: ReadonlyMap<string, EmployeeRow>
}

/** What can be told before anything is written. */
async function checkWages(db: Db, wages: Wages, now: Date): Promise<Checked> {
  const { items, period } = wages
  // The month of payment is only expected, from the usual delay: a delay of 1 puts the wages of
  // 2026-12 into 2027-01.
  const taxMonth = monthAfter(period, await usualDelay(db))
  const failures: Checked['failures'] = new Map()
  const rows: Checked['rows'] = new Map()
  const entries = items.map((item) => WageEntry.safeParse(item))
  // Also of those whose amounts are wrong, since they are named too.
  const staff = await staffOf(db, items.map(idIn).filter(isId))
  // The order of the checks decides which refusal is told. Of two wages for one employee the
  // second falls, unless the first fell already for negative pay; then the second may take its
  // place.
  for (const [place, { data, error }] of entries.entries()) {
    const row = data && newRow(wages, taxMonth, data, now)
    if (!row) failures.set(place, refuse(422, 'VALIDATION_ERROR', error?.issues[0]?.message ?? '请检查填写内容'))
    else if (!staff.has(row.employeeId)) failures.set(place, notFound('员工档案'))
    else if (rows.has(row.employeeId)) failures.set(place, isThere())
    else if (row.netSalary < 0n) failures.set(place, isBelowZero())
    else rows.set(row.employeeId, { place, row })
  }
  return { rows, failures, staff }
}

/** Each wage stands or falls by itself. */
async function createWages(db: Db, wages: Wages, now: Date) {
  const { period } = wages
  checkMonthAhead(period, now)
  const { rows, failures, staff } = await checkWages(db, wages, now)
  // Moves rows that fall after the first checks into failures under their place. As left reads the
  // map anew on each call, later steps see only what remains.
  const drop = (people: readonly { id: string }[], refusal: () => Refusal) => {
    for (const { id } of people) {
      failures.set(rows.get(id)?.place ?? 0, refusal())
      rows.delete(id)
    }
  }
  const left = () => [...rows.values()].map(({ row }) => row)
  const employeeIds = [...rows.keys()]
  // The look for existing wages happens inside the callback, after changeWages has taken its
  // locks, so that a request running at the same time can't slip in before the insert.
  await changeWages(db, { employeeIds, period }, now, async () => {
    drop(await paidBefore(db, period, employeeIds), isThere)
    await insertRows(db, payrollRecords, left())
  })
  // Net pay contains the tax only once changeWages has returned. A wage with 100.00 left before
  // tax passes the first check, but a tax of 150.00 makes it -50.00.
  const overtaxed = await removeBelowZero(db, left())
  drop(overtaxed, isBelowZero)
  const undone = overtaxed.map(({ id }) => id)
  // The deleted drafts had counted in the tax of these people's other drafts, which is worked out
  // again without them. With nobody undone it returns at once.
  await recalculateYear(db, undone, yearOf(period), now)
  // Failures were added in several steps, so they are sorted back into the order of the request.
  return {
    staff,
    created: left().map(({ id }) => id),
    failures: [...failures].sort(([one], [other]) => one - other),
  }
}

/**
 * Drafts and posted wages both block a new one; a void wage leaves the month free.
 */
const paidBefore = (db: Db, period: string, employeeIds: readonly string[]) =>
  db
    .select({ id: payrollRecords.employeeId })
    .from(payrollRecords)
    .where(
      and(
        eq(payrollRecords.period, period),
        ne(payrollRecords.status, 'void'),
        inArray(payrollRecords.employeeId, [...employeeIds]),
      ),
    )

/** The tax can make up for what earlier months withheld too little. */
const removeBelowZero = (db: Db, rows: readonly NewRow[]) =>
  db
    .delete(payrollRecords)
    .where(
      and(
        inArray(
          payrollRecords.id,
          rows.map(({ id }) => id),
        ),
        lt(payrollRecords.netSalary, 0n),
      ),
    )
    .returning({ id: payrollRecords.employeeId })

export async function createWage({ db, member, body, now, record }: CallOf<typeof payrollRecordsApi.create>) {
  const { period, ...item } = body
  const { workspaceId } = member
  const { staff, failures, created } = await createWages(db, { workspaceId, period, items: [item] }, now)
  for (const [, refusal] of failures) throw refusal
  // Read back from the database, since the tax was written after the insert.
  const [row] = await db.select().from(payrollRecords).where(inArray(payrollRecords.id, created))
  if (!row) throw notFound('工资单')
  const wage = toRecord(row, nameIn(staff, row.employeeId))
  record({ action: 'create', ...subjectOf(wage), newValues: { ...wage } })
  return wage
}

const nameIn = (staff: ReadonlyMap<string, EmployeeRow>, id: string): string => staff.get(id)?.name ?? '—'

/**
 * Failures don't throw here, so the other wages stay, and a single record call stands for the
 * whole batch.
 */
export async function createAllWages({ db, member, body, now, record }: CallOf<typeof payrollRecordsApi.createAll>) {
  const { period, items } = body
  const { staff, failures, created } = await createWages(db, { workspaceId: member.workspaceId, period, items }, now)
  record({
    action: 'create',
    entityType: 'payroll_record',
    entityDescription: `${period} 工资单 ${created.length} 条`,
    affectedRows: created.length,
  })
  return {
    total_created: created.length,
    total_failed: failures.length,
    failures: failures.map(([place, { message }]) => {
      // Taken from the raw item, because one that failed to parse has no row to read the employee
      // from.
      const id = idIn(items[place])
      return { row: place, employee_id: id, employee_name: nameIn(staff, id), reason: message }
    }),
  }
}
