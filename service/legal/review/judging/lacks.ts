/*
 * Finds what a contract leaves unsaid and words the advice to add it. The clause types that the
 * contract speaks of are set against what the rules, the playbook and the focus call for; labour
 * contracts are tested by sentence patterns instead. Both ways give the same kind of record, which
 * lacksIn sorts by importance, and suggestionFor words one as a red or yellow suggestion.
 * suggestionsFor does so for gaps reported from elsewhere, without looking at the contract.
 */
import {
  type ReviewClauseType,
  ReviewClauseTypeLabels,
  type ReviewContractType,
} from '#domain/legal/review/catalogues.ts'
import type { MissingClause, ReviewSuggestion } from '#domain/legal/review/records.ts'
import { discloserOf, performerOf, type ReadContract } from '../reading/contract.ts'
import { clauseTypesIn } from '../reading/signs.ts'
import { laborEssentials, needsOf, weightFor } from '../rules/essentials.ts'
import { wantOf } from '../rules/wants.ts'
import { playbookOf } from './playbooks.ts'
import { viewerOf, type Wish } from './wish.ts'

/** Of which kinds of clauses a contract says anything at all. */
export const subjectsOf = ({ clauses }: ReadContract): Set<ReviewClauseType> => {
  // A clause counts for its own type and for whatever clauseTypesIn finds in its text, so a
  // subject settled inside another clause isn't reported as missing.
  const subjects = new Set(clauses.flatMap(({ type, text }) => [type, ...clauseTypesIn(text)]))
  // Who owes a penalty is liable.
  return subjects.has('penalty') ? subjects.add('liability') : subjects
}

interface Lack extends MissingClause {
  /** How a suggestion names it. */
  name: string
  advice: string
}

/**
 * Finds the side that a gap hurts. Where that is undefined, as when both sides keep secrets, the
 * gap isn't hidden from anybody.
 */
const harmedBy = { payer: ({ payer }: ReadContract) => payer, performer: performerOf, discloser: discloserOf }

function lacksOfBusiness(contract: ReadContract, { perspective, focus, playbookId }: Wish): Lack[] {
  const spokenOf = subjectsOf(contract)
  const viewer = viewerOf(perspective)
  const needed = new Map<ReviewClauseType, MissingClause['importance']>(needsOf(contract))
  const wanted = new Set<ReviewClauseType>([...(playbookOf(playbookId)?.needs ?? []), ...clauseTypesIn(focus ?? '')])
  // Runs after the general needs are in the map, so that a playbook or focus raises to high what
  // they put lower.
  for (const clause of wanted) needed.set(clause, 'high')
  return [...needed].flatMap(([clause_type, importance]) => {
    const want = spokenOf.has(clause_type) ? undefined : wantOf(contract.type, clause_type)
    if (!want) return []
    const harmed = want.harmsOnly && harmedBy[want.harmsOnly](contract)
    // For party_a, a gap that hurts only party_b is dropped, unless playbook or focus asked for
    // it. A neutral reader has no viewer and keeps both sides' gaps.
    if (viewer && harmed && harmed !== viewer && !wanted.has(clause_type)) return []
    const weight = wanted.has(clause_type) ? 'high' : weightFor(clause_type, importance, viewer, contract.payer)
    return [{ clause_type, importance: weight, ...want, name: ReviewClauseTypeLabels[clause_type] }]
  })
}

/**
 * One matching sentence anywhere settles a point. The wish plays no part here, and work that isn't
 * employment yields no gaps.
 */
const lacksOfLabor = ({ sentences, work }: ReadContract): Lack[] =>
  laborEssentials.flatMap(({ clause: clause_type, sign, ...want }) =>
    work?.isEmployment && !sentences.some(({ plain }) => sign.test(plain)) ? [{ clause_type, ...want }] : [],
  )

/** What the contract nowhere speaks of. */
export function lacksIn(contract: ReadContract, wish: Wish): Lack[] {
  if (!contract.isWhole) return []
  const first = { high: 0, medium: 1, low: 2 }
  const lacks = contract.type === 'labor' ? lacksOfLabor(contract) : lacksOfBusiness(contract, wish)
  return lacks.sort((one, other) => first[one.importance] - first[other.importance])
}

export const suggestionFor = ({ importance, name, advice }: Pick<Lack, 'importance' | 'name' | 'advice'>) =>
  ({ type: importance === 'high' ? 'red' : 'yellow', description: `补充${name}：${advice}` }) satisfies ReviewSuggestion

/** For what a model misses in such a contract. */
export const suggestionsFor = (type: ReviewContractType, missing: readonly MissingClause[]): ReviewSuggestion[] =>
  missing.flatMap(({ clause_type, importance }) => {
    // A clause type that wantOf has nothing for in this contract type gets no suggestion.
    const want = wantOf(type, clause_type)
    return want ? [suggestionFor({ ...want, importance, name: ReviewClauseTypeLabels[clause_type] })] : []
  })
