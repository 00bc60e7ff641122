/*
 * Declares the request for what might prove one duty of a contract, with the type of its reply.
 */
import { endpoint, reply } from '../../endpoint.ts'
import type { EvidenceCandidate } from './evidence.ts'

export const evidenceApi = {
  candidates: endpoint('GET /api/contracts/:contractId/obligations/:id/evidence-candidates', 'contracts:review', {
    reply: reply<{ candidates: EvidenceCandidate[] }>(),
    mostRows: 20,
  }),
}
