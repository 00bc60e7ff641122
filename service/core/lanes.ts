import { fairTurns, type Limits, type Whose } from './fair-turns.ts'

/** In milliseconds. */
const moment = 2000

/** Thrown by work that isn't done within the time that it was given. */
export class TookTooLong extends Error {}

/**
 * Work that is done in a moment never waits for long behind what isn't, however many accounts that comes from: whatever
 * takes longer leaves its place to the next one, and begins anew among the slow, of which few run at once.
 */
export function twoLanes(line: string, quick: Limits) {
  const inTurn = fairTurns(line, quick)
  const inSlowTurn = fairTurns(`slow ${line}`, { atOnce: 2, perPerson: 1, perCompany: 1 })
  return async <T>(whose: Whose, longest: number, work: (limit: number) => Promise<T>): Promise<T> => {
    try {
      return await inTurn(whose, () => work(Math.min(moment, longest)))
    } catch (error) {
      if (!(error instanceof TookTooLong)) throw error
      return inSlowTurn(whose, () => work(longest))
    }
  }
}
