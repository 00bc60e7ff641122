/**
 * Defines the states of a claim, the decisions that move it between them and the actions in its
 * history, with labels for screens. The types come from the objects' keys, so a new state starts
 * with its label.
 */
type Tone = 'neutral' | 'info' | 'warning' | 'success' | 'destructive'

export const ExpenseClaimStatusLabels = {
  draft: '草稿',
  submitted: '待审核',
  under_review: '审核中',
  approved: '已通过',
  rejected: '已驳回',
  reimbursed: '已报销',
  cancelled: '已取消',
} as const
export type ExpenseClaimStatus = keyof typeof ExpenseClaimStatusLabels
/**
 * Keeps the order of the labels. The cast is needed because `Object.keys` returns plain strings.
 */
export const ExpenseClaimStatuses = Object.keys(ExpenseClaimStatusLabels) as ExpenseClaimStatus[]

/** What approvers do with a claim, with the states in which they can and the one that follows. */
export const ClaimDecisions = {
  approve: { from: ['submitted', 'under_review'], to: 'approved' },
  reject: { from: ['submitted', 'under_review'], to: 'rejected' },
  reimburse: { from: ['approved'], to: 'reimbursed' },
} as const satisfies Record<string, { from: readonly ExpenseClaimStatus[]; to: ExpenseClaimStatus }>
export type ClaimDecision = keyof typeof ClaimDecisions

/**
 * Reads the states of `approve`, which `reject` shares: `under_review` gives true, `approved`
 * false.
 */
export const isToReview = (status: ExpenseClaimStatus): boolean =>
  ClaimDecisions.approve.from.some((from) => from === status)

export const ApprovalActions = {
  approve: { label: '通过', tone: 'success' },
  reject: { label: '驳回', tone: 'destructive' },
  comment: { label: '备注', tone: 'neutral' },
  reimburse: { label: '报销', tone: 'success' },
} as const satisfies Record<string, { label: string; tone: Tone }>
export type ApprovalAction = keyof typeof ApprovalActions
