/*
 * Builds the short texts that go with a review: its confidence, its line in the history, its time
 * and the name of its report.
 */
import { formatDateValue } from '../../dates.ts'
import { wholePercent } from '../../money.ts'
import { labelOf } from '../../options.ts'
import { ReviewPerspectiveLabels } from './catalogues.ts'
import type { ContractReview, ReviewSummary } from './records.ts'

/**
 * A share from 0 to 1: 0.92 gives "AI 92%".
 */
export const confidenceText = (share: number): string => `AI ${wholePercent(share)}`

/**
 * `as const` keeps the literals that the options of `toLocaleString` ask for.
 */
const shortTime = { month: 'numeric', day: 'numeric', hour: '2-digit', minute: '2-digit' } as const

/** "12/24 09:42 · 4 项 · 甲方立场 · AI 92%", by the reader's clock. */
export const historyNote = ({ created_at, risk_count, perspective, ai_confidence }: ReviewSummary): string =>
  [
    new Date(created_at).toLocaleString('zh-CN', shortTime),
    risk_count !== undefined && `${risk_count} 项`,
    perspective && labelOf(ReviewPerspectiveLabels, perspective),
    ai_confidence !== undefined && confidenceText(ai_confidence),
  ]
    .filter(Boolean)
    .join(' · ')

export const reviewTime = ({ created_at }: ReviewSummary): string => new Date(created_at).toLocaleString('zh-CN')

/**
 * The uploaded name keeps its ending inside the new one; an empty name becomes "report".
 */
export const reportFileName = ({ file_name }: Pick<ContractReview, 'file_name'>, now: Date): string =>
  `contract-review-${file_name || 'report'}-${formatDateValue(now)}`
