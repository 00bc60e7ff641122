/*
 * Looks up the Chinese label and the badge tone with which a claim's status is shown on a phone.
 */
import type { Tone } from '#client/ui/badge.tsx'
import type { ExpenseClaimStatus } from '#domain/expenses/statuses.ts'

interface ClaimState {
  label: string
  tone?: Tone
}

/** What phones call a claim's state; only what asks for something has a colour. */
const ClaimStatusLabels: Readonly<Record<ExpenseClaimStatus, ClaimState>> = {
  draft: { label: '草稿', tone: 'neutral' },
  submitted: { label: '待审核', tone: 'warning' },
  under_review: { label: '审核中', tone: 'info' },
  approved: { label: '已通过', tone: 'success' },
  rejected: { label: '已驳回', tone: 'destructive' },
  reimbursed: { label: '已报销' },
  cancelled: { label: '已取消' },
}

/**
 * A status that the table lacks, which the types rule out but data at run time may hold, is shown
 * as its raw text in neutral.
 */
export const claimStateOf = (status: ExpenseClaimStatus): ClaimState =>
  ClaimStatusLabels[status] ?? { label: status, tone: 'neutral' }
