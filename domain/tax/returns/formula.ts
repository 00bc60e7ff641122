import { type Cents, shareOf, sumOf } from '../../money.ts'

/*
 * Formulas of returns are data, so that a workbook can print the same one that has given its figure.
 */

/** A line by its field, an amount, or what follows from others. */
export type Operand = string | Cents | Formula
export type Formula =
  | { op: 'sum'; plus: readonly Operand[]; minus: readonly Operand[] }
  /** The rate is a fraction, or the name of one that a rule gives. */
  | { op: 'share'; of: Operand; rate: string }
  | { op: 'smaller' | 'larger'; of: readonly Operand[] }
  /** What holds as long as an amount doesn't exceed a limit, and what holds above it. */
  | { op: 'limited'; amount: Operand; limit: Cents; within: Operand; above: Operand }

export const sum = (plus: readonly Operand[], minus: readonly Operand[] = []): Formula => ({ op: 'sum', plus, minus })
export const share = (of: Operand, rate: string): Formula => ({ op: 'share', of, rate })
export const smaller = (...of: Operand[]): Formula => ({ op: 'smaller', of })
export const larger = (...of: Operand[]): Formula => ({ op: 'larger', of })
export const limited = (amount: Operand, limit: Cents, within: Operand, above: Operand): Formula => ({
  op: 'limited',
  amount,
  limit,
  within,
  above,
})
export const notBelowZero = (of: Operand): Formula => larger(0n, of)

export interface Known {
  figures: Readonly<Record<string, Cents>>
  rates: Readonly<Record<string, string>>
}

export function evaluate(operand: Operand, known: Known): Cents {
  if (typeof operand === 'bigint') return operand
  if (typeof operand === 'string') return known.figures[operand] ?? 0n
  const amounts = (operands: readonly Operand[]) => operands.map((one) => evaluate(one, known))
  switch (operand.op) {
    case 'sum':
      return sumOf(amounts(operand.plus)) - sumOf(amounts(operand.minus))
    case 'share':
      return shareOf(evaluate(operand.of, known), rateNamed(operand.rate, known))
    case 'smaller':
      return inOrder(amounts(operand.of))[0] ?? 0n
    case 'larger':
      return inOrder(amounts(operand.of)).at(-1) ?? 0n
    case 'limited':
      return evaluate(evaluate(operand.amount, known) > operand.limit ? operand.above : operand.within, known)
  }
}

const inOrder = (amounts: Cents[]): Cents[] => amounts.sort((one, other) => (one < other ? -1 : 1))

function rateNamed(rate: string, { rates }: Known): string {
  const found = /^\d/.test(rate) ? rate : rates[rate]
  if (found === undefined) throw new RangeError(`no rate is known as ${rate}`)
  return found
}

/** Every line and rate that a formula asks for. */
export function namesIn(operand: Operand): string[] {
  if (typeof operand === 'bigint') return []
  if (typeof operand === 'string') return [operand]
  switch (operand.op) {
    case 'sum':
      return [...operand.plus, ...operand.minus].flatMap(namesIn)
    case 'share':
      return [operand.rate, ...namesIn(operand.of)]
    case 'limited':
      return [operand.amount, operand.within, operand.above].flatMap(namesIn)
    default:
      return operand.of.flatMap(namesIn)
  }
}
