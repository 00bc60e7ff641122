import type { Worker } from 'node:cluster'
import { ownTurns, type Turns } from '../fair-turns.ts'
import { type Said, tell, type Waiting } from './words.ts'

/** Each line of the house, in which the work of all processes waits. */
const lines = new Map<string, Turns>()

/** Gives turns to the work of a process. Those of one that ends go to the others. */
export function giveTurns(worker: Worker): void {
  const ends = new Map<number, AbortController>()

  async function give({ turn, line, limits, whose, patience }: Waiting): Promise<void> {
    const end = new AbortController()
    ends.set(turn, end)
    const inTurn = lines.get(line) ?? ownTurns(limits)
    lines.set(line, inTurn)
    const begin = () =>
      new Promise<void>((isOver) => {
        end.signal.addEventListener('abort', () => isOver())
        tell(worker, { begins: turn })
      })
    await inTurn({ ...whose, signal: end.signal }, begin, patience).catch(() => tell(worker, { isRefused: turn }))
  }

  worker.on('message', (said: Said) => {
    if ('turn' in said) void give(said)
    if ('isOver' in said) {
      ends.get(said.isOver)?.abort()
      ends.delete(said.isOver)
    }
  })
  worker.once('exit', () => {
    for (const end of ends.values()) end.abort()
  })
}
