type Tone = 'neutral' | 'info' | 'warning' | 'success' | 'destructive'

export const ExpenseClaimStatusCatalogue = {
  draft: { label: '草稿', tone: 'neutral' },
  submitted: { label: '待审核', tone: 'info' },
  under_review: { label: '审核中', tone: 'warning' },
  approved: { label: '已通过', tone: 'success' },
  rejected: { label: '已驳回', tone: 'destructive' },
  reimbursed: { label: '已报销', tone: 'success' },
  cancelled: { label: '已取消', tone: 'neutral' },
} as const satisfies Record<string, { label: string; tone: Tone }>
export type ExpenseClaimStatus = keyof typeof ExpenseClaimStatusCatalogue
export const ExpenseClaimStatuses = Object.keys(ExpenseClaimStatusCatalogue) as ExpenseClaimStatus[]

/** What approvers do with a claim, with the states in which they can and the one that follows. */
export const ClaimDecisions = {
  approve: { from: ['submitted', 'under_review'], to: 'approved' },
  reject: { from: ['submitted', 'under_review'], to: 'rejected' },
  reimburse: { from: ['approved'], to: 'reimbursed' },
} as const satisfies Record<string, { from: readonly ExpenseClaimStatus[]; to: ExpenseClaimStatus }>
export type ClaimDecision = keyof typeof ClaimDecisions

export const isToReview = (status: ExpenseClaimStatus): boolean =>
  ClaimDecisions.approve.from.some((from) => from === status)

export const ApprovalActions = {
  approve: { label: '通过', tone: 'success' },
  reject: { label: '驳回', tone: 'destructive' },
  comment: { label: '备注', tone: 'neutral' },
  reimburse: { label: '报销', tone: 'success' },
} as const satisfies Record<string, { label: string; tone: Tone }>
export type ApprovalAction = keyof typeof ApprovalActions
