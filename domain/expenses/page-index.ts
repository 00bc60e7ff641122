import type { PageIndex } from '../page-index-type.ts'

export const expensesIndex = {
  shortcuts: [
    {
      rank: 18,
      id: 'expense-claims',
      subtitle: '费用申请与审批',
      path: '/expense-claims',
      keywords: ['报销', '费用', 'expense'],
    },
  ],
  agent: {
    expense_claims: {
      kind: 'non_agent',
      paths: ['/expense-claims'],
      capabilities: ['expense_claim.query_own', 'expense_claim.extract_receipt'],
      actions: ['expense_claim.create', 'expense_claim.update', 'expense_claim.submit'],
    },
  },
} satisfies PageIndex
