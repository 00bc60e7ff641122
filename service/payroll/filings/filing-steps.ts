import { eq } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import { formatAmount, toCents, toDecimal } from '#domain/money.ts'
import type { IitFiling, iitFilingsApi, PaidIitFiling } from '#domain/payroll/filings/api.ts'
import { accountToPayFrom } from '../../banking/index.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { statusChange } from '../../core/audit/audit.ts'
import { whenever } from '../../core/events.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, refuse } from '../../core/refusal.ts'
import { filingTicked, tickOff } from '../../tax/index.ts'
import { iitFilings, iitPayments, incomePostings } from '../tables.ts'
import { findBookedPayment } from './booked-payment.ts'
import { type Filing, readFiling, toFiling } from './filed-income.ts'
import { linesOfHeldTax } from './held-tax.ts'
import { bookPosting } from './post-income.ts'

const rule = 'iit_withholding'

/**
 * Nothing is posted to the month or paid for it until the transaction has ended. The calendar's task is done with it, and
 * comes first: whoever ticks it off there holds the two in that order.
 */
async function lockFiling({
  db,
  params,
  user,
  now,
}: CallOf<typeof iitFilingsApi.markFiled | typeof iitFilingsApi.pay>) {
  const { id, period } = await readFiling(db, existingId(params.id, '个税申报'))
  await tickOff(db, { rule, period, userId: user.id, now })
  await db.select().from(iitFilings).where(eq(iitFilings.id, id)).for('update')
  return readFiling(db, id)
}

const named = ({ id, period }: Filing) =>
  ({ entityType: 'iit_filing', entityId: id, entityDescription: `${period} 个税申报` }) as const

const filedStatus = ({ paid_at, unpaid }: Filing): 'paid' | 'filed' =>
  paid_at !== null && unpaid <= 0n ? 'paid' : 'filed'

whenever(filingTicked, async (db, ticked) => {
  if (ticked.rule !== rule) return
  const [row] = await db.select().from(iitFilings).where(eq(iitFilings.period, ticked.period)).for('update')
  if (row?.status !== (ticked.isDone ? 'pending' : 'filed')) return
  const state = ticked.isDone
    ? { status: filedStatus(await readFiling(db, row.id)), filedAt: accountingDay(ticked.now) }
    : { status: 'pending' as const, filedAt: null }
  await db
    .update(iitFilings)
    .set({ ...state, updatedAt: ticked.now })
    .where(eq(iitFilings.id, row.id))
})

export async function markFiled(call: CallOf<typeof iitFilingsApi.markFiled>): Promise<IitFiling> {
  const { db, body, now, record } = call
  const today = accountingDay(now)
  const { filed_at: filedAt = today } = body
  if (filedAt > today) throw refuse(422, 'VALIDATION_ERROR', '申报日期不能晚于今天，请重新选择')
  const filing = await lockFiling(call)
  if (filing.status !== 'pending') throw refuse(409, 'IIT_FILING_FILED', `${filing.period} 已申报，请刷新后查看`)
  await db
    .update(iitFilings)
    .set({ status: filedStatus(filing), filedAt, remark: body.remark, updatedAt: now })
    .where(eq(iitFilings.id, filing.id))
  record({ action: 'confirm', ...named(filing), ...statusChange(filing.status, filedStatus(filing)) })
  return toFiling(await readFiling(db, filing.id))
}

/** Pays what is left of the month's tax. */
export async function payTax(call: CallOf<typeof iitFilingsApi.pay>): Promise<PaidIitFiling> {
  const { db, body, now, record } = call
  if (body.payment_date > accountingDay(now)) throw refuse(422, 'VALIDATION_ERROR', '缴款日期不能晚于今天，请重新选择')
  const filing = await lockFiling(call)
  const { id, period, unpaid } = filing
  if (unpaid <= 0n) throw refuse(409, 'IIT_FILING_PAID', `${period} 没有待缴的个税，请刷新后查看`)
  if (unpaid !== toCents(body.amount))
    throw refuse(409, 'IIT_AMOUNT_CHANGED', `应缴金额已变为 ${formatAmount(unpaid)}，请刷新后重新确认`)
  const { day, entryNumber, wasBooked } = await bookPayment(call, filing)
  await db.update(iitFilings).set({ status: 'paid', updatedAt: now }).where(eq(iitFilings.id, id))
  record({
    action: 'post',
    ...named(filing),
    newValues: { payment_date: day, amount: toDecimal(unpaid), entry_number: entryNumber },
  })
  return { ...toFiling(await readFiling(db, id)), booked_before: wasBooked ? entryNumber : undefined }
}

/** On the day of the payment, unless somebody has booked it before, as from the bank's line. */
async function bookPayment(call: CallOf<typeof iitFilingsApi.pay>, filing: Filing) {
  const { db, body, now, member } = call
  const { workspaceId } = member
  const { id: filingId, period, unpaid: amount } = filing
  const held = await linesOfHeldTax(db, period)
  const booked = await findBookedPayment(db, filing, held)
  const { day = body.payment_date } = booked ?? {}
  const postingId = newId(now.getTime())
  await db
    .insert(incomePostings)
    .values({ workspaceId, id: postingId, kind: 'tax_payment', period, entryId: booked?.id })
  await db.insert(iitPayments).values({ workspaceId, id: newId(now.getTime()), filingId, day, amount, postingId })
  if (booked) return { day, entryNumber: booked.number, wasBooked: true }
  const lines = [...held, { accountId: await accountToPayFrom(db), amount: -amount }]
  const voucher = { date: day, description: `缴纳 ${period} 代扣个税`, lines }
  return { day, entryNumber: await bookPosting(db, authorOf(call), postingId, voucher, now), wasBooked: false }
}
