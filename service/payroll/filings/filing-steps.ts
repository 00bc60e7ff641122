import { eq } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import { formatAmount, toCents, toDecimal } from '#domain/money.ts'
import type { iitFilings as contract, IitFiling } from '#domain/payroll/filings/api.ts'
import { accountToPayFrom } from '../../banking/index.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import type { CallOf } from '../../core/serve.ts'
import { iitFilings, iitPayments, incomePostings } from '../tables.ts'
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

export async function markFiled({
  db,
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
  const isPaid = filing.paid_at !== null && filing.unpaid <= 0n
  await db
    .update(iitFilings)
    .set({
      status: isPaid ? 'paid' : 'filed',
      filedAt,
      remark: body.remark,
      updatedAt: now,
    })
    .where(eq(iitFilings.id, filing.id))
  record({ action: 'confirm', ...named(filing) })
  return toFiling(await readFiling(db, filing.id))
}

/** Pays what is left of the month's tax, and books it on the day of the payment. */
export async function payTax(call: CallOf<typeof contract.pay>): Promise<IitFiling> {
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
  await db.insert(incomePostings).values({ workspaceId, id: postingId, kind: 'tax_payment', period })
  await db
    .insert(iitPayments)
    .values({ workspaceId, id: newId(now.getTime()), filingId: filing.id, day, amount: unpaid, postingId })
  const lines = [...(await linesOfHeldTax(db, period)), { accountId: await accountToPayFrom(db), amount: -unpaid }]
  const description = `缴纳 ${period} 代扣个税`
  const entryNumber = await bookPosting(db, authorOf(call), postingId, { date: day, description, lines }, now)
  await db.update(iitFilings).set({ status: 'paid', updatedAt: now }).where(eq(iitFilings.id, filing.id))
  record({
    action: 'post',
    ...named(filing),
    newValues: { payment_date: day, amount: toDecimal(unpaid), entry_number: entryNumber },
  })
  return toFiling(await readFiling(db, filing.id))
}
