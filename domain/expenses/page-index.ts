/*
 * Holds the index entries of the expense pages: ranked shortcuts with their keywords, and what an
 * agent may find under them. The paths are also keys of `expensesPages`, so a renamed one changes
 * in both places.
 */
import type { PageIndex } from '../page-index-type.ts'

export const expensesIndex = {
  shortcuts: [
    {
      rank: 18,
      id: 'expense-claims',
      subtitle: '费用申请与审批',
      path: '/expense-claims',
      keywords: ['报销单', '费用报销', '差旅报销', '报销审批', 'expense'],
    },
    {
      rank: 42,
      id: 'new-expense-claim',
      subtitle: '填写报销单并上传票据',
      path: '/expense-claims/create',
      keywords: ['申请报销', '我要报销', '提交报销', 'new claim'],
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
