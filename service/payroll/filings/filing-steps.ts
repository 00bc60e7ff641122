import { eq } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import { formatAmount, toCents, toDecimal } from '#domain/money.ts'
import type { iitFilings as contract, IitFiling, PaidIitFiling } from '#domain/payroll/filings/api.ts'
import { accountToPayFrom } from '../../banking/index.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database.ts'
import { whenever } from '../../core/events.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import type { CallOf } from '../../core/serve.ts'
import { filingTicked, tickOff } from '../../tax/index.ts'
import { iitFilings, iitPayments, incomePostings } from '../tables.ts'
import { findBookedPayment } from './booked-payment.ts'
import { type Filing, readFiling, toFiling } from './filed-income.ts'
import { linesOfHeldTax } from './held-tax.ts'
import { bookPosting } from './post-income.ts'

/** Nothing is posted to the month or paid for it until the transaction has ended. */
async function lockFiling(db: Db, given: string): Promise<Filing> {
  const id = existingId(given, '个税申报')
  const [row] = await db.select().from(iitFilings).where(eq(iitFilings.id, id)).for('update')
  if (!row) throw notFound('个税申报')
  return readFiling(db, id)
}

const named = ({ id, period }: Filing) =>
  ({ entityType: 'iit_filing', entityId: id, entityDescription: `${period} 个税申报` }) as const

const rule = 'iit_withholding'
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

export async function markFiled({
  db,
  user,
  params,
  body,
  now,
  record,
}: CallOf<typeof contract.markFiled>): Promise<IitFiling> {
  const today = accountingDay(now)
  const { filed_at: filedAt = today } = body
  if (filedAt > today) throw refuse(422, 'VALIDATION_ERROR', '申报日期不能晚于今天，请重新选择')
  const filing = await lockFiling(db, params.id)
  if (filing.status !== 'pending') throw refuse(409, 'IIT_FILING_FILED', `${filing.period} 已申报，请刷新后查看`)
  await db
    .update(iitFilings)
    .set({ status: filedStatus(filing), filedAt, remark: body.remark, updatedAt: now })
    .where(eq(iitFilings.id, filing.id))
  await tickOff(db, { rule, period: filing.period, userId: user.id, now })
  record({ action: 'confirm', ...named(filing) })
  return toFiling(await readFiling(db, filing.id))
}

/** Pays what is left of the month's tax, and books it on the day of the payment unless somebody has done so before. */
export async function payTax(call: CallOf<typeof contract.pay>): Promise<PaidIitFiling> {
  const { db, params, body, now, record, member } = call
  const { payment_date: day } = body
  if (day > accountingDay(now)) throw refuse(422, 'VALIDATION_ERROR', '缴款日期不能晚于今天，请重新选择')
  const filing = await lockFiling(db, params.id)
  const { period, unpaid } = filing
  if (unpaid <= 0n) throw refuse(409, 'IIT_FILING_PAID', `${period} 没有待缴的个税，请刷新后查看`)
  if (unpaid !== toCents(body.amount)) {
    throw refuse(409, 'IIT_AMOUNT_CHANGED', `应缴金额已变为 ${formatAmount(unpaid)}，请刷新后重新确认`)
  }
  const { workspaceId } = member
  const postingId = newId(now.getTime())
  const held = await linesOfHeldTax(db, period)
  const booked = await findBookedPayment(db, filing, held)
  await db
    .insert(incomePostings)
    .values({ workspaceId, id: postingId, kind: 'tax_payment', period, entryId: booked?.id })
  const payment = { filingId: filing.id, day: booked?.day ?? day, amount: unpaid, postingId }
  await db.insert(iitPayments).values({ workspaceId, id: newId(now.getTime()), ...payment })
  const entryNumber = booked?.number ?? (await bookPayment())
  await db.update(iitFilings).set({ status: 'paid', updatedAt: now }).where(eq(iitFilings.id, filing.id))
  await tickOff(db, { rule, period, userId: call.user.id, now })
  record({
    action: 'post',
    ...named(filing),
    newValues: { payment_date: payment.day, amount: toDecimal(unpaid), entry_number: entryNumber },
  })
  return { ...toFiling(await readFiling(db, filing.id)), booked_before: booked?.number }

  async function bookPayment(): Promise<string> {
    const lines = [...held, { accountId: await accountToPayFrom(db), amount: -unpaid }]
    const voucher = { date: day, description: `缴纳 ${period} 代扣个税`, lines }
    return bookPosting(db, authorOf(call), postingId, voucher, now)
  }
}
