import { and, asc, eq, inArray, type SQL } from 'drizzle-orm'
import { accountingDay, type Day, yearOf } from '#domain/dates.ts'
import type { PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { assertOpen } from '../../period/index.ts'
import { postIncome, staffPayLines } from '../filings/index.ts'
import { payrollRecords } from '../tables.ts'
import { lockEmployees, recalculateYear, staffOf } from '../tax-year/index.ts'
import { changeWages } from './change-wages.ts'
import { subjectOf, toRecord, type WageRow } from './read-records.ts'

const recordsIn = (db: Db, ids: readonly string[]) =>
  db
    .select()
    .from(payrollRecords)
    .where(inArray(payrollRecords.id, [...ids]))
    .orderBy(asc(payrollRecords.id))

/** Nobody's choice is changed in silence. */
async function checkPaymentDay(db: Db, day: Day, now: Date): Promise<void> {
  if (day > accountingDay(now)) throw refuse(422, 'VALIDATION_ERROR', '发放日期不能晚于今天，请检查日期')
  await assertOpen(db, day, now)
}

/** All of them or none: one voucher pays the wages of a month. */
export async function postWages({ db, user, member, body, now, record }: CallOf<typeof payrollRecordsApi.post>) {
  const { period, payment_date: day } = body
  if (day) await checkPaymentDay(db, day, now)
  const ids = [...new Set(body.payroll_ids)]
  const staff = await lockEmployees(
    db,
    (await recordsIn(db, ids)).map(({ employeeId }) => employeeId),
  )
  const wages = await recordsIn(db, ids).for('update')
  if (wages.length < ids.length) throw notFound('工资单')
  if (wages.some((wage) => wage.period !== period || wage.status !== 'draft'))
    throw refuse(409, 'PAYROLL_NOT_DRAFT', `所选工资单中有的已不是 ${period} 的草稿，请刷新后重新选择`)
  const owing = wages.find(({ netSalary }) => netSalary < 0n)
  if (owing)
    throw refuse(422, 'VALIDATION_ERROR', `${staff.get(owing.employeeId)?.name}的实发工资小于 0，请删除草稿后重新录入`)
  const { entryNumber } = await postIncome(
    db,
    authorOf({ user, member }),
    {
      kind: 'wage',
      period,
      records: ids,
      day,
      description: `发放 ${period} 工资`,
      lines: staffPayLines(
        wages.map((wage) => ({
          gross: wage.grossSalary,
          tax: wage.incomeTax,
          deducted: wage.socialInsurance + wage.housingFund + wage.otherDeduction,
          department: staff.get(wage.employeeId)?.department,
        })),
      ),
    },
    now,
  )
  // Later drafts, and earlier ones that were left out, now follow what has been withheld.
  await recalculateYear(db, [...staff.keys()], yearOf(period), now)
  record({
    action: 'post',
    entityType: 'payroll_record',
    entityDescription: `${period} 工资单 ${wages.length} 条，凭证 ${entryNumber}`,
    affectedRows: wages.length,
    ...statusChange('draft', 'posted'),
  })
  return { posted_count: wages.length, entry_number: entryNumber }
}

/** Ends a draft in one way or another; one that is posted already, or gone, refuses. */
async function endDraft(
  { db, params, now }: CallOf<typeof payrollRecordsApi.void | typeof payrollRecordsApi.remove>,
  end: (draft: SQL | undefined) => Promise<WageRow[]>,
): Promise<PayrollRecord> {
  const [found] = await recordsIn(db, [existingId(params.id, '工资单')])
  if (!found) throw notFound('工资单')
  const { id, employeeId, period } = found
  return changeWages(db, { employeeIds: [employeeId], period }, now, async () => {
    const [row] = await end(and(eq(payrollRecords.id, id), eq(payrollRecords.status, 'draft')))
    if (!row) throw refuse(409, 'PAYROLL_NOT_DRAFT', '只有草稿可以作废或删除；已过账的工资单请冲销其凭证')
    return toRecord(row, (await staffOf(db, [employeeId])).get(employeeId)?.name ?? '—')
  })
}

export async function voidWage(call: CallOf<typeof payrollRecordsApi.void>) {
  const { db, now, record } = call
  const wage = await endDraft(call, (draft) =>
    db.update(payrollRecords).set({ status: 'void', updatedAt: now }).where(draft).returning(),
  )
  record({ action: 'cancel', ...subjectOf(wage) })
  return { success: true as const }
}

export async function removeWage(call: CallOf<typeof payrollRecordsApi.remove>) {
  const wage = await endDraft(call, (draft) => call.db.delete(payrollRecords).where(draft).returning())
  call.record({ action: 'delete', ...subjectOf(wage), oldValues: { ...wage } })
  return { success: true as const }
}
