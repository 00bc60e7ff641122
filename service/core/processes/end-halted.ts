import { spawnSync } from 'node:child_process'
import type { Worker } from 'node:cluster'
import { readFileSync } from 'node:fs'
import { log } from '../log.ts'
import { pace } from './at-work.ts'
import type { Said } from './words.ts'

/** In milliseconds: ten times as long as anybody should wait because somebody else's work is being computed. */
const mostComputed = 1000

/** Ends a process at work that computes for so long without listening to anybody, and logs what it was working on. */
export function endWhenHalted(worker: Worker, underWay: () => unknown): void {
  const pid = worker.process.pid ?? 0
  /** Counted, not timed: after a busy moment of the machine its words are read before the next round. */
  let silentRounds = 0
  let computedBefore = 0
  let isAtWork = false
  const rounds = setInterval(() => {
    silentRounds += 1
    if (!isAtWork || silentRounds < 2) return
    const computed = computedBy(pid)
    if (silentRounds === 2) computedBefore = computed
    if (computed - computedBefore < mostComputed) return
    log('error', 'a process has halted and is ended', { pid, underWay: underWay() })
    worker.process.kill('SIGKILL')
    clearInterval(rounds)
  }, pace)
  worker.on('message', (said: Said) => {
    if (!('isHere' in said)) return
    isAtWork = true
    silentRounds = 0
  })
  worker.once('exit', () => clearInterval(rounds))
}

/** In milliseconds: what its main thread has computed; where the system doesn't tell that, the whole process. */
function computedBy(pid: number): number {
  try {
    return Number.parseInt(readFileSync(`/proc/${pid}/schedstat`, 'latin1'), 10) / 1e6
  } catch {
    const { stdout } = spawnSync('ps', ['-o', 'time=', '-p', `${pid}`], { encoding: 'utf8' })
    return stdout.split(/[:-]/).reduce((sum, part) => sum * 60 + Number(part), 0) * 1000
  }
}
