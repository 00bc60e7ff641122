import { openSync, readSync } from 'node:fs'
import { performance } from 'node:perf_hooks'
import { log } from './log.ts'
import { noteUnderWay } from './processes/notes.ts'

/** In milliseconds: so long anybody may wait because somebody else's work is being computed. */
export const longestHalt = 100
const pace = 50

/** Requests, jobs and conversations that have begun and not ended. */
const underWay = new Set<{ cause: string }>()

const causes = (): string[] => [...new Set([...underWay].map((one) => one.cause))]

interface Watch {
  computed: () => number
  /** The latest round of the watch, and how much this thread had computed by then. */
  round: { at: number; computed: number }
  /** When anybody was heard last. */
  heard: number
}
let watch: Watch | undefined

/**
 * Says who has been computing until now. Whoever computes for long mostly goes on to the database or ends, so the time
 * since anybody else was heard was theirs. Without a cause it was one of those under way.
 */
export function hear(cause?: string): void {
  if (!watch) return
  const at = performance.now()
  tell(watch, at - watch.heard, cause)
  watch.heard = at
}

function tell(watching: Watch, elapsed: number, cause?: string): void {
  if (elapsed <= longestHalt) return
  const { computed, round } = watching
  const total = computed()
  // A busy machine halts everybody, which is nobody's fault.
  const milliseconds = Math.round(Math.min(elapsed, total - round.computed))
  if (milliseconds <= longestHalt) return
  log('info', 'halt', { milliseconds, cause, underWay: causes() })
  watching.round = { at: performance.now(), computed: total }
}

/** Names a piece of work in the log of halts. */
export async function heardAs<T>(cause: string, work: () => Promise<T>): Promise<T> {
  hear()
  const own = { cause }
  underWay.add(own)
  if (watch) noteUnderWay(causes())
  try {
    return await work()
  } finally {
    hear(cause)
    underWay.delete(own)
  }
}

/** Logs whatever holds up this thread for longer than anybody should wait; the returned function ends that. */
export function watchHalts(): () => void {
  const computed = computingTime()
  const now = () => ({ at: performance.now(), computed: computed() })
  const watching: Watch = { computed, round: now(), heard: performance.now() }
  watch = watching
  const timer = setInterval(() => {
    hear()
    // Many short pieces of work in a row halt everybody as well.
    tell(watching, performance.now() - watching.round.at - pace)
    watching.round = now()
  }, pace).unref()
  return () => {
    clearInterval(timer)
    watch = undefined
  }
}

/** For how many milliseconds this thread has computed; where the system doesn't tell, the whole process. */
function computingTime(): () => number {
  try {
    const file = openSync('/proc/thread-self/schedstat', 'r')
    const told = Buffer.alloc(64)
    return () => Number.parseInt(told.toString('latin1', 0, readSync(file, told, 0, told.length, 0)), 10) / 1e6
  } catch {
    return () => {
      const { user, system } = process.cpuUsage()
      return (user + system) / 1000
    }
  }
}
