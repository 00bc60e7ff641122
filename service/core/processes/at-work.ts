import type { PoolConfig } from 'pg'
import { ownMark } from './holder.ts'
import { sayToParent, type Told } from './words.ts'

/** The parent notices whoever is silent for several of these, in milliseconds. */
export const pace = 200

/** The database that the parent looks after. */
export const ownDatabase = (): Promise<PoolConfig> =>
  new Promise((known) => {
    const hear = (told: Told) => {
      if (!('database' in told)) return
      process.off('message', hear)
      known(told.database)
    }
    process.on('message', hear)
    sayToParent({ asks: 'database' })
  })

/**
 * Says from now on that this process answers people. One of the house is on duty for all: it is told so, each time with
 * the marks of those that have ended and left work behind.
 */
export function comeToWork(port: number, takeDuty: (left: string[]) => void): void {
  process.on('message', (told: Told) => {
    if ('left' in told) takeDuty(told.left)
  })
  const say = () => sayToParent({ isHere: ownMark, port })
  say()
  setInterval(say, pace).unref()
}
