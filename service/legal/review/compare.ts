import { ReviewClauseTypeLabels } from '#domain/legal/review/catalogues.ts'
import type { ClauseComparisonResult } from '#domain/legal/review/records.ts'
import { labelOf } from '#domain/options.ts'
import type { contractClauses } from './tables.ts'

type StoredClause = Pick<typeof contractClauses.$inferSelect, 'clauseType' | 'place' | 'content'>

/** Blanks and punctuation make no difference between two clauses, figures do. */
const wordsOf = ({ content }: StoredClause): string => content.normalize('NFKC').replace(/[^\p{L}\p{N}%]/gu, '')

function pairsIn(text: string): Map<string, number> {
  const pairs = new Map<string, number>()
  for (let at = 0; at < text.length - 1; at++) {
    const pair = text.slice(at, at + 2)
    pairs.set(pair, (pairs.get(pair) ?? 0) + 1)
  }
  return pairs
}

/** From 0 to 1, by the pairs of neighbouring characters that both texts have. */
function similarity(one: string, other: string): number {
  if (one === other) return 1
  const [first, second] = [pairsIn(one), pairsIn(other)]
  const shared = [...first].reduce((sum, [pair, count]) => sum + Math.min(count, second.get(pair) ?? 0), 0)
  return (2 * shared) / Math.max(1, one.length + other.length - 2)
}

/** Clauses of no kind of their own are told apart by their place. */
const nameOf = ({ clauseType, place }: StoredClause): string =>
  clauseType === 'other' && place ? place : labelOf(ReviewClauseTypeLabels, clauseType)

/** Less than that, and it is another clause. */
const alike = 0.3

/** What the second contract has more, less and differently; each clause is held against the most similar of its kind. */
export function compareClauses(ours: readonly StoredClause[], theirs: readonly StoredClause[]): ClauseComparisonResult {
  const read = (clauses: readonly StoredClause[]) => clauses.map((clause) => ({ clause, words: wordsOf(clause) }))
  const [left, right] = [read(ours), read(theirs)]
  const pairs = left
    .flatMap((one) =>
      right
        .filter(({ clause }) => clause.clauseType === one.clause.clauseType)
        .map((other) => ({ one, other, share: similarity(one.words, other.words) })),
    )
    .filter(({ one, share }) => share >= (one.clause.clauseType === 'other' ? alike : 0))
    .sort((first, second) => second.share - first.share)
  const taken = new Set<object>()
  const result: ClauseComparisonResult = { added: [], removed: [], modified: [], unchanged: [] }
  for (const { one, other, share } of pairs) {
    if (taken.has(one) || taken.has(other)) continue
    taken.add(one).add(other)
    const clause_type = nameOf(one.clause)
    if (share === 1) result.unchanged.push({ clause_type })
    else result.modified.push({ clause_type, similarity: Math.min(share, 0.99) })
  }
  const rest = (clauses: typeof left) =>
    clauses.filter((one) => !taken.has(one)).map(({ clause }) => ({ clause_type: nameOf(clause) }))
  return { ...result, added: rest(right), removed: rest(left) }
}
