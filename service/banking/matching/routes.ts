/*
 * Hands each matching request to the function that does the work and gives the ids back in the
 * API's snake_case. The handlers decide nothing themselves: where a pair or a line can't be
 * changed, the refusal thrown by `matchLine` or `unmatchLine` passes through them.
 */
import { reconciliationMatchesApi } from '#domain/banking/matching/api.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { serve } from '../../core/http/serve.ts'
import { matchAccount } from './auto-match.ts'
import { findCandidates, findWaiting } from './candidates.ts'
import { matchLine, unmatchLine } from './match-lines.ts'

export const matchingRoutes = serve(reconciliationMatchesApi, {
  candidates: async ({ db, query }) => {
    const { bank_transaction_id: line } = query
    // Without a bank line in the query, `waiting` is left out of the answer rather than sent
    // empty.
    return { ...(await findCandidates(db, query)), ...(line && { waiting: await findWaiting(db, line) }) }
  },

  match: async ({ db, body, user, member, now }) => {
    const { bank_transaction_id: lineId, journal_entry_id: entryId, notes } = body
    await matchLine(db, { lineId, entryId }, { author: authorOf({ user, member }), how: 'manual', notes }, now)
    return { bank_transaction_id: lineId, journal_entry_id: entryId }
  },

  unmatch: async ({ db, params, now }) => {
    await unmatchLine(db, params.id, now)
    return { bank_transaction_id: params.id }
  },

  matchAll: async ({ db, body, user, member, now, record }) => {
    const result = await matchAccount(db, body.bankAccountId, authorOf({ user, member }), now)
    // One record stands for the whole run, with the number matched as its affected rows.
    record({
      action: 'match',
      entityType: 'bank_transaction',
      affectedRows: result.totalMatched,
      metadata: { bank_account_id: body.bankAccountId, ...result },
    })
    return result
  },
})
