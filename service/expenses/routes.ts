/*
 * Connects the calls of the claims and categories API to the functions that do the work. The call
 * itself is passed on as the viewer, along with the id and the parts of the body that are needed.
 * Approving, rejecting and reimbursing all go through decide and differ in the action and its
 * details.
 */
import { expenseCategoriesApi, expenseClaimsApi } from '#domain/expenses/api.ts'
import { serve } from '../core/http/serve.ts'
import { addCategories, listCategories } from './categories.ts'
import { decide } from './decide.ts'
import { listClaims, readClaim } from './read-claims.ts'
import { changeClaim, createClaim, removeClaim, submitClaim } from './write-claims.ts'

export const expenseRoutes = [
  ...serve(expenseClaimsApi, {
    // It is the presence of own that counts, whatever its value.
    list: (call) => listClaims(call, { ...call.query, isOwn: call.query.own !== undefined }),
    one: (call) => readClaim(call, call.params.id),
    create: (call) => createClaim(call, call.body),
    update: (call) => changeClaim(call, call.params.id, call.body),
    submit: (call) => submitClaim(call, call.params.id),
    remove: async (call) => {
      await removeClaim(call, call.params.id)
      return { success: true }
    },
    approve: (call) => decide(call, call.params.id, 'approve', { words: call.body.comment }),
    reject: (call) => decide(call, call.params.id, 'reject', { words: call.body.reason }),
    // A payment may be sent without a body, and paidOn is then undefined.
    reimburse: (call) => decide(call, call.params.id, 'reimburse', { paidOn: call.body?.payment_date }),
  }),
  ...serve(expenseCategoriesApi, {
    list: async ({ db }) => ({ categories: await listCategories(db) }),
    initialize: async ({ db, member, record }) => {
      const added = await addCategories(db, member.workspaceId)
      // A call that adds nothing still leaves a record, with zero affected rows.
      if (added === 0) record({ action: 'create', entityType: 'expense_category', affectedRows: 0 })
      return { categories: await listCategories(db) }
    },
  }),
]
