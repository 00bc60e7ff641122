import { type Cents, sumOf } from '../../money.ts'
import type { AccountSums } from '../books.ts'
import { fitOfAny } from '../statement-lines.ts'
import { addSums, type Evaluated, isSum, noAmounts } from './form.ts'
import type { CashFormula, CashLine } from './forms.ts'

/** Old books tell what cash there was, though not what came in and went out for what. */
export interface CashHeld {
  before: Cents
  after: Cents
}

const isCash = ({ code }: AccountSums): boolean => /^(1001|1002|1012)/.test(code)

/** Of the sums of a cash flow statement, in whose range the old books may have ended. */
export function cashHeldIn(sums: readonly AccountSums[]): CashHeld {
  const after = sumOf(sums.map(({ closing }) => closing))
  const moved = sumOf(sums.map(({ debit, credit }) => debit - credit))
  const movedBefore = sumOf(sums.filter(isCash).map((sum) => sum.movedBefore.debit - sum.movedBefore.credit))
  return { before: after - moved - movedBefore, after }
}

interface Place {
  no: number
  sign: 1n | -1n
}

/**
 * Where money that came in or went out for an account belongs. An account that the form names for the other way only is
 * taken back there: a refund to a customer lowers what customers paid.
 */
function lineFor(
  lines: readonly { no: number; from: CashFormula }[],
  account: AccountSums,
  flow: 'received' | 'paid',
): Place | undefined {
  const best = (side: 'received' | 'paid') =>
    lines
      .filter(({ from }) => from.flow === side)
      .map(({ no, from }) => ({ no, fit: fitOfAny(from.terms, account) }))
      .reduce((one, other) => (other.fit > one.fit ? other : one), { no: 0, fit: 0 })
  const [same, other] = [best(flow), best(flow === 'received' ? 'paid' : 'received')]
  // What a purpose says outweighs the way: exchange differences have one line for gains and losses.
  if (same.fit > 0 && same.fit >= other.fit) return { no: same.no, sign: 1n }
  if (other.fit > 0) return { no: other.no, sign: -1n }
  const rest = lines.find(({ from }) => from.takesRest && from.flow === flow)
  return rest && { no: rest.no, sign: 1n }
}

/**
 * The lines of a cash flow statement. The sums hold, for each account on the other side, what came in as debit and what
 * went out as credit, and before the range what cash there was.
 */
export function evaluateCashFlow(form: readonly CashLine[], sums: readonly AccountSums[]): Evaluated {
  const lines = form.flatMap(({ no, from }) => (isSum(from) ? [] : [{ no, from }]))
  const amounts = new Map(lines.map(({ no }) => [no, noAmounts()]))
  const add = (amount: bigint, place: Place | undefined) => {
    const kept = place && amounts.get(place.no)
    if (kept) kept.activity += place.sign * amount
  }
  for (const account of sums) {
    if (account.debit) add(account.debit, lineFor(lines, account, 'received'))
    if (account.credit) add(account.credit, lineFor(lines, account, 'paid'))
  }
  const held = lines.find(({ from }) => from.flow === 'held')
  add(sumOf(sums.map(({ opening }) => opening)), held && { no: held.no, sign: 1n })
  return addSums(form, amounts)
}
