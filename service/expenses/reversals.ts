import { and, eq } from 'drizzle-orm'
import {
  voucherChanged,
  voucherComesToBooks,
  voucherPosted,
  voucherReversed,
  voucherUnposted,
} from '../bookkeeping/index.ts'
import { journalEntries } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database.ts'
import { whenever } from '../core/events.ts'
import { newId } from '../core/ids.ts'
import { refuse } from '../core/refusal.ts'
import { paymentOrigin } from './pay-claim.ts'
import { expenseApprovals, expenseClaims } from './tables.ts'

/** The claim that a voucher has paid, whether or not that still counts. */
async function claimPaidBy(db: Db, entryId: string | null) {
  if (!entryId) return undefined
  const [paid] = await db
    .select({ id: expenseClaims.id, number: expenseClaims.claimNumber })
    .from(journalEntries)
    .innerJoin(expenseApprovals, eq(expenseApprovals.id, journalEntries.originId))
    .innerJoin(expenseClaims, eq(expenseClaims.id, expenseApprovals.claimId))
    .where(and(eq(journalEntries.id, entryId), eq(journalEntries.originType, paymentOrigin)))
  return paid
}

/** Like paying: the claim before the books. */
whenever(voucherComesToBooks, async (db, { reversesEntryId }) => {
  const claim = await claimPaidBy(db, reversesEntryId)
  if (claim) await db.select().from(expenseClaims).where(eq(expenseClaims.id, claim.id)).for('update')
})

/** The money is back, so the claim waits to be paid again. */
whenever(voucherPosted, async (db, { workspaceId, entryNumber, reversesEntryId, userId, now }) => {
  const claim = await claimPaidBy(db, reversesEntryId)
  if (!claim || !reversesEntryId) return
  const back = await db
    .update(expenseClaims)
    .set({ status: 'approved', reimbursedAt: null, journalEntryId: null })
    .where(and(eq(expenseClaims.id, claim.id), eq(expenseClaims.journalEntryId, reversesEntryId)))
  if (back.rowCount === 0) return
  const comment = `付款凭证已由 ${entryNumber} 冲销，报销单恢复为“已通过”`
  await db.insert(expenseApprovals).values({
    workspaceId,
    id: newId(now.getTime()),
    claimId: claim.id,
    action: 'comment',
    comment,
    userId,
    createdAt: now,
  })
})

const fixed =
  (advice: string) =>
  async (db: Db, { entryNumber, reversesEntryId }: { entryNumber: string; reversesEntryId: string | null }) => {
    const claim = await claimPaidBy(db, reversesEntryId)
    if (claim)
      throw refuse(409, 'EXPENSE_REVERSAL_FIXED', `凭证 ${entryNumber} 冲销了报销单 ${claim.number} 的付款，${advice}`)
  }

/** With other amounts it would no longer undo what it takes back. */
whenever(voucherChanged, fixed('不能修改；不需要冲销时请直接删除'))
/** Either would book the first voucher again, but not the claim. */
whenever(voucherUnposted, fixed('不能反过账；请在费控报销中重新确认报销'))
whenever(voucherReversed, fixed('不能再次冲销；请在费控报销中重新确认报销'))
