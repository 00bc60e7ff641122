import cluster, { type Worker } from 'node:cluster'
import { setTimeout as pause } from 'node:timers/promises'
import type { PoolConfig } from 'pg'
import { log, logError } from '../log.ts'
import { endWhenHalted } from './end-halted.ts'
import { giveTurns } from './give-turns.ts'
import { openNote } from './notes.ts'
import { type Said, tell } from './words.ts'

interface House {
  /** What each process runs. */
  program: string
  count: number
  environment: Record<string, string>
  database: Promise<PoolConfig>
}

/** Errors name the lines of the sources. */
const namesSources = '--enable-source-maps'
/** Before the next try, in milliseconds, where a process couldn't even begin. */
const rest = 1000

/**
 * Keeps processes at work that share one port, and replaces each that ends. The first one begins alone: what is in its
 * way is told once, and the others find the tables up to date. `port` is undefined when it couldn't begin.
 */
export function keepRunning({ program, count, environment, database }: House) {
  // Whoever is free takes the next connection, so that none waits for a process that has halted.
  cluster.schedulingPolicy = cluster.SCHED_NONE
  const atWork = new Set<Worker>()
  let left: string[] = []
  let isStopping = false

  /** Whoever has been there longest is on duty. */
  const callOnDuty = () => {
    const [longest] = atWork
    if (!longest) return
    tell(longest, { left })
    left = []
  }

  function begin(): Worker {
    const note = openNote()
    const stdio = ['inherit', 'inherit', 'inherit', 'ipc', note.file] as const
    cluster.setupPrimary({ exec: program, execArgv: [...process.execArgv, namesSources], stdio: [...stdio] })
    const worker = cluster.fork(environment)
    worker.once('exit', note.close)
    giveTurns(worker)
    endWhenHalted(worker, note.read)
    return worker
  }

  /** Answers at the end of the process whether it had come to work. */
  const run = (begun: (port: number) => void = () => {}): Promise<boolean> =>
    new Promise((ended) => {
      const worker = begin()
      let mark: string | undefined
      worker.on('message', (said: Said) => {
        if ('asks' in said) void database.then((known) => tell(worker, { database: known }))
        if (!('isHere' in said) || mark) return
        mark = said.isHere
        atWork.add(worker)
        callOnDuty()
        begun(said.port)
      })
      worker.once('exit', (code, signal) => {
        // One that couldn't begin has said why.
        if ((mark || signal) && !isStopping)
          log('error', 'a process has ended by itself', { pid: worker.process.pid, code, signal })
        atWork.delete(worker)
        if (mark) left.push(mark)
        callOnDuty()
        ended(mark !== undefined)
      })
      // Such as no memory for another process: then there is none that could end.
      worker.on('error', () => worker.process.pid ?? worker.emit('exit'))
    })

  const work = (begun?: (port: number) => void) => run(begun).catch((error) => logError(error, { process: 'new' }))

  const keepPlace = async (): Promise<void> => {
    while (!isStopping) {
      if (!(await work())) await pause(rest)
    }
  }

  const places: Promise<void>[] = []
  const port = new Promise<number | undefined>((begun) => {
    places.push(work(begun).then((hadBegun) => (hadBegun ? keepPlace() : begun(undefined))))
  })
  void port.then((known) => {
    while (known && places.length < count) places.push(keepPlace())
  })

  const signalAll = (signal: NodeJS.Signals) => {
    for (const worker of Object.values(cluster.workers ?? {})) worker?.process.kill(signal)
  }
  // One that has halted wouldn't notice that it is alone, and would keep the port.
  process.once('exit', () => signalAll('SIGKILL'))
  const stop = async (): Promise<void> => {
    isStopping = true
    signalAll('SIGTERM')
    await Promise.all(places)
  }
  return { port, stop }
}
