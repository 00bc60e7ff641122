/*
 * Boils a stored review down to one line: contract type and perspective, then clause types with
 * their levels, then what was missing. Green items are left out, and an empty list of gaps adds
 * nothing.
 */
import {
  ReviewClauseTypeLabels,
  ReviewContractTypeLabels,
  ReviewPerspectiveLabels,
  RiskLevelLabels,
} from '#domain/legal/review/catalogues.ts'
import type { StoredReview } from './reviews.ts'

/** How the clauses of such a contract were judged in the end; of its text nothing. */
export function lessonOf({ contractType, perspective, riskItems, missingClauses }: StoredReview): string {
  // Finished strings are compared in the set below: two yellow penalties are told once, while a
  // red one beside them stays an entry of its own.
  const judged = riskItems
    .filter(({ level }) => level !== 'green')
    .map(({ clause_type: type, level }) => `${ReviewClauseTypeLabels[type]} ${RiskLevelLabels[level]}`)
  const missing = missingClauses.map(({ clause_type: type }) => ReviewClauseTypeLabels[type])
  return [
    `${ReviewContractTypeLabels[contractType ?? 'other']}（${ReviewPerspectiveLabels[perspective]}）`,
    ...new Set(judged),
    missing.length > 0 && `缺少：${[...new Set(missing)].join('、')}`,
  ]
    .filter(Boolean)
    .join('；')
}
