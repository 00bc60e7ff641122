/*
 * Declares the admin endpoints that report how well the knowledge base answers, and the shapes of
 * their replies. They cover overall figures, feedback from users to be sorted, and the gaps and
 * coverage of a jurisdiction. Reading needs knowledge:read; judging feedback and starting a review
 * need knowledge:manage. The types of statuses and actions are derived from the label tables, so a
 * code can't be added without its wording.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { keysOf, valuesOf } from '../../options.ts'
import { type Pagination, paged } from '../../pagination.ts'
import { type FeedbackIssueType, FeedbackIssueTypes } from '../questions/sources.ts'

/** How a question ended; each has one end, so that the figures add up. */
export type AnswerOutcome = 'answered' | 'degraded' | 'refused' | UnansweredOutcome
/** No entry speaks of it; one does, but for others; or what was found proves nothing. */
export type UnansweredOutcome = 'not_indexed' | 'not_applicable' | 'insufficient_evidence'

/**
 * The keys are also the statuses that the feedback endpoints accept, so a new one here can at once
 * be filtered by and set.
 */
export const FeedbackStatusLabels = {
  open: '待分流',
  triaged: '处理中',
  resolved: '已解决',
  dismissed: '已关闭',
} as const
export type FeedbackStatus = keyof typeof FeedbackStatusLabels

export const GapActionLabels = {
  add_source: '加来源',
  write_item: '写条目',
  fix_jurisdiction: '修订辖区标签',
  not_supply: '非供给问题',
  review: '待复核',
} as const
export type GapAction = keyof typeof GapActionLabels

/**
 * refusal_distribution needs a number for each unanswered outcome, so one that never occurred is
 * 0, not absent. reach_rate can be null, which has to be told apart from a rate of 0.
 */
export interface ComplianceQualitySummary {
  metrics: { request_count: number; safe_refusal_count: number; degraded_count: number }
  feedback: { open_feedback_count: number }
  refusal_distribution: Record<UnansweredOutcome, number>
  knowledge_reach: { reach_rate: number | null; answered_count: number; request_count: number }
  supply_coverage: { supply_documents: number; documents_with_citations: number; stale_supply_rows: number }
}

export interface QualityFeedback {
  id: string
  question_excerpt: string | null
  selected_sources: { legal_basis: string | null; question: string }[]
  status: FeedbackStatus
  issue_type: FeedbackIssueType | null
}

/**
 * outcome admits each AnswerOutcome, so code that reads a gap has to handle answered and degraded
 * as well as the unanswered ones.
 */
export interface KnowledgeGap {
  topic: string
  outcome: AnswerOutcome
  suggested_action: GapAction
  example_question: string | null
  request_count: number
}

export interface KnowledgeCoverage {
  jurisdiction: string | null
  jurisdiction_chain: string[]
  /** How many entries may serve answers on each subject. */
  coverage: { category: string; documents: number }[]
  gaps: KnowledgeGap[]
  generated_at: string
}

/**
 * Feedback asked for without a status is limited to open; all has to be named to lift the filter,
 * and judge doesn't accept it as a status. A judgement must carry a status but may omit
 * issue_type, so feedback can be dismissed without being classified.
 */
export const complianceQualityApi = {
  summary: endpoint('GET /api/admin/compliance-kb/quality', 'knowledge:read', {
    reply: reply<ComplianceQualitySummary>(),
  }),
  feedback: endpoint('GET /api/admin/compliance-kb/quality/feedback', 'knowledge:read', {
    query: z.object({ status: z.enum([...keysOf(FeedbackStatusLabels), 'all']).default('open'), ...paged() }),
    reply: reply<{ feedback: QualityFeedback[]; total: number; pagination: Pagination }>(),
  }),
  judge: endpoint('PATCH /api/admin/compliance-kb/quality/feedback/:id', 'knowledge:manage', {
    isLogged: false,
    body: z.object({
      issue_type: z.enum(valuesOf(FeedbackIssueTypes), '请选择问题类型').optional(),
      status: z.enum(keysOf(FeedbackStatusLabels), '请选择处理状态'),
    }),
    reply: reply<QualityFeedback>(),
  }),
  review: endpoint('POST /api/admin/compliance-kb/quality/review', 'knowledge:manage', {
    isLogged: false,
    reply: reply<{ covered: number }>(),
  }),
  coverage: endpoint('GET /api/admin/compliance-kb/coverage', 'knowledge:read', { reply: reply<KnowledgeCoverage>() }),
}
