import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { Whose } from '../core/fair-turns.ts'
import { TookTooLong, twoLanes } from '../core/lanes.ts'
import type { CellChange, CellsWanted } from './workbook-cells.ts'

/** What `reader.mjs` is to do with a file. */
export type Task = { path: string } & (
  | { type: string; isWhole?: boolean }
  | { mostRows: number; everySheet: boolean }
  | { mostFiles: number }
  | { changes: readonly CellChange[] }
  | CellsWanted
)

const reader = fileURLToPath(new URL('reader.mjs', import.meta.url))
const heap = 400
/** A hostile file takes its time and memory to the last; there is always room beside those of one company. */
const inLane = twoLanes('files', { atOnce: 3, perPerson: 2, perCompany: 2 })

type Problem = { problem: string }
const unreadable: Problem = { problem: '文件过大或已损坏，无法读取，请拆分或重新导出后上传' }

/** Reads a file in a process of its own, with as much time and memory as a decent one needs. */
export const inOwnProcess = <Answer>(task: Task, whose: Whose, patience = 20_000): Promise<Answer | Problem> =>
  inLane(whose, patience, (limit) => read<Answer>(task, limit, whose.signal)).catch((error: unknown) => {
    if (error instanceof TookTooLong) return unreadable
    throw error
  })

const read = <Answer>(task: Task, limit: number, signal: AbortSignal | undefined): Promise<Answer | Problem> =>
  new Promise((done, failed) => {
    const begun = performance.now()
    const child = fork(reader, [String(limit)], {
      // It gets none of the service's secrets.
      env: {},
      execArgv: [`--max-old-space-size=${heap}`],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      // Bytes pass as bytes.
      serialization: 'advanced',
    })
    const stop = () => child.kill('SIGKILL')
    signal?.addEventListener('abort', stop)
    child.once('message', (answer) => {
      done(answer as Answer)
      child.disconnect()
    })
    child.once('error', failed)
    child.once('exit', () => {
      signal?.removeEventListener('abort', stop)
      if (signal?.aborted) failed(signal.reason)
      // It ends itself after that time, or sooner for its memory.
      else if (performance.now() - begun >= limit) failed(new TookTooLong())
      else done(unreadable)
    })
    // Where it has ended before, that is told by its end.
    child.send(task, () => {})
  })
