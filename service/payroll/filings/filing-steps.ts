/*
 * Moves a month's filing between pending, filed and paid, and books its payment. Marking and
 * paying both go through `lockFiling`, which ticks off the calendar's task, locks all filings and
 * reads the wanted one again, so that checks and amounts rest on the locked state. `followTick`
 * goes the other way, from a tick in the calendar to the filing. A payment first tries to link a
 * voucher that is already booked, then sets off what other months overpaid, and books a new
 * voucher for what remains.
 */
import { eq } from 'drizzle-orm'
import { accountingDay, type Day } from '#domain/dates.ts'
import { type Cents, formatAmount, toCents, toDecimal } from '#domain/money.ts'
import type { IitFiling, iitFilingsApi, PaidIitFiling } from '#domain/payroll/filings/api.ts'
import { accountToPayFrom } from '../../banking/index.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { statusChange } from '../../core/audit/audit.ts'
import type { AnswerTo } from '../../core/events.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, refuse } from '../../core/refusal.ts'
import { type filingTicked, tickOff } from '../../tax/index.ts'
import { iitFilings, iitPayments, incomePostings } from '../tables.ts'
import { findBookedPayment } from './booked-payment.ts'
import {
  type Filing,
  lockFilings,
  readFiling,
  readFilings,
  setOffFor,
  showFiling,
  withheldRule,
} from './filed-income.ts'
import { accountOfHeldTax, linesToPay } from './held-tax.ts'
import { bookPosting } from './post-income.ts'
import { setOff } from './set-off.ts'

/**
 * Nothing is posted to any month or paid for it until the transaction has ended. The calendar's task is done with it, and
 * comes first: whoever ticks it off there holds the two in that order.
 */
async function lockFiling({
  db,
  params,
  user,
  now,
}: CallOf<typeof iitFilingsApi.markFiled | typeof iitFilingsApi.pay>) {
  // This first reading refuses an unknown id and supplies the period for the task; its amounts may
  // be outdated by the time the locks are held.
  const { id, period } = await readFiling(db, existingId(params.id, '个税申报'))
  await tickOff(db, { rule: withheldRule, period, userId: user.id, now })
  await lockFilings(db)
  return readFiling(db, id)
}

const named = ({ id, period }: Filing) =>
  ({ entityType: 'iit_filing', entityId: id, entityDescription: `${period} 个税申报` }) as const

/**
 * Nothing owed is not enough: a month with 0 tax and no payment is filed, not paid.
 */
const filedStatus = ({ paid_at, unpaid }: Filing): 'paid' | 'filed' =>
  paid_at !== null && unpaid <= 0n ? 'paid' : 'filed'

export const followTick: AnswerTo<typeof filingTicked> = async (db, ticked) => {
  if (ticked.rule !== withheldRule) return
  const [row] = await db.select().from(iitFilings).where(eq(iitFilings.period, ticked.period)).for('update')
  // A missing filing stops here too, as undefined equals neither status. A paid one is not
  // reopened when its task is unticked.
  if (row?.status !== (ticked.isDone ? 'pending' : 'filed')) return
  const state = ticked.isDone
    ? { status: filedStatus(await readFiling(db, row.id)), filedAt: accountingDay(ticked.now) }
    : { status: 'pending' as const, filedAt: null }
  await db
    .update(iitFilings)
    .set({ ...state, updatedAt: ticked.now })
    .where(eq(iitFilings.id, row.id))
}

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
  return showFiling(db, filing.id)
}

/** Pays what is left of the month's tax, less what was paid too much for others. */
export async function payTax(call: CallOf<typeof iitFilingsApi.pay>): Promise<PaidIitFiling> {
  const { db, body, now, record } = call
  if (body.payment_date > accountingDay(now)) throw refuse(422, 'VALIDATION_ERROR', '缴款日期不能晚于今天，请重新选择')
  const filing = await lockFiling(call)
  const { id, period, unpaid } = filing
  if (unpaid <= 0n) throw refuse(409, 'IIT_FILING_PAID', `${period} 没有待缴的个税，请刷新后查看`)
  const filings = await readFilings(db)
  // With 1000.00 unpaid and 300.00 overpaid elsewhere, 700.00 has to be what the caller confirmed;
  // a posting or payment made since then changes the sum, and the request is refused.
  const amount = unpaid - setOffFor(filing, filings)
  if (amount !== toCents(body.amount))
    throw changedMeanwhile(`应缴金额已变为 ${formatAmount(amount)}，请刷新后重新确认`)
  // The full unpaid sum is looked for first, so a voucher for 1000.00 is linked even where 300.00
  // could be set off, and that 300.00 remains for another month.
  const payment = (await linkPayment(call, filing, unpaid)) ?? (await payRest(call, filing, filings, amount))
  await db.update(iitFilings).set({ status: 'paid', updatedAt: now }).where(eq(iitFilings.id, id))
  record({
    action: 'post',
    ...named(filing),
    newValues: { payment_date: payment.day, amount: toDecimal(payment.amount), entry_number: payment.entryNumber },
  })
  const { entryNumber, wasBooked } = payment
  return {
    ...(await showFiling(db, id)),
    entry_number: entryNumber,
    booked_before: wasBooked ? entryNumber : undefined,
  }
}

interface Payment {
  day: Day
  amount: Cents
  /**
   * Undefined when set-off covers everything and nothing is booked.
   */
  entryNumber: string | undefined
  wasBooked: boolean
}

/** Somebody may have paid all of it, whatever could have been set off. */
async function linkPayment(call: PayCall, filing: Filing, amount: Cents): Promise<Payment | undefined> {
  const { db } = call
  const { period } = filing
  const booked = await findBookedPayment(db, { period, unpaid: amount }, await accountOfHeldTax(db, period))
  if (!booked) return undefined
  // The day is that of the voucher found, not the one in the request.
  await keepPayment(call, filing, { day: booked.day, amount, entryId: booked.id })
  return { day: booked.day, amount, entryNumber: booked.number, wasBooked: true }
}

async function payRest(call: PayCall, filing: Filing, filings: readonly Filing[], amount: Cents): Promise<Payment> {
  const { db, body, now } = call
  const { period, unpaid } = filing
  const day = body.payment_date
  if (amount < unpaid) await setOff(db, filing, filings, now)
  if (amount === 0n) return { day, amount, entryNumber: undefined, wasBooked: false }
  // With no set-off `amount` is the same sum `payTax` has just searched for, so a second search is
  // run only for a reduced one.
  const booked = amount < unpaid ? await linkPayment(call, filing, amount) : undefined
  if (booked) return booked
  const held = await linesToPay(db, period, amount)
  // Positive is debit and negative credit: the held lines clear the liability and this one takes
  // the money from the paying account, so the voucher balances only if they add up to `amount`.
  const lines = [...held, { accountId: await accountToPayFrom(db), amount: -amount }]
  const postingId = await keepPayment(call, filing, { day, amount })
  const voucher = { date: day, description: `缴纳 ${period} 代扣个税`, lines }
  const entryNumber = await bookPosting(db, authorOf(call), postingId, voucher, now)
  return { day, amount, entryNumber, wasBooked: false }
}

type PayCall = CallOf<typeof iitFilingsApi.pay>

async function keepPayment(
  { db, member: { workspaceId }, now }: PayCall,
  { id: filingId, period }: Filing,
  { day, amount, entryId }: { day: Day; amount: Cents; entryId?: string },
): Promise<string> {
  const postingId = newId(now.getTime())
  // The posting is inserted before the payment that refers to it. A linked voucher is given as
  // `entryId` at once; for a new one it is left out, and `bookPosting` is called with the
  // posting's id afterwards.
  await db.insert(incomePostings).values({ workspaceId, id: postingId, kind: 'tax_payment', period, entryId })
  await db.insert(iitPayments).values({ workspaceId, id: newId(now.getTime()), filingId, day, amount, postingId })
  return postingId
}
