/*
 * Takes draft wages to their end: paid by a voucher, voided or deleted. Preview and posting get
 * their amounts from the same calculation, so the tax that somebody confirms can be compared with
 * the tax that is posted. What changes wages runs inside changeWages, and the drafts are checked
 * again in there, because another request may have ended them since they were first read.
 */
import { and, asc, eq, inArray, type SQL } from 'drizzle-orm'
import { lastOfMonth, monthOf } from '#domain/dates.ts'
import { formatAmount, parseAmount, sumOf, toDecimal } from '#domain/money.ts'
import type { PayrollRecord, payrollRecordsApi, WagePayment } from '#domain/payroll/wages/api.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { assertOpen, openYearAhead } from '../../period/index.ts'
import { bookingDay, postIncome, staffCostLines, staffPayLines, staffPaymentLines } from '../filings/index.ts'
import { checkMonthPaid } from '../pay-month.ts'
import { payrollRecords } from '../tables.ts'
import { keepWithheld, staffOf, withheldByPaying } from '../tax-year/index.ts'
import { changeWages } from './change-wages.ts'
import { withoutOpening } from './missing-openings.ts'
import { costOfWages, usualPaymentDay } from './payment.ts'
import { subjectOf, toRecord, type WageRow } from './read-records.ts'

/**
 * Unknown ids are simply absent from the result and repeated ones yield one row, so callers have
 * to notice missing wages themselves.
 */
const recordsIn = (db: Db, ids: readonly string[]) =>
  db
    .select()
    .from(payrollRecords)
    .where(inArray(payrollRecords.id, [...ids]))
    .orderBy(asc(payrollRecords.id))

/** The drafts that are to be paid, with what they withhold when that is in this month. */
async function payable(db: Db, period: string, drafts: readonly string[], month: string) {
  // Without removing duplicates, an id sent twice would make the list longer than the rows found,
  // and the next check would report a missing wage.
  const ids = [...new Set(drafts)]
  const wages = await recordsIn(db, ids)
  if (wages.length < ids.length) throw notFound('工资单')
  // One wage of another month, or one that is no longer a draft, refuses the whole selection.
  if (wages.some((wage) => wage.period !== period || wage.status !== 'draft'))
    throw refuse(409, 'PAYROLL_NOT_DRAFT', `所选工资单中有的已不是 ${period} 的草稿，请刷新后重新选择`)
  const employeeIds = wages.map(({ employeeId }) => employeeId)
  const withheld = await withheldByPaying(db, employeeIds, { ids, month })
  const staff = await staffOf(db, employeeIds)
  const pays = wages.map(({ id, employeeId, grossSalary: gross, ...wage }) => {
    const { name, department } = staff.get(employeeId) ?? {}
    // A wage for which no withholding came back is paid without tax. Amounts are bigint cents,
    // hence 0n.
    const tax = withheld.get(id)?.tax ?? 0n
    const deducted = {
      staffInsurance: wage.socialInsurance,
      staffHousingFund: wage.housingFund,
      otherPayables: wage.otherDeduction,
    }
    // For example, 20000 gross with 360 tax, 2000 insurance and 1000 housing fund leaves 16640
    // net. The result may be negative here; only posting refuses that.
    return { name, department, gross, tax, deducted, net: gross - tax - sumOf(Object.values(deducted)) }
  })
  const sum = (of: 'gross' | 'tax' | 'net') => sumOf(pays.map((pay) => pay[of]))
  return { ids, employeeIds, withheld, pays, gross: sum('gross'), tax: sum('tax'), net: sum('net') }
}

export async function previewPayment({
  db,
  body,
  now,
}: CallOf<typeof payrollRecordsApi.payment>): Promise<WagePayment> {
  // The usual day is looked up only when the request names none, and it needs the period, which is
  // therefore unpacked first.
  const { period, payroll_ids, payment_date: day = await usualPaymentDay(db, period, now) } = body
  checkMonthPaid(monthOf(day), now)
  const { employeeIds, gross, tax, net } = await payable(db, period, payroll_ids, monthOf(day))
  return {
    payment_date: day,
    tax_month: monthOf(day),
    cost: await costOfWages(db, { period, gross }, day, now),
    gross_salary: toDecimal(gross),
    income_tax: toDecimal(tax),
    net_salary: toDecimal(net),
    without_opening: await withoutOpening(db, employeeIds, { period, taxMonth: monthOf(day) }),
  }
}

/** All of them or none: one payment of the month's wages, which may lie ahead, so that their month can be closed. */
export async function postWages({ db, user, member, body, now, record }: CallOf<typeof payrollRecordsApi.post>) {
  const { period, payroll_ids, income_tax: shown } = body
  const author = authorOf({ user, member })
  const end = lastOfMonth(`${period}-01`)
  // Without a named day this asks for the booking day of the month's end, whereas the preview
  // proposes the usual payment day. A caller who wants the previewed day has to send it.
  const day = body.payment_date ?? (await bookingDay(db, end, now))
  const month = monthOf(day)
  checkMonthPaid(month, now)
  // Comes before the check that the day is open, since the payment day or the month's end may lie
  // in a year that has yet to be opened.
  await openYearAhead(db, author.workspaceId, [day, end], now)
  // Nobody's choice is changed in silence.
  await assertOpen(db, day, now)
  // Only finds out whose wages are concerned, because changeWages needs the people beforehand.
  // Missing or ended drafts are not refused here but by payable inside the callback.
  const employeeIds = (await recordsIn(db, payroll_ids)).map(({ employeeId }) => employeeId)
  const { count, entryNumber } = await changeWages(db, { employeeIds, period, arePaid: true }, now, async () => {
    const { ids, withheld, pays, gross, tax } = await payable(db, period, payroll_ids, month)
    // A single negative net pay stops the payment for everybody.
    const owing = pays.find(({ net }) => net < 0n)
    if (owing) throw refuse(422, 'VALIDATION_ERROR', `${owing.name}的实发工资小于 0，请删除草稿后重新录入`)
    // The tax may have changed since it was shown, for instance through another wage of the same
    // year. A request that sends no tax skips this comparison.
    if (shown !== undefined && parseAmount(shown) !== tax)
      throw refuse(409, 'INCOME_TAX_CHANGED', `代扣个税已变为 ${formatAmount(tax)}，请核对后再次确认`)
    // The tax month is that of the payment: wages of 2026-11 paid on 2026-12-10 get 2026-12.
    await db.update(payrollRecords).set({ taxMonth: month }).where(inArray(payrollRecords.id, ids))
    await keepWithheld(db, [...withheld], now)
    const cost = await costOfWages(db, { period, gross }, day, now)
    // In these two cases the cost is booked apart from the payment, so the payment lines differ.
    // Only 'in its month' adds a cost entry, dated on the month's last day: wages of 2026-11 paid
    // in December while November is open carry their cost on 2026-11-30. Former books have counted
    // theirs already.
    const isOwed = cost === 'in its month' || cost === 'in former books'
    const income = {
      kind: 'wage',
      period: month,
      records: ids,
      day,
      description: `发放 ${period} 工资`,
      lines: isOwed ? staffPaymentLines(pays) : staffPayLines(pays),
      ...(cost === 'in its month' && {
        cost: { date: end, description: `计提 ${period} 工资`, lines: staffCostLines(pays) },
      }),
    } as const
    return { count: ids.length, ...(await postIncome(db, author, income, now)) }
  })
  record({
    action: 'post',
    entityType: 'payroll_record',
    entityDescription: `${period} 工资单 ${count} 条，凭证 ${entryNumber}`,
    affectedRows: count,
    ...statusChange('draft', 'posted'),
  })
  return { posted_count: count, entry_number: entryNumber }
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
    // The draft condition is part of the statement that changes the row. A wage posted after the
    // read above therefore matches nothing, and the missing row becomes the refusal.
    const [row] = await end(and(eq(payrollRecords.id, id), eq(payrollRecords.status, 'draft')))
    if (!row) throw refuse(409, 'PAYROLL_NOT_DRAFT', '只有草稿可以作废或删除；已过账的工资单请冲销其凭证')
    return toRecord(row, (await staffOf(db, [employeeId])).get(employeeId)?.name ?? '—')
  })
}

/**
 * The row stays, with the status void, so unlike a deletion it can still be read afterwards.
 */
export async function voidWage(call: CallOf<typeof payrollRecordsApi.void>) {
  const { db, now, record } = call
  const wage = await endDraft(call, (draft) =>
    db.update(payrollRecords).set({ status: 'void', updatedAt: now }).where(draft).returning(),
  )
  record({ action: 'cancel', ...subjectOf(wage) })
  return { success: true as const }
}

/**
 * Nothing of the row is left in the table, so the audit entry carries its old values.
 */
export async function removeWage(call: CallOf<typeof payrollRecordsApi.remove>) {
  const wage = await endDraft(call, (draft) => call.db.delete(payrollRecords).where(draft).returning())
  call.record({ action: 'delete', ...subjectOf(wage), oldValues: { ...wage } })
  return { success: true as const }
}
