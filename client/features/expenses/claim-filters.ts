/*
 * Builds the filter options for claims: one for all, then one per listed status.
 */
import { ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'

const statuses = ['draft', 'submitted', 'approved', 'rejected', 'reimbursed'] as const

export const ClaimStatusFilters = [
  { value: 'all' as const, label: '全部' },
  ...statuses.map((value) => ({ value, label: ExpenseClaimStatusLabels[value] })),
]
