import { z } from 'zod'
import type { JournalEntry } from '../../bookkeeping/api.ts'
import { ChosenId } from '../../bookkeeping/inputs.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { PageSize } from '../../inputs.ts'

/** A posted voucher that still has something left for lines of a bank account. */
export interface MatchCandidate
  extends Pick<JournalEntry, 'id' | 'entry_number' | 'entry_date' | 'description' | 'total_debit' | 'total_credit'> {
  /** It probably books the chosen line. */
  is_likely: boolean
}

/** A voucher of the line's day, amount and bank that isn't posted yet. */
export type WaitingVoucher = Pick<JournalEntry, 'id' | 'entry_number' | 'entry_date' | 'description'>

export interface AutoMatchResult {
  totalMatched: number
  exactMatches: number
  fuzzyMatches: number
}

export const reconciliationMatchesApi = {
  /** Those of the chosen line's amount and direction first, then the newest. `total` also counts those beyond `limit`. */
  candidates: endpoint('GET /api/reconciliation-matches/candidates', 'entries:view', {
    query: z.object({
      bank_account_id: ChosenId,
      bank_transaction_id: ChosenId.optional(),
      search: z.string().trim().max(100).optional(),
      limit: PageSize(200, 100),
    }),
    reply: reply<{ entries: MatchCandidate[]; total: number; waiting?: WaitingVoucher | undefined }>(),
  }),
  match: endpoint('POST /api/reconciliation-matches', 'entries:edit', {
    act: ['match', 'bank_transaction'],
    body: z.object({
      bank_transaction_id: ChosenId,
      journal_entry_id: ChosenId,
      notes: z.string().trim().max(2000, '备注最多2000个字符').optional(),
    }),
    reply: reply<{ bank_transaction_id: string; journal_entry_id: string }>(),
  }),
  /** The id is that of the bank line. */
  unmatch: endpoint('DELETE /api/reconciliation-matches/:id', 'entries:edit', {
    act: ['unmatch', 'bank_transaction'],
    reply: reply<{ bank_transaction_id: string }>(),
  }),
  matchAll: endpoint('POST /api/rpc/auto_match_transactions', 'entries:edit', {
    act: ['match', 'bank_transaction'],
    body: z.object({ bankAccountId: ChosenId }),
    reply: reply<AutoMatchResult>(),
  }),
}
