import type { AuditAction } from '#domain/audit/labels.ts'
import { type ExpenseClaim, expenseCategories, expenseClaims } from '#domain/expenses/api.ts'
import type { Act } from '../core/audit.ts'
import { serve } from '../core/serve.ts'
import { addCategories, listCategories } from './categories.ts'
import { decide } from './decide.ts'
import { listClaims, readClaim } from './read-claims.ts'
import { createClaim, removeClaim, submitClaim } from './write-claims.ts'

const act = (action: AuditAction, { id, claim_number, title, total_amount, currency, status }: ExpenseClaim): Act => ({
  action,
  entityType: 'expense_claim',
  entityId: id,
  entityDescription: claim_number,
  newValues: { title, total_amount, currency, status },
})

export const expenseRoutes = [
  ...serve(expenseClaims, {
    list: (call) => listClaims(call, call.query),
    one: (call) => readClaim(call, call.params.id),
    create: async (call) => {
      const claim = await createClaim(call, call.body)
      call.record(act('create', claim))
      return claim
    },
    submit: async (call) => {
      const claim = await submitClaim(call, call.params.id)
      call.record(act('submit_review', claim))
      return claim
    },
    remove: async (call) => {
      const { id, claimNumber, title } = await removeClaim(call, call.params.id)
      const subject = { entityType: 'expense_claim', entityId: id, entityDescription: claimNumber } as const
      call.record({ action: 'delete', ...subject, oldValues: { title } })
      return { success: true }
    },
    approve: async (call) => {
      const claim = await decide(call, call.params.id, 'approve', call.body.comment)
      call.record(act('approve', claim))
      return claim
    },
    reject: async (call) => {
      const claim = await decide(call, call.params.id, 'reject', call.body.reason)
      call.record(act('reject', claim))
      return claim
    },
    reimburse: async (call) => {
      const claim = await decide(call, call.params.id, 'reimburse')
      call.record(act('reimburse', claim))
      return claim
    },
  }),
  ...serve(expenseCategories, {
    list: async ({ db }) => ({ categories: await listCategories(db) }),
    initialize: async ({ db, member, record }) => {
      const affectedRows = await addCategories(db, member.workspaceId)
      record({ action: 'create', entityType: 'expense_category', affectedRows })
      return { categories: await listCategories(db) }
    },
  }),
]
