import { absolute, type Cents } from '../../money.ts'

/** What a row of a bank statement says of the money that moved. */
export interface Movement {
  amount: Cents
  /** In or out, as the amount's column or a mark beside it tells. */
  side: 'credit' | 'debit' | undefined
  hasSign: boolean
  balance: Cents | undefined
}

/** Money that came in stands above zero; undefined where nothing tells. */
type Reading = (movement: Movement) => Cents | undefined

const bySide: Reading = ({ side, amount }) => side && (side === 'credit' ? amount : -amount)
const bySign: Reading = ({ amount }) => amount
const reversed =
  (reading: Reading): Reading =>
  (movement) => {
    const amount = reading(movement)
    return amount === undefined ? undefined : -amount
  }

/**
 * How the amounts of a whole file are meant. Below zero, a payment may be one that was taken back, or the bank gives each
 * payment a sign, and a company's own journal has income on the debit side. Where the file has balances, they decide.
 */
export function readingOf(movements: readonly Movement[]): Reading {
  const outlays = movements.filter(({ side }) => side === 'debit')
  const negative = outlays.filter(({ amount }) => amount < 0n)
  const hasSides = movements.some(({ side }) => side)
  const usual = hasSides && negative.length * 2 <= outlays.length ? bySide : bySign
  const readings = [usual, ...(hasSides ? [usual === bySide ? bySign : bySide] : []), reversed(usual)]
  const supports = readings.map((reading) => supportsOf(movements, reading))
  const sums = supports.map((votes) => votes.reduce((sum, vote) => sum + vote, 0))
  const best = sums.indexOf(Math.max(...sums))
  const isTold = hasSides || movements.some(({ hasSign }) => hasSign) || isProven(supports[best] ?? [])
  return (isTold && readings[best]) || (() => undefined)
}

const isProven = (votes: readonly number[]): boolean => votes.includes(1) && !votes.includes(-1)

/** Whether each step from one balance to the next speaks for a reading (1) or against it (-1). */
const supportsOf = (movements: readonly Movement[], reading: Reading): number[] =>
  movements.slice(1).map((lower, index) => {
    const upper = movements[index]
    if (upper?.balance === undefined || lower.balance === undefined) return 0
    const [above, below] = [reading(upper) ?? 0n, reading(lower) ?? 0n]
    // Among equal payments, whose order may be any, a step tells nothing.
    if (absolute(above) === absolute(below)) return 0
    const step = lower.balance - upper.balance
    // With the oldest row first, the lower one has moved the balance; else the upper one, the other way round.
    if (step === below || step === -above) return 1
    return step === -below || step === above ? -1 : 0
  })
