import { asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { WithheldKind } from '#domain/payroll/kinds.ts'
import {
  reversalOf,
  reverseAtOnce,
  type TakenBackBy,
  type voucherComesToBooks,
  type voucherPosted,
  type voucherReversed,
  type voucherUnposted,
} from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import { type AnswerTo, announce, happening } from '../../core/events.ts'
import { refuse } from '../../core/refusal.ts'
import { iitFilings, iitPayments, incomePostings, payrollRecords, withheldIncome } from '../tables.ts'
import { lockEmployees } from '../tax-year/index.ts'
import { lockFilings } from './filed-income.ts'

/** Records are drafts again. Told with the staff's rows locked, so that their year can be worked out anew. */
export const incomeTakenBack = happening<{
  kind: 'wage' | WithheldKind
  period: string
  employeeIds: string[]
  now: Date
}>()

type Posting = typeof incomePostings.$inferSelect

async function postingOf(db: Db, entryId: string | null): Promise<Posting | undefined> {
  if (!entryId) return undefined
  const [posting] = await db
    .select()
    .from(incomePostings)
    .where(or(eq(incomePostings.entryId, entryId), eq(incomePostings.costEntryId, entryId)))
  return posting
}

/** Of wages that were paid in another month than their own, the voucher that goes with this one. */
const otherThan = (entryId: string | null, { entryId: payment, costEntryId: cost }: Posting): string | null =>
  entryId === payment ? cost : payment

const recordsOf = ({ kind }: Posting) => (kind === 'wage' ? payrollRecords : withheldIncome)

/** In the order in which posting and paying lock them: people, records, filing. */
export const lockIncome: AnswerTo<typeof voucherComesToBooks> = async (db, { reversesEntryId }) => {
  const posting = await postingOf(db, reversesEntryId)
  if (!posting) return
  if (posting.kind !== 'tax_payment') {
    const table = recordsOf(posting)
    const records = await db.select({ employeeId: table.employeeId }).from(table).where(eq(table.postingId, posting.id))
    await lockEmployees(
      db,
      records.flatMap(({ employeeId }) => employeeId ?? []),
    )
    await db
      .select({ id: table.id })
      .from(table)
      .where(eq(table.postingId, posting.id))
      .orderBy(asc(table.id))
      .for('update')
  }
  await lockFilings(db)
}

/** One of the two would leave the books with a cost that nobody is owed, or with a payment of nothing. */
export const takeBackBoth: AnswerTo<typeof voucherComesToBooks> = async (
  db,
  { workspaceId, userId, reversesEntryId, now },
) => {
  const posting = await postingOf(db, reversesEntryId)
  const other = posting && otherThan(reversesEntryId, posting)
  if (other) await reverseAtOnce(db, { workspaceId, userId }, other, now)
}

/** So that nobody reviews a second reversal, which is written with the first. */
export const reverseOnce: AnswerTo<typeof voucherReversed> = async (db, { entryId, entryNumber }) => {
  const found = await postingOf(db, entryId)
  const other = found && otherThan(entryId, found)
  if (!other) return
  await db.select({ id: incomePostings.id }).from(incomePostings).where(eq(incomePostings.id, found.id)).for('update')
  const reversal = await reversalOf(db, other)
  if (!reversal) return
  const advice = `冲销凭证 ${reversal.entryNumber} 过账时会一并冲销本凭证，无需单独冲销`
  throw refuse(409, 'REVERSED_TOGETHER', `${entryNumber} 的工资计提与发放须一起冲销：${advice}`)
}

export const takeBack: AnswerTo<typeof voucherPosted> = async (db, { reversesEntryId, now }) => {
  const posting = await postingOf(db, reversesEntryId)
  if (!posting) return
  if (posting.kind === 'tax_payment') await takeBackPayment(db, posting, now)
  else await takeBackIncome(db, posting, posting.kind, now)
}

/** It may have come to count for other months than its own. */
async function takeBackPayment(db: Db, { id }: Posting, now: Date): Promise<void> {
  const parts = await db
    .update(iitPayments)
    .set({ takenBackAt: now })
    .where(eq(iitPayments.postingId, id))
    .returning({ filingId: iitPayments.filingId })
  await db
    .update(iitFilings)
    .set({
      status: sql`case when ${iitFilings.filedAt} is null then 'pending' else 'filed' end`,
      updatedAt: now,
    })
    .where(
      inArray(
        iitFilings.id,
        parts.map(({ filingId }) => filingId),
      ),
    )
}

async function takeBackIncome(db: Db, posting: Posting, kind: 'wage' | WithheldKind, now: Date): Promise<void> {
  const { period } = posting
  const table = recordsOf(posting)
  const freed = await db
    .update(table)
    .set({ status: 'draft', postingId: null, updatedAt: now })
    .where(eq(table.postingId, posting.id))
    .returning({ employeeId: table.employeeId })
  await db
    .update(iitFilings)
    .set({ status: 'pending', filedAt: null, updatedAt: now })
    .where(eq(iitFilings.period, period))
  const employeeIds = [...new Set(freed.flatMap(({ employeeId }) => employeeId ?? []))].sort()
  await announce(db, incomeTakenBack, { kind, period, employeeIds, now })
}

/** Only a payment that somebody wrote by hand can be unposted; what becomes of it is theirs again. */
export const unlinkPayment: AnswerTo<typeof voucherUnposted> = async (db, { entryId, now }) => {
  const payment = await postingOf(db, entryId)
  if (!payment) return
  await takeBackPayment(db, payment, now)
  await db.update(incomePostings).set({ entryId: null }).where(eq(incomePostings.id, payment.id))
}

export const incomeTakenBackBy: TakenBackBy = async (db, reversedEntryId) => {
  const posting = await postingOf(db, reversedEntryId)
  if (!posting) return undefined
  return posting.kind === 'tax_payment'
    ? { what: `冲销了 ${posting.period} 的个税缴款`, instead: '请在“个税申报汇总”中重新缴款' }
    : { what: `冲销了 ${posting.period} 代扣个税的所得`, instead: '请重新过账已恢复为草稿的记录' }
}
