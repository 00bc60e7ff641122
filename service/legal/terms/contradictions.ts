import { formatAmount } from '#domain/money.ts'
import { rolesIn } from '../reading/roles.ts'
import { paymentsOf } from './payments.ts'
import { differingSums, priceOf } from './price.ts'
import { statementsOf } from './statements.ts'

/** Two amounts in a contract that should be the same. */
export interface Contradiction {
  /** One amount in words and in figures, or what the instalments come to and the price. */
  about: 'amount' | 'instalments'
  /** The sentences, as they stand in the contract. */
  words: string[]
  /** As people write them: "¥120,000.00" or "110%". */
  amounts: [string, string]
}

/** Where a contract contradicts itself on money. Lines that the paper's width has broken have to be joined before. */
export function contradictionsIn(text: string): Contradiction[] {
  const statements = statementsOf(text)
  const price = priceOf(statements)
  const { contradiction } = paymentsOf(statements, { price, roles: rolesIn(text) })
  return [
    ...statements.flatMap(({ plain, written }): Contradiction[] => {
      const [inWords, inFigures] = differingSums(plain) ?? []
      if (!inWords || !inFigures) return []
      return [{ about: 'amount', words: [written], amounts: [formatAmount(inWords), formatAmount(inFigures)] }]
    }),
    ...(contradiction ? [{ about: 'instalments' as const, ...contradiction }] : []),
  ]
}
