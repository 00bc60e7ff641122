import type { AuditAction } from '#domain/audit/labels.ts'
import { type ExpenseClaim, expenseCategoriesApi, expenseClaimsApi } from '#domain/expenses/api.ts'
import type { Act } from '../core/audit/audit.ts'
import { serve } from '../core/http/serve.ts'
import { addCategories, listCategories } from './categories.ts'
import { decide } from './decide.ts'
import { listClaims, readClaim } from './read-claims.ts'
import { createClaim, removeClaim, submitClaim } from './write-claims.ts'

/** Notes in the log how the claim stands after it. */
async function logged<Claim extends ExpenseClaim>(
  { record }: { record: (act: Act) => void },
  action: AuditAction,
  change: Promise<Claim>,
): Promise<Claim> {
  const claim = await change
  const { id, claim_number, title, total_amount, currency, status } = claim
  record({
    action,
    entityType: 'expense_claim',
    entityId: id,
    entityDescription: claim_number,
    newValues: { title, total_amount, currency, status },
  })
  return claim
}

export const expenseRoutes = [
  ...serve(expenseClaimsApi, {
    list: (call) => listClaims(call, call.query),
    one: (call) => readClaim(call, call.params.id),
    create: (call) => logged(call, 'create', createClaim(call, call.body)),
    submit: (call) => logged(call, 'submit_review', submitClaim(call, call.params.id)),
    remove: async (call) => {
      const { id, claimNumber, title } = await removeClaim(call, call.params.id)
      const subject = { entityType: 'expense_claim', entityId: id, entityDescription: claimNumber } as const
      call.record({ action: 'delete', ...subject, oldValues: { title } })
      return { success: true }
    },
    approve: (call) => logged(call, 'approve', decide(call, call.params.id, 'approve', call.body.comment)),
    reject: (call) => logged(call, 'reject', decide(call, call.params.id, 'reject', call.body.reason)),
    reimburse: (call) => logged(call, 'reimburse', decide(call, call.params.id, 'reimburse')),
  }),
  ...serve(expenseCategoriesApi, {
    list: async ({ db }) => ({ categories: await listCategories(db) }),
    initialize: async ({ db, member, record }) => {
      const affectedRows = await addCategories(db, member.workspaceId)
      record({ action: 'create', entityType: 'expense_category', affectedRows })
      return { categories: await listCategories(db) }
    },
  }),
]
