import { type Cents, sumOf } from '../../money.ts'
import type { AccountSums } from '../books.ts'
import { fitOfAny } from '../statement-lines.ts'
import { addSums, type Evaluated, isSum, noAmounts } from './form.ts'
import { type CashFlowForm, type CashFormula, type CashLine, linesOf } from './forms.ts'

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

/** What old books received and paid in their last year, by line, as somebody has typed it. */
export type ToldCashFlows = ReadonlyMap<number, Cents>

/** Of a cash flow statement or a part of one. */
export const linesToTell = (form: Partial<CashFlowForm>): CashLine[] =>
  linesOf<CashLine>(form).filter(({ from }) => !isSum(from) && from.flow !== 'held')

/** By how much the cash has grown through them. */
export const growthBy = (form: CashFlowForm, told: ToldCashFlows): Cents =>
  sumOf(
    linesToTell(form).map(({ no, from }) => {
      const amount = told.get(no) ?? 0n
      return !isSum(from) && from.flow === 'paid' ? -amount : amount
    }),
  )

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
 * went out as credit, and before the range what cash there was. What old books had moved in the range comes on top.
 */
export function evaluateCashFlow(form: CashFlowForm, sums: readonly AccountSums[], told?: ToldCashFlows): Evaluated {
  const allLines = linesOf<CashLine>(form)
  const lines = allLines.flatMap(({ no, from }) => (isSum(from) ? [] : [{ no, from }]))
  const amounts = new Map(lines.map(({ no }) => [no, { ...noAmounts(), activity: told?.get(no) ?? 0n }]))
  const add = (amount: bigint, place: Place | undefined) => {
    const kept = place && amounts.get(place.no)
    if (kept) kept.activity += place.sign * amount
  }
  for (const account of sums) {
    if (account.debit) add(account.debit, lineFor(lines, account, 'received'))
    if (account.credit) add(account.credit, lineFor(lines, account, 'paid'))
  }
  const held = lines.find(({ from }) => from.flow === 'held')
  const before = sumOf(sums.map(({ opening }) => opening)) - (told ? growthBy(form, told) : 0n)
  add(before, held && { no: held.no, sign: 1n })
  return addSums(allLines, amounts)
}
