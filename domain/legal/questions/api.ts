/*
 * Declares the endpoints around compliance questions: two that look up knowledge and policies by
 * the same filter, and one that takes feedback on an answer. Zod schemas state what each accepts.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { valuesOf } from '../../options.ts'
import { ComplianceCategories } from './catalogues.ts'
import type { ApplicablePolicy, ComplianceKnowledgeItem } from './knowledge.ts'
import { FeedbackIssueTypes, FeedbackRatings } from './sources.ts'

/**
 * A bare shape, not a `z.object`, so that `policies` can spread it beside its own field. `q` is
 * trimmed before it is measured; one of spaces alone passes as an empty string.
 */
const Filter = {
  category: z.enum(valuesOf(ComplianceCategories), '请选择有效的分类').optional(),
  q: z.string().trim().max(200, '搜索内容最多200个字符').optional(),
}

/**
 * Feedback may come without `issue_type` or `comment` whatever the rating, so a handler can't
 * count on either.
 */
export const complianceApi = {
  /** The first that match; `total` counts them all. */
  items: endpoint('GET /api/compliance-qa/items', 'member', {
    query: z.object(Filter),
    reply: reply<{ items: ComplianceKnowledgeItem[]; total: number }>(),
  }),
  policies: endpoint('GET /api/compliance-qa/policies', 'member', {
    query: z.object({ jurisdiction: z.string().max(40).optional(), ...Filter }),
    reply: reply<{ policies: ApplicablePolicy[]; total: number }>(),
  }),
  feedback: endpoint('PATCH /api/compliance-qa/:id/feedback', 'compliance:feedback', {
    // The log would tell whose answer it was, which the records of answers must not.
    isLogged: false,
    body: z.object({
      user_feedback: z.enum(FeedbackRatings, '请选择是否有帮助'),
      issue_type: z.enum(valuesOf(FeedbackIssueTypes), '请选择主要问题').optional(),
      comment: z.string().trim().max(2000, '说明最多2000个字符').optional(),
    }),
    reply: reply<{ recorded: true }>(),
  }),
}
