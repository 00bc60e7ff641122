import type { AccountType, BalanceDirection } from '../bookkeeping/accounts.ts'
import type { Cents } from '../money.ts'

/** What an account held and moved. Debit is above zero, whatever the account's own side. */
export interface AccountSums {
  id: string
  code: string
  name: string
  type: AccountType
  direction: BalanceDirection
  opening: Cents
  debit: Cents
  credit: Cents
  /** What transfers of profit moved, which is part of debit and credit too. */
  transferred: Cents
  closing: Cents
}

export interface StatementTerm {
  /** Every account whose code begins with one of these. */
  codes: readonly string[]
  isDeducted?: boolean
  /** Takes only accounts that stand on this side: a customer's advance is no receivable, wherever it was booked. */
  standing?: BalanceDirection
}

/** A line of a statement: the side on which it is positive, and the accounts that it is made of. */
export interface StatementFormula {
  side: BalanceDirection
  terms: readonly StatementTerm[]
}

export interface StatementAmounts {
  opening: Cents
  /** Without transfers of profit, or income would read zero after them. */
  activity: Cents
  closing: Cents
  accounts: { id: string; code: string; name: string; isDeducted: boolean }[]
}

const standsOn = (amount: Cents, side?: BalanceDirection): Cents => {
  const isThere = side === undefined || (side === 'debit' ? amount > 0n : amount < 0n)
  return isThere ? amount : 0n
}

export function evaluateFormula({ side, terms }: StatementFormula, sums: readonly AccountSums[]): StatementAmounts {
  const result: StatementAmounts = { opening: 0n, activity: 0n, closing: 0n, accounts: [] }
  for (const { codes, isDeducted = false, standing } of terms) {
    const sign = (side === 'debit') === isDeducted ? -1n : 1n
    for (const { id, code, name, opening, debit, credit, transferred, closing } of sums) {
      if (!codes.some((prefix) => code.startsWith(prefix))) continue
      result.opening += sign * standsOn(opening, standing)
      result.activity += sign * (debit - credit - transferred)
      result.closing += sign * standsOn(closing, standing)
      result.accounts.push({ id, code, name, isDeducted })
    }
  }
  return result
}
