/*
 * Declares the request that compares two contracts, given by their UUIDs. The reply sorts clauses
 * into four groups, and only modified ones carry a similarity.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'

interface ComparedClause {
  clause_type: string
}

export interface ClauseComparison {
  added: ComparedClause[]
  removed: ComparedClause[]
  modified: (ComparedClause & { similarity: number })[]
  unchanged: ComparedClause[]
}

export const contractComparisonsApi = {
  compare: endpoint('POST /api/contract-comparisons', ['contracts:view', 'contracts:review'], {
    isLogged: false,
    body: z.object({ contract_a_id: z.uuid(), contract_b_id: z.uuid() }),
    reply: reply<{ comparison_result: ClauseComparison }>(),
  }),
}
