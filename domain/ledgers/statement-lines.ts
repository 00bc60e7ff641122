import type { BalanceDirection } from '../bookkeeping/accounts.ts'
import type { Cents } from '../money.ts'
import type { AccountSums } from './books.ts'

export interface StatementTerm {
  /** Accounts whose code begins with one of these. Of several terms and lines, the one that says most of it takes it. */
  codes: readonly string[]
  /** Accounts of the first level by their names, whatever their codes: those that our chart has only once they are needed. */
  heads?: readonly string[]
  /** Takes only accounts that stand on this side: a customer's advance is no receivable, wherever it was booked. */
  standing?: BalanceDirection
  /** Takes only accounts whose own side this is, such as expenses among the accounts of profit and loss. */
  direction?: BalanceDirection
  /** Takes only sub-accounts that are for one of these, by their name. */
  purposes?: readonly string[]
}

/** A line of a statement: the side on which it is positive, and the accounts that it is made of. */
export interface StatementFormula {
  side: BalanceDirection
  terms: readonly StatementTerm[]
}

export interface TracedAccount {
  id: string
  code: string
  name: string
  isDeducted: boolean
  closing: Cents
  lines: number
}

export interface StatementAmounts {
  opening: Cents
  /** Without transfers of profit, or income would read zero after them. */
  activity: Cents
  closing: Cents
  accounts: TracedAccount[]
}

/** How much a term says of an account: nothing, or the longer a code and the narrower a purpose, the more. */
function fitOf({ codes, heads, direction, purposes }: StatementTerm, account: AccountSums): number {
  if (heads?.includes(account.head)) return account.head.length + 10
  let longest = 0
  for (const code of codes) if (code.length > longest && account.code.startsWith(code)) longest = code.length
  if (longest === 0 || (direction && direction !== account.direction)) return 0
  if (!purposes) return longest
  return account.purposes.some((name) => purposes.some((purpose) => name.includes(purpose))) ? longest + 100 : 0
}

export function fitOfAny(terms: readonly StatementTerm[], account: AccountSums): number {
  let best = 0
  for (const term of terms) best = Math.max(best, fitOf(term, account))
  return best
}

const standsOn = (amount: Cents, side?: BalanceDirection): Cents => {
  const isThere = side === undefined || (side === 'debit' ? amount > 0n : amount < 0n)
  return isThere ? amount : 0n
}

/** What a range has earned or spent on an account, debit above zero: without transfers, or it would read zero after them. */
export const activityOn = ({ opening, closing, transferred, earnedBefore }: AccountSums): Cents =>
  closing - opening - transferred + earnedBefore

export function evaluateFormula({ side, terms }: StatementFormula, sums: readonly AccountSums[]): StatementAmounts {
  const result: StatementAmounts = { opening: 0n, activity: 0n, closing: 0n, accounts: [] }
  const sign = side === 'debit' ? 1n : -1n
  for (const account of sums) {
    const fit = fitOfAny(terms, account)
    const term = fit > 0 && terms.find((one) => fitOf(one, account) === fit)
    if (!term) continue
    const { id, code, name, direction, lines } = account
    const [opening, closing] = [standsOn(account.opening, term.standing), standsOn(account.closing, term.standing)]
    // An account that stood on neither side belongs where it usually stands.
    if (term.standing && opening === 0n && closing === 0n && (account.opening || account.closing)) continue
    if (term.standing && !account.opening && !account.closing && direction !== term.standing) continue
    result.opening += sign * opening
    result.activity += sign * activityOn({ ...account, opening, closing })
    result.closing += sign * closing
    result.accounts.push({ id, code, name, isDeducted: !term.standing && direction !== side, closing, lines })
  }
  return result
}
