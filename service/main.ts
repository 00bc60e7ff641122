import { availableParallelism } from 'node:os'
import { extname, join } from 'node:path'
import { ownDatabase, startPostgres } from './core/database/embedded-postgres.ts'
import { giveUp } from './core/http/obstacle.ts'
import { logError } from './core/log.ts'
import { keepRunning } from './core/processes/keep-running.ts'
import { readSettings } from './core/settings.ts'

// Errors name the lines of the sources, also in the processes below.
process.setSourceMapsEnabled(true)

const settings = await Promise.resolve(process.env).then(readSettings).catch(giveUp)
const { HOST, DATA_DIR, DATABASE_URL, PUBLIC_URL, PROCESSES } = settings
const connections = settings.DATABASE_CONNECTIONS ?? Math.max(20, 10 * PROCESSES)
/** Each needs one connection to hear of news by, and one to work with. */
const count = Math.min(PROCESSES, Math.floor(connections / 2))

const embedded = DATABASE_URL
  ? undefined
  : startPostgres(join(DATA_DIR, 'postgres'), { durable: true, onLost: giveUp }).catch(giveUp)
async function findDatabase() {
  const connection = embedded ? await ownDatabase((await embedded).connection) : { connectionString: DATABASE_URL }
  return { ...connection, max: Math.floor(connections / count) }
}

const house = keepRunning({
  // It stands beside this file, among the sources and where they are built.
  program: join(import.meta.dirname, `worker${extname(import.meta.filename)}`),
  count,
  // What a process can't change once it runs.
  environment: {
    // Passwords are hashed in these threads.
    UV_THREADPOOL_SIZE: `${Math.max(4, availableParallelism())}`,
    // Each thread would keep what it has once needed: a third of all memory.
    MALLOC_ARENA_MAX: '2',
    ...process.env,
  },
  database: findDatabase().catch(giveUp),
})

let isStopping = false
async function stop(exitCode: number): Promise<void> {
  if (isStopping) return
  isStopping = true
  await house.stop()
  await (await embedded)?.stop()
  process.exit(exitCode)
}
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => void stop(0))
process.on('unhandledRejection', (error) => logError(error, { unhandled: true }))

const port = await house.port
// The process that couldn't begin has said why.
if (port === undefined) await stop(1)
else {
  const host = HOST === '0.0.0.0' || HOST === '127.0.0.1' ? 'localhost' : HOST
  console.log(`Zelmora is ready: ${PUBLIC_URL ?? `http://${host}:${port}`}`)
}
