/*
 * Lets work in this process wait for turns that the parent process gives out. Each piece of work
 * sends its number and limits to the parent, and `hear` settles its promise through `answers` when
 * the reply arrives.
 */
import type { Limits, Turns } from '../fair-turns.ts'
import { sayToParent, type Told } from './words.ts'

const answers = new Map<number, (isRefused: boolean) => void>()
const lines = new Set<string>()
let turns = 0

function hear(told: Told): void {
  if ('begins' in told) answers.get(told.begins)?.(false)
  if ('isRefused' in told) answers.get(told.isRefused)?.(true)
}

/** Turns that the parent gives out, so that they are fair over all processes of the house. */
export function turnsOfHouse(line: string, limits: Limits, refusal: () => Error): Turns {
  if (lines.has(line)) throw new Error(`two lines are called "${line}"`)
  if (lines.size === 0) process.on('message', hear)
  lines.add(line)
  return async ({ signal, ...whose }, work, patience) => {
    signal?.throwIfAborted()
    // Unique within this process only, which is enough because the parent keeps a separate map for
    // each worker.
    const turn = turns++
    let leave = () => {}
    try {
      await new Promise<void>((begin, giveUp) => {
        leave = () => giveUp(signal?.reason)
        answers.set(turn, (isRefused) => (isRefused ? giveUp(refusal()) : begin()))
        signal?.addEventListener('abort', leave)
        sayToParent({ turn, line, limits, whose, patience })
      })
      return await work()
    } finally {
      // Runs after refusal, abort and failure too: until the parent hears `isOver`, the turn stays
      // taken.
      signal?.removeEventListener('abort', leave)
      answers.delete(turn)
      sayToParent({ isOver: turn })
    }
  }
}
