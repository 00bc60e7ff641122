import type { ReviewClauseType, ReviewContractType, ReviewPerspective, RiskLevel } from './catalogues.ts'

export interface RiskItem {
  clause_type: ReviewClauseType
  level: RiskLevel
  /** As it stands in the contract. */
  content: string
  reason: string
  suggestion: string
  /** Where that is: "第九条". */
  place?: string
}

export interface MissingClause {
  clause_type: ReviewClauseType
  importance: 'high' | 'medium' | 'low'
  reason: string
}

export interface ReviewSuggestion {
  /** "red" for a high risk. */
  type: 'red' | 'yellow'
  description: string
}

export interface ReviewTurn {
  role: 'user' | 'assistant'
  content: string
}

export type ReviewStatus = 'pending' | 'processing' | 'done' | 'failed'

/** What a list tells of a review. */
export interface ReviewSummary {
  id: string
  status: ReviewStatus
  file_name: string
  created_at: string
  perspective: ReviewPerspective
  risk_count?: number
  ai_confidence?: number
  confirmed_at: string | null
  /** Whether whoever asks may confirm and delete it. */
  can_decide: boolean
}

export interface ContractReview extends ReviewSummary {
  contract_type?: ReviewContractType
  summary?: string
  risk_items: RiskItem[]
  missing_clauses: MissingClause[]
  suggestions: ReviewSuggestion[]
  /** Who has made it, as the label of generated files names them. */
  provider?: string
  error_msg?: string
  conversation_history: ReviewTurn[]
}

export interface ReviewPlaybook {
  id: string
  name: string
}

interface ComparedClause {
  clause_type: string
}
/** What the other contract has more, less and differently. */
export interface ClauseComparisonResult {
  added: ComparedClause[]
  removed: ComparedClause[]
  /** Similarity from 0 to 1. */
  modified: (ComparedClause & { similarity: number })[]
  unchanged: ComparedClause[]
}

/** Neither "done" nor "failed" yet. */
export const isUnderReview = ({ status }: Pick<ReviewSummary, 'status'>): boolean =>
  status === 'pending' || status === 'processing'
