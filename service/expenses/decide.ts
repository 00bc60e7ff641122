/*
 * Approves, rejects or reimburses a claim. The claim is read and checked first, then its status is
 * moved by an update that succeeds for one caller; what follows, from the approval record and the
 * log to the payment and the news, runs only for that caller. The answer is read afresh at the
 * end, so it shows the new state.
 */
import { and, eq, inArray } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import { type ClaimDecision, ClaimDecisions } from '#domain/expenses/statuses.ts'
import { statusChange } from '../core/audit/audit.ts'
import { newId } from '../core/ids.ts'
import { notify } from '../core/news/notify.ts'
import { unlearn } from '../learning/index.ts'
import { payClaim } from './pay-claim.ts'
import { amountOf, type ClaimRow, findClaim, readClaim, standsElsewhere } from './read-claims.ts'
import { expenseApprovals, expenseClaims } from './tables.ts'
import { checkMayDecide, type Viewer } from './who-decides.ts'
import { logClaim } from './write-claims.ts'

const marksOf = (decision: ClaimDecision, now: Date, comment: string | null): Partial<ClaimRow> =>
  ({
    approve: { approvedAt: now },
    reject: { rejectReason: comment },
    reimburse: { reimbursedAt: now },
  })[decision]

/** Of two people who decide at once, one wins and the other learns where the claim stands. */
export async function decide(
  viewer: Viewer,
  id: string,
  decision: ClaimDecision,
  { words, paidOn }: { words?: string | undefined; paidOn?: Day | undefined } = {},
): Promise<ExpenseClaimDetail> {
  const { db, user, member, now } = viewer
  const { from, to } = ClaimDecisions[decision]
  const { claim } = await findClaim(viewer, id)
  // Spares the further work when the claim has plainly moved on; the update below is what settles
  // a race.
  if (!from.some((status) => status === claim.status)) throw standsElsewhere(claim)
  await checkMayDecide(viewer, claim, decision)
  const comment = words || null
  // The allowed statuses are asked for once more in the update itself. If two people approve at
  // once, the second finds no row left in such a status, gets a count of 0 and is told the status
  // as it is by then.
  const decided = await db
    .update(expenseClaims)
    .set({ status: to, ...marksOf(decision, now, comment) })
    .where(and(eq(expenseClaims.id, id), inArray(expenseClaims.status, [...from])))
  if (decided.rowCount === 0) throw standsElsewhere((await findClaim(viewer, id)).claim)
  const approval = { workspaceId: member.workspaceId, id: newId(now.getTime()), claimId: id, userId: user.id }
  await db.insert(expenseApprovals).values({ ...approval, action: decision, comment, createdAt: now })
  // The row was read before the update, so claim.status is still the old status here.
  await logClaim(db, decision, claim, statusChange(claim.status, to))
  // Rejecting takes back what was learnt when the claim was submitted.
  if (decision === 'reject') await unlearn(db, { action: 'expense_claim_submitted', recordId: id })
  if (decision === 'reimburse') await payClaim(viewer, claim, { id: approval.id, day: paidOn })
  await tellApplicant(viewer, claim, decision, comment)
  return readClaim(viewer, id)
}

async function tellApplicant(
  { db, user, now }: Viewer,
  claim: ClaimRow,
  decision: ClaimDecision,
  comment: string | null,
): Promise<void> {
  // People who decide on their own claim know the outcome already.
  if (claim.createdBy === user.id) return
  const { claimNumber, title } = claim
  const news = {
    approve: ['expense_claim_approved', '已通过', `“${title}”已通过审批，等待付款。`],
    reject: ['expense_claim_rejected', '被驳回', `“${title}”未通过审批。原因：${comment}`],
    reimburse: ['expense_claim_reimbursed', '已报销', `“${title}”的 ${amountOf(claim)} 已付款。`],
  } as const
  const [type, outcome, content] = news[decision]
  const notice = { type, workspaceId: claim.workspaceId, title: `报销单 ${claimNumber} ${outcome}`, content }
  await notify(db, [claim.createdBy], { ...notice, metadata: { claim_id: claim.id } }, now)
}
