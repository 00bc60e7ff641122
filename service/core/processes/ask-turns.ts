import type { Limits, Turns } from '../fair-turns.ts'
import { sayToParent, type Told } from './words.ts'

const answers = new Map<number, (isRefused: boolean) => void>()
let lines = 0
let turns = 0

function hear(told: Told): void {
  if ('begins' in told) answers.get(told.begins)?.(false)
  if ('isRefused' in told) answers.get(told.isRefused)?.(true)
}

/** Turns that the parent gives out, so that they are fair over all processes of the house. */
export function turnsOfHouse(limits: Limits, refusal: () => Error): Turns {
  const line = lines++
  if (line === 0) process.on('message', hear)
  return async ({ signal, ...whose }, work, patience) => {
    signal?.throwIfAborted()
    const turn = turns++
    try {
      await new Promise<void>((begin, giveUp) => {
        answers.set(turn, (isRefused) => (isRefused ? giveUp(refusal()) : begin()))
        signal?.addEventListener('abort', () => giveUp(signal.reason), { once: true })
        sayToParent({ turn, line, limits, whose, patience })
      })
      return await work()
    } finally {
      answers.delete(turn)
      sayToParent({ isOver: turn })
    }
  }
}
