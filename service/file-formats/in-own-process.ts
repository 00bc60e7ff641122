import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { fairTurns, type Whose } from '../core/fair-turns.ts'

/** What `reader.mjs` is to do with a file. */
export type Task = { path: string } & (
  | { type: string; isWhole?: boolean }
  | { mostRows: number; everySheet: boolean }
  | { mostFiles: number }
)

const reader = fileURLToPath(new URL('reader.mjs', import.meta.url))
const heap = 400
/** A hostile file takes its time and memory to the last; there is always room beside those of one company. */
const inTurn = fairTurns({ atOnce: 3, perPerson: 2, perCompany: 2 })

/** Reads a file in a process of its own, with as much time and memory as a decent one needs. */
export const inOwnProcess = <Answer>(
  task: Task,
  whose: Whose,
  patience = 20_000,
): Promise<Answer | { problem: string }> =>
  inTurn(
    whose,
    () =>
      new Promise((done, failed) => {
        const child = fork(reader, [String(patience)], {
          // It gets none of the service's secrets.
          env: {},
          execArgv: [`--max-old-space-size=${heap}`],
          stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
          // Bytes pass as bytes.
          serialization: 'advanced',
        })
        child.once('message', (answer) => {
          done(answer as Answer)
          child.disconnect()
        })
        child.once('error', failed)
        child.once('exit', () => done({ problem: '文件过大或已损坏，无法读取，请拆分或重新导出后上传' }))
        // Where it has ended before, that is told by its end.
        child.send(task, () => {})
      }),
  )
