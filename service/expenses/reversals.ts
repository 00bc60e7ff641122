/*
 * Keeps claims in step with the books when the voucher that paid them is reversed. The way back
 * leads from the voucher to its origin, the approval row of the payment, and from there to the
 * claim. One answer locks the claim, one sets it back to approved and notes why, and one words
 * what the reversal has undone. Vouchers that reverse no payment of a claim have no effect here.
 */
import { and, eq } from 'drizzle-orm'
import type { TakenBackBy, voucherComesToBooks, voucherPosted } from '../bookkeeping/index.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { statusChange } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import type { AnswerTo } from '../core/events.ts'
import { newId } from '../core/ids.ts'
import { paymentOrigin } from './pay-claim.ts'
import { expenseApprovals, expenseClaims } from './tables.ts'
import { logClaim } from './write-claims.ts'

/** The claim that a voucher has paid, whether or not that still counts. */
async function claimPaidBy(db: Db, entryId: string | null) {
  if (!entryId) return undefined
  // The search follows the voucher's origin and not the claim's journalEntryId, because reopening
  // clears that link while the origin stays.
  const [paid] = await db
    .select({ id: expenseClaims.id, claimNumber: expenseClaims.claimNumber })
    .from(vouchers)
    .innerJoin(expenseApprovals, eq(expenseApprovals.id, vouchers.originId))
    .innerJoin(expenseClaims, eq(expenseClaims.id, expenseApprovals.claimId))
    .where(and(eq(vouchers.id, entryId), eq(vouchers.originType, paymentOrigin)))
  return paid
}

/** Like paying: the claim before the books. */
export const lockPaidClaim: AnswerTo<typeof voucherComesToBooks> = async (db, { reversesEntryId }) => {
  const claim = await claimPaidBy(db, reversesEntryId)
  // Only the lock matters, not the row that is read. It lasts until the transaction ends. Taking
  // claim and books in opposite orders could leave two transactions waiting for each other.
  if (claim) await db.select().from(expenseClaims).where(eq(expenseClaims.id, claim.id)).for('update')
}

/** The money is back, so the claim waits to be paid again. */
export const reopenClaim: AnswerTo<typeof voucherPosted> = async (
  db,
  { workspaceId, entryNumber, reversesEntryId, userId, now },
) => {
  const claim = await claimPaidBy(db, reversesEntryId)
  if (!claim || !reversesEntryId) return
  // The match on the voucher lets a payment be undone only once. If the claim was already
  // reopened, or has since been paid by another voucher, no row changes and nothing is logged.
  const back = await db
    .update(expenseClaims)
    .set({ status: 'approved', reimbursedAt: null, journalEntryId: null })
    .where(and(eq(expenseClaims.id, claim.id), eq(expenseClaims.journalEntryId, reversesEntryId)))
  if (back.rowCount === 0) return
  await logClaim(db, 'update', claim, statusChange('reimbursed', 'approved'))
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
}

/**
 * Still names the claim after it was reopened or paid again, and gives undefined for a voucher
 * that paid none.
 */
export const paymentTakenBackBy: TakenBackBy = async (db, reversedEntryId) => {
  const claim = await claimPaidBy(db, reversedEntryId)
  return claim && { what: `冲销了报销单 ${claim.claimNumber} 的付款`, instead: '请在费控报销中重新确认报销' }
}
