/*
 * Declares the calls for contract reviews and for comparing two contracts. Each entry joins a
 * method and path with who may call it, the zod schemas of its input and the type of its reply.
 * The enums come from the catalogues, so a clause type or risk level added there is accepted here
 * as well. Reply types are type arguments and vanish at run time, unlike the schemas.
 */
import { z } from 'zod'
import type { Done } from '../../account/api.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { PageSize } from '../../inputs.ts'
import { contractReaders as readers } from '../readers.ts'
import { ReviewClauseTypes, RiskLevels } from './catalogues.ts'
import type { ClauseComparisonResult, ContractReview, ReviewPlaybook, ReviewSummary } from './records.ts'

/**
 * The index counts from zero. The schema can't know how many items a review has, so it sets no
 * upper bound.
 */
const RiskLevelOverride = z.object({
  /** Which of the items: two may be of one type. */
  index: z.number().int().min(0),
  clause_type: z.enum(ReviewClauseTypes),
  original_level: z.enum(RiskLevels),
  new_level: z.enum(RiskLevels),
})

/**
 * The path of the playbooks also fits the pattern with `:id`, so it has to stay ahead of it
 * wherever paths are tried in turn. A query arrives as text, hence the coercion of the offset;
 * without one the list starts at 0.
 */
export const contractReviewsApi = {
  /** The newest first. */
  list: endpoint('GET /api/contract-reviews', readers, {
    query: z.object({ limit: PageSize(100, 20), offset: z.coerce.number().int().min(0).default(0) }),
    reply: reply<{ reviews: ReviewSummary[]; total: number }>(),
  }),
  playbooks: endpoint('GET /api/contract-reviews/playbooks', readers, {
    reply: reply<{ playbooks: ReviewPlaybook[] }>(),
  }),
  one: endpoint('GET /api/contract-reviews/:id', readers, { reply: reply<ContractReview>(), isBackground: true }),
  /** Once, by whoever may review contracts or has asked for this review. */
  confirm: endpoint('POST /api/contract-reviews/:id/confirm', readers, {
    act: ['confirm', 'contract_review'],
    body: z.object({ overrides: z.array(RiskLevelOverride).max(500).default([]) }),
    reply: reply<ContractReview>(),
  }),
  remove: endpoint('DELETE /api/contract-reviews/:id', readers, {
    act: ['delete', 'contract_review'],
    reply: reply<Done>(),
  }),
}

export const contractComparisonsApi = {
  /** Reads the clauses that reviews have found in both. */
  compare: endpoint('POST /api/contract-comparisons', readers, {
    isLogged: false,
    body: z.object({ contract_a_id: z.uuid(), contract_b_id: z.uuid() }),
    reply: reply<{ comparison_result: ClauseComparisonResult }>(),
  }),
}
