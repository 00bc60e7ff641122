/*
 * Settles who may approve, reject or reimburse a claim, from the rights of the viewer and of the
 * other members. decisionsOf answers for many claims after one round of queries, to show what is
 * open to the viewer; checkMayDecide guards a single decision and throws. Both rest on holds and
 * isAlone, so they follow the same rule on own claims.
 */
import { type ClaimDecision, ClaimDecisions, isToReview } from '#domain/expenses/statuses.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { can, type Member, membersWho } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import type { ClaimRow } from './read-claims.ts'

/** Who looks at claims, or acts on them. */
export interface Viewer {
  db: Db
  user: { id: string }
  member: Member
  now: Date
}

/** Paying a claim makes a voucher. */
const rights = {
  approve: ['expense:approve'],
  reject: ['expense:approve'],
  reimburse: ['expense:approve', 'entries:create'],
} as const satisfies Record<ClaimDecision, readonly PermissionCode[]>

const holds = ({ member }: Viewer, decision: ClaimDecision) => rights[decision].every((code) => can(member, code))

/**
 * True when no other single member has all the rights for the decision. If A and B may approve but
 * only A and C may create entries, A is alone in reimbursing: B and C each lack one right.
 */
async function isAlone({ db, user, now }: Viewer, decision: ClaimDecision): Promise<boolean> {
  const holders = await Promise.all(rights[decision].map((code) => membersWho(db, code, now)))
  const [first = [], ...others] = holders
  return !first.some((id) => id !== user.id && others.every((ids) => ids.includes(id)))
}

type Standing = Pick<ClaimRow, 'status' | 'createdBy'>

/** Nobody decides on a claim of their own unless nobody else could, or a company of one could never pay its owner. */
export async function decisionsOf(viewer: Viewer): Promise<(claim: Standing) => boolean> {
  const [toReview, toPay] = await Promise.all(
    (['approve', 'reimburse'] as const).map(async (decision) => ({
      isHeld: holds(viewer, decision),
      isAlone: holds(viewer, decision) && (await isAlone(viewer, decision)),
    })),
  )
  // Needs no further queries, so it can run over a whole list. A status that is neither to review
  // nor approved has no next decision and gives false.
  return ({ status, createdBy }) => {
    const next = isToReview(status) ? toReview : status === 'approved' ? toPay : undefined
    return next?.isHeld === true && (createdBy !== viewer.user.id || next.isAlone)
  }
}

/**
 * Looks at rights and ownership only; whether the claim's status allows the decision is left to
 * the caller.
 */
export async function checkMayDecide(viewer: Viewer, { createdBy }: Standing, decision: ClaimDecision): Promise<void> {
  if (!holds(viewer, decision)) {
    throw refuse(403, 'FORBIDDEN', '确认报销会生成记账凭证，需要“创建记账凭证”权限，请联系管理员授予')
  }
  if (createdBy !== viewer.user.id || (await isAlone(viewer, decision))) return
  const act = ClaimDecisions[decision].to === 'reimbursed' ? '确认报销' : '审批'
  throw refuse(403, 'EXPENSE_CLAIM_OWN', `不能${act}本人的报销单，请由其他有权限的成员处理`)
}
