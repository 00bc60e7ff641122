import { reconciliationMatches as contract } from '#domain/banking/matching/api.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { serve } from '../../core/serve.ts'
import { matchLine, unmatchLine } from './match-lines.ts'

const { match, unmatch } = contract

export const matchingRoutes = serve(
  { match, unmatch },
  {
    match: async ({ db, body, user, member, now, record }) => {
      const { bank_transaction_id: lineId, journal_entry_id: entryId, notes } = body
      await matchLine(db, { lineId, entryId }, { author: authorOf({ user, member }), how: 'manual', notes }, now)
      record({
        action: 'match',
        entityType: 'bank_transaction',
        entityId: lineId,
        newValues: { status: 'matched', matched_journal_entry_id: entryId },
      })
      return { bank_transaction_id: lineId, journal_entry_id: entryId }
    },

    unmatch: async ({ db, params, now, record }) => {
      const { entryId } = await unmatchLine(db, params.id, now)
      record({
        action: 'unmatch',
        entityType: 'bank_transaction',
        entityId: params.id,
        oldValues: { status: 'matched', matched_journal_entry_id: entryId },
      })
      return { bank_transaction_id: params.id }
    },
  },
)
