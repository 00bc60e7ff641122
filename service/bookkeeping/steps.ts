/*
 * Moves a voucher through submitting, approving, rejecting, posting and unposting. The checks run
 * first, then one conditional update changes status and marks, and after it come the log, the
 * announcements and the messages to reviewers or author. That order matters: a refused step ends
 * in a thrown error before the voucher's row is changed or anybody gets a message. The helpers
 * below hold the checks and the message that belong to single steps.
 */
import { and, eq, not } from 'drizzle-orm'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { type VoucherStep, VoucherSteps } from '#domain/bookkeeping/vouchers.ts'
import { statusChange } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { announce } from '../core/events.ts'
import { notify } from '../core/news/notify.ts'
import { refuse } from '../core/refusal.ts'
import { assertOpen } from '../period/index.ts'
import { newsOf, voucherComesToBooks, voucherPosted, voucherUnposted } from './events.ts'
import { readVoucher } from './read-vouchers.ts'
import { checkTransferOpen, reversalOf } from './reversal.ts'
import { accounts, isLeaf, voucherLines, vouchers } from './tables.ts'
import { settleReview, tellReviewersLater } from './tell-reviewers.ts'
import {
  type Author,
  checkNotClosing,
  checkNotOpening,
  lockRow,
  logVoucher,
  rowOf,
  standsElsewhere,
  type VoucherRow,
} from './vouchers.ts'

/**
 * Partial, so that a step sets its own columns and leaves the others as they are.
 */
type Marks = Partial<typeof vouchers.$inferInsert>

/**
 * Builds the marks of all five steps and picks one. Submitting empties reviewersToldAt, so a
 * voucher handed in again doesn't keep the time of the earlier round. Unposting clears who
 * submitted, approved and posted, but leaves the marks of a rejection.
 */
const marksOf = (step: VoucherStep, userId: string, now: Date, reason: string): Marks =>
  ({
    submit: { submittedBy: userId, submittedAt: now, reviewersToldAt: null },
    approve: { approvedBy: userId, approvedAt: now },
    reject: { rejectedBy: userId, rejectedAt: now, rejectReason: reason },
    post: { postedBy: userId, postedAt: now },
    unpost: {
      submittedBy: null,
      submittedAt: null,
      approvedBy: null,
      approvedAt: null,
      postedBy: null,
      postedAt: null,
    },
  })[step]

/** Moves a voucher one step. Of two people who try at once, one wins and the other learns where it stands. */
export async function moveVoucher(
  db: Db,
  { userId }: Author,
  id: string,
  step: VoucherStep,
  now: Date,
  reason = '',
): Promise<JournalEntry> {
  const { from, to } = VoucherSteps[step]
  const row = await rowOf(db, id)
  // Spares the later checks when the step doesn't fit the status. It can't replace the condition
  // in the update, because the status may still change in between.
  if (row.status !== from) throw standsElsewhere(row)
  if (step === 'unpost') {
    checkNotOpening(row)
    checkNotClosing(row, '不能反过账；账目有变动时请再次结转损益')
  }
  if (step === 'submit') await checkChosen(db, row)
  // Approved in a closed period, a voucher could be neither posted nor edited any more.
  if (step === 'approve' || step === 'post' || step === 'unpost') await assertOpen(db, row.entryDate, now)
  // The check concerns the voucher being taken back, not the one being posted, so that row is read
  // too.
  if (step === 'post' && row.reversesEntryId) await checkTransferOpen(db, await rowOf(db, row.reversesEntryId))
  // Locks the row before looking for a reversal, and judges the row that the lock returns instead
  // of the one read above.
  if (step === 'unpost') await checkFree(db, await lockRow(db, id))
  const news = newsOf(row, userId, now)
  // Announced while the voucher still has its old status. As the call is awaited, an error from it
  // stops the posting before the update; voucherPosted follows only once the row has changed.
  if (step === 'post') await announce(db, voucherComesToBooks, news)
  const moved = await db
    .update(vouchers)
    .set({ status: to, updatedAt: now, ...marksOf(step, userId, now, reason) })
    // A draft of another day may have come back posted since it was read.
    .where(and(eq(vouchers.id, id), eq(vouchers.status, from), eq(vouchers.entryDate, row.entryDate)))
  // No row fitted, so somebody else was quicker. The row is read again because the copy from above
  // would name an outdated status.
  if (moved.rowCount === 0) throw standsElsewhere(await rowOf(db, id))
  // The log has its own word for submitting; the other steps are logged under their own names.
  const action = step === 'submit' ? 'submit_review' : step
  await logVoucher(db, action, row, statusChange(from, to))
  if (step === 'post') await announce(db, voucherPosted, news)
  if (step === 'unpost') await announce(db, voucherUnposted, news)
  if (step === 'submit') await tellReviewersLater(db, { workspaceId: row.workspaceId, userId }, now)
  // Either decision ends the wait for a reviewer, so the review is settled before the author hears
  // of it.
  if (step === 'approve' || step === 'reject') {
    await settleReview(db, row, now)
    await tellAuthor(db, row, { userId, reason, isApproved: step === 'approve' }, now)
  }
  // Read afresh at the end, so the answer shows the new status and marks.
  return readVoucher(db, id)
}

/** What takes an earlier voucher back stands where that stood, even if the account has been divided since. */
export async function checkChosen(db: Db, { id, entryNumber, reversesEntryId }: VoucherRow): Promise<void> {
  if (reversesEntryId) return
  // Looks for a line whose account has accounts below it. The first in line order is enough, as
  // the refusal names only one; after it is corrected, the next attempt finds the next.
  const [open] = await db
    .select({ code: accounts.code, name: accounts.name })
    .from(voucherLines)
    .innerJoin(accounts, eq(accounts.id, voucherLines.accountId))
    .where(and(eq(voucherLines.entryId, id), not(isLeaf)))
    .orderBy(voucherLines.lineOrder)
    .limit(1)
  if (!open) return
  const message = `凭证 ${entryNumber} 的科目“${open.code} ${open.name}”有下级科目，请先编辑凭证，选择明细科目`
  throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', message)
}

async function checkFree(db: Db, row: VoucherRow): Promise<void> {
  const { entryNumber, originId } = row
  // Checked first, as it needs no query: the row itself tells whether the voucher has an origin.
  if (originId) {
    throw refuse(409, 'JOURNAL_ENTRY_IN_USE', `凭证 ${entryNumber} 由业务单据生成，不能反过账；如需更正请冲红`)
  }
  const reversal = await reversalOf(db, row.id)
  if (reversal) {
    throw refuse(409, 'JOURNAL_ENTRY_REVERSED', `凭证 ${entryNumber} 已有冲销凭证 ${reversal.entryNumber}，不能反过账`)
  }
}

/**
 * What the author is told about; the reason only appears in the message when the voucher was
 * rejected.
 */
interface Decision {
  userId: string
  reason: string
  isApproved: boolean
}

async function tellAuthor(
  db: Db,
  { id, workspaceId, createdBy, entryNumber, description }: VoucherRow,
  { userId, reason, isApproved }: Decision,
  now: Date,
): Promise<void> {
  // Nobody is told of their own decision, and a voucher without a creator has nobody to tell.
  if (!createdBy || createdBy === userId) return
  const title = isApproved ? `凭证 ${entryNumber} 已审核通过` : `凭证 ${entryNumber} 被退回，请修改后重新提交`
  const content = isApproved ? `“${description}”已审核通过。` : `“${description}”未通过审核。原因：${reason}`
  const type = isApproved ? 'journal_entry_approved' : 'journal_entry_rejected'
  await notify(db, [createdBy], { type, workspaceId, title, content, metadata: { entry_id: id } }, now)
}
