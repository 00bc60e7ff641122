import type { Option } from '../../options.ts'

/** What an answer rests on, as it stood when the answer was given. */
export interface ComplianceSource {
  id?: string
  title?: string
  question: string
  legal_basis?: string | null
  authority_url?: string | null
  authority_reference?: string | null
  /** By which it was found: its words, its meaning or both. */
  matched_channels?: readonly string[]
  effective_date?: string | null
}

export function matchChannelExplanation(channels: readonly string[] = []): string {
  const byMeaning = channels.includes('semantic')
  if (channels.includes('lexical')) {
    return byMeaning ? '问题含义和关键表述均与该依据相符' : '问题中的关键表述与该依据相符'
  }
  return byMeaning ? '问题含义与该依据相符' : '该依据通过合规准入并被用于本次回答'
}

/** Whoever asked says it in one way, those who look after the knowledge in another. */
export const FeedbackIssueTypes = [
  { value: 'missing_knowledge', label: '缺少相关依据', consoleLabel: '知识缺失' },
  { value: 'stale_knowledge', label: '依据可能过期', consoleLabel: '知识过期' },
  { value: 'ranking_issue', label: '引用不够相关', consoleLabel: '依据相关性' },
  { value: 'answer_issue', label: '回答理解有误', consoleLabel: '回答生成' },
] as const satisfies readonly (Option & { consoleLabel: string })[]
export type FeedbackIssueType = (typeof FeedbackIssueTypes)[number]['value']

export const FeedbackRatings = ['helpful', 'not_helpful'] as const
export type FeedbackRating = (typeof FeedbackRatings)[number]

export interface AnswerFeedback {
  user_feedback: FeedbackRating
  issue_type?: FeedbackIssueType
}
