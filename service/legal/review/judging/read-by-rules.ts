import { inOwnThread } from '../../../core/own-thread.ts'
import { isNamed, type OwnNames, type Party } from '../../reading/parties.ts'
import { type ReadContract, readContract } from '../reading/contract.ts'
import { reviewByRules } from './by-rules.ts'
import { subjectsOf } from './lacks.ts'
import type { Wish } from './wish.ts'

interface Contents {
  pages: readonly string[]
  isWhole: boolean
  wish: Wish
  /** Reads for the side of this company, where the contract names it. */
  readsFor?: OwnNames | undefined
}

function sideOf(company: OwnNames, { parties }: ReadContract): Wish['perspective'] {
  const isOurs = (party: Party | undefined) => party !== undefined && isNamed(company, party.name)
  if (isOurs(parties.party_a)) return 'party_a'
  return isOurs(parties.party_b) ? 'party_b' : 'neutral'
}

const isContract = ({ clauses }: ReadContract): boolean =>
  clauses.filter(({ type }) => type !== 'other').length > 1 &&
  clauses.some(({ text }) => /合同|协议|甲方|乙方/.test(text))

/** Six hundred pages have as many paragraphs. */
const mostClauses = 6000

/**
 * All that rules find in a contract: what they would say by themselves, and what a model is held to. Undefined for what
 * has more clauses than any contract.
 */
export const readByRules = inOwnThread('contract review', ({ pages, isWhole, wish, readsFor }: Contents) => {
  const contract = readContract(pages, isWhole)
  const { type, clauses } = contract
  if (clauses.length > mostClauses) return undefined
  const seen = readsFor ? { ...wish, perspective: sideOf(readsFor, contract) } : wish
  const findings = reviewByRules(contract, seen)
  return {
    type,
    clauses,
    isWhole,
    isContract: isContract(contract),
    wish: seen,
    findings,
    certain: findings.risk_items.filter(({ level }) => level === 'red'),
    subjects: subjectsOf(contract),
  }
})
export type ReadByRules = NonNullable<Awaited<ReturnType<typeof readByRules>>>
