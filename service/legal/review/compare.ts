import { groupBy } from '#domain/groups.ts'
import { ReviewClauseTypeLabels } from '#domain/legal/review/catalogues.ts'
import type { ClauseComparisonResult } from '#domain/legal/review/records.ts'
import { labelOf } from '#domain/options.ts'
import { inOwnThread } from '../../core/own-thread.ts'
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

interface ReadClause {
  clause: StoredClause
  words: string
  pairs: Map<string, number>
}

const read = (clauses: readonly StoredClause[]): ReadClause[] =>
  clauses.map((clause) => {
    const words = wordsOf(clause)
    return { clause, words, pairs: pairsIn(words) }
  })

/** From 0 to 1, by the pairs of neighbouring characters that both texts have. */
function similarity(one: ReadClause, other: ReadClause): number {
  let shared = 0
  for (const [pair, count] of one.pairs) shared += Math.min(count, other.pairs.get(pair) ?? 0)
  return (2 * shared) / Math.max(1, one.words.length + other.words.length - 2)
}

/** Clauses of no kind of their own are told apart by their place. */
const nameOf = ({ clauseType, place }: StoredClause): string =>
  clauseType === 'other' && place ? place : labelOf(ReviewClauseTypeLabels, clauseType)

/** Less than that, and it is another clause. */
const alike = 0.3

/** Of different clauses that are held against each other: some 400 on each side, and nobody reads more. */
const mostPairs = 160_000

/**
 * What the second contract has more, less and differently; each clause is held against the most similar of its kind.
 * Undefined where too much differs.
 */
function compareClauses(
  ours: readonly StoredClause[],
  theirs: readonly StoredClause[],
): ClauseComparisonResult | undefined {
  const result: ClauseComparisonResult = { added: [], removed: [], modified: [], unchanged: [] }
  const [left, right] = [read(ours), read(theirs)]
  const taken = new Set<ReadClause>()
  const textOf = ({ clause, words }: ReadClause) => `${clause.clauseType} ${words}`
  const sameText = groupBy(right, textOf)
  for (const one of left) {
    const other = sameText.get(textOf(one))?.pop()
    if (!other) continue
    taken.add(one).add(other)
    result.unchanged.push({ clause_type: nameOf(one.clause) })
  }
  const isLeft = (one: ReadClause) => !taken.has(one)
  const [different, others] = [left.filter(isLeft), groupBy(right.filter(isLeft), ({ clause }) => clause.clauseType)]
  const ofKind = ({ clause }: ReadClause) => others.get(clause.clauseType) ?? []
  if (different.reduce((sum, one) => sum + ofKind(one).length, 0) > mostPairs) return undefined
  const pairs = different
    .flatMap((one) => ofKind(one).map((other) => ({ one, other, share: similarity(one, other) })))
    .filter(({ one, share }) => share >= (one.clause.clauseType === 'other' ? alike : 0))
    .sort((first, second) => second.share - first.share)
  for (const { one, other, share } of pairs) {
    if (taken.has(one) || taken.has(other)) continue
    taken.add(one).add(other)
    result.modified.push({ clause_type: nameOf(one.clause), similarity: Math.min(share, 0.99) })
  }
  const rest = (clauses: readonly ReadClause[]) =>
    clauses.filter(isLeft).map(({ clause }) => ({ clause_type: nameOf(clause) }))
  return { ...result, added: rest(right), removed: rest(left) }
}

export const compareContracts = inOwnThread(
  'contract comparison',
  ([ours, theirs]: readonly [StoredClause[], StoredClause[]]) => compareClauses(ours, theirs),
)
