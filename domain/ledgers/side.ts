import type { BalanceDirection } from '../bookkeeping/accounts.ts'
import { absolute, toCents, toDecimal } from '../money.ts'

export interface SidedBalance {
  side: '借' | '贷' | '平'
  amount: string
  /** It stands where such an account usually has none. */
  isOnWrongSide: boolean
}

/** As accountants write a balance that is positive on its account's own side: never negative, beside the side on which it stands. */
export function sided(balance: string, own: BalanceDirection): SidedBalance {
  const cents = toCents(balance)
  if (cents === 0n) return { side: '平', amount: balance, isOnWrongSide: false }
  const isOnWrongSide = cents < 0n
  return { side: isOnWrongSide === (own === 'debit') ? '贷' : '借', amount: toDecimal(absolute(cents)), isOnWrongSide }
}
