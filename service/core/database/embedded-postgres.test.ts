/*
 * Runs real PostgreSQL servers in temporary folders and checks how they start, come back and stop
 * when something has gone wrong. The tests stage the trouble by hand, with edited files, moved
 * folders or a SIGKILL, and then look at what `startPostgres` makes of it. `kill` takes its target
 * from the note that the running database keeps in its data folder, and `ask` opens a new
 * connection per statement, so it can reach a server that has been restarted in between. Servers
 * are stopped before their folder is removed.
 */
import {
  chmodSync,
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readFileSync,
  renameSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import pg from 'pg'
import { expect, it, vi } from 'vitest'
import { temporaryFolder } from '../../testing/temporary-folder.ts'
import { type EmbeddedPostgres, startPostgres } from './embedded-postgres.ts'

const start = (data: string, durable = false) => startPostgres(data, { durable })

async function ask({ connection }: EmbeddedPostgres, statement: string): Promise<unknown[]> {
  const client = new pg.Client({ ...connection, database: 'postgres' })
  // A killed server breaks open connections, and an 'error' event without a listener would end the
  // test process.
  client.on('error', () => {})
  await client.connect()
  try {
    return (await client.query(statement)).rows
  } finally {
    await client.end()
  }
}

const numberIn = (data: string) => Number(readFileSync(join(data, 'postmaster.pid'), 'utf8').split('\n')[0])

function kill(data: string): number {
  const number = numberIn(data)
  process.kill(number, 'SIGKILL')
  return number
}

it('starts after a power cut, though its old number is another program’s now', async () => {
  const folder = temporaryFolder('postgres')
  // With 100 extra letters the path passes the limit of 80 in `socketFolder`, so the socket goes
  // to a short temporary folder instead.
  const data = join(folder.path, 'a'.repeat(100), 'postgres')
  await (await start(data)).stop()
  // This test process is alive but isn't called postgres, so `untilLeft` must drop the note rather
  // than wait for it.
  writeFileSync(join(data, 'postmaster.pid'), `${process.pid}\n${data}\n`)
  const again = await start(data)
  expect(again.connection.port).toBe(5432)
  await again.stop()
  folder.remove()
})

it('says what is wrong with a damaged folder instead of waiting for it', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  mkdirSync(data)
  // The version file alone makes `startPostgres` skip initdb, so the server itself meets the
  // incomplete folder.
  writeFileSync(join(data, 'PG_VERSION'), '18')
  await expect(start(data)).rejects.toThrow(/half made .+ Delete it/)
  // Even empty, this file counts as proof of an earlier start, so the advice to delete the folder
  // must give way to the database's own words.
  writeFileSync(join(data, 'postmaster.opts'), '')
  await expect(start(data)).rejects.toThrow(/did not start:\n.+/)
  folder.remove()
})

it('leaves the books of another major version alone and says what opens them', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  await (await start(data)).stop()
  writeFileSync(join(data, 'PG_VERSION'), '17\n')
  await expect(start(data)).rejects.toThrow(/untouched, but only PostgreSQL 17 opens them/)
  folder.remove()
})

it('goes on under the same address when the database was killed', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  // Without `durable`, a commit is confirmed before it is written out, and the kill could take the
  // new table with it.
  const server = await start(data, true)
  await ask(server, 'create table kept as select 1 as one')
  kill(data)
  await vi.waitFor(async () => expect(await ask(server, 'table kept')).toEqual([{ one: 1 }]), 15_000)
  await server.stop()
  folder.remove()
})

it('says why the database ended, without people’s data, and stops for good while it is started again', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  const server = await start(data)
  await expect(ask(server, `select '13800138000'::date`)).rejects.toThrow()
  const killed = kill(data)
  // Looks every 5 ms to catch the new process number early, so that `stop` arrives while the
  // restart is still under way. While the note is missing, `numberIn` throws and `waitFor` tries
  // again.
  await vi.waitFor(() => expect(numberIn(data)).not.toBe(killed), { timeout: 20_000, interval: 5 })
  await server.stop()
  expect(existsSync(join(data, 'postmaster.pid'))).toBe(false)
  expect(logged.mock.calls.join()).toContain('ready to accept connections')
  expect(logged.mock.calls.join()).not.toContain('13800138000')
  folder.remove()
})

it('waits for what a killed database still writes before another begins in its folder', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  const killed = await start(data)
  let isWriting = true
  // `now()` stands still within a transaction while `clock_timestamp()` moves on, so this keeps
  // one database process busy for 3 seconds.
  const work = `do $$ begin while clock_timestamp() < now() + interval '3 s' loop end loop; end $$`
  const written = ask(killed, work).finally(() => {
    isWriting = false
  })
  // The kill must not come before the block is running. The asking query begins with select, so it
  // doesn't find itself.
  await vi.waitFor(async () => {
    expect(await ask(killed, `select 1 from pg_stat_activity where query like 'do %'`)).toHaveLength(1)
  })
  kill(data)
  // Not awaited: the call at once keeps the first server from restarting itself in the folder that
  // `next` is about to take.
  const left = killed.stop()
  const next = await start(data)
  expect(isWriting).toBe(false)
  await Promise.all([written, left, next.stop()])
  folder.remove()
})

/** Root lends the database an account, to which such a folder is closed. */
it('keeps the books inside a folder that is closed to others, also when they come back as a plain copy', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'data/postgres')
  chmodSync(folder.path, 0o700)
  const first = await start(data)
  await ask(first, 'create table kept as select 1 as one')
  await first.stop()
  expect(lstatSync(data).isDirectory()).toBe(true)

  // When root makes the copy, its files belong to root, and the next start has to hand them back
  // to the database's account.
  cpSync(data, join(folder.path, 'copy'), { recursive: true })
  renameSync(data, join(folder.path, 'old'))
  renameSync(join(folder.path, 'copy'), data)
  const restored = await start(data)
  expect(await ask(restored, 'table kept')).toEqual([{ one: 1 }])
  await restored.stop()
  folder.remove()
})

it.runIf(process.getuid?.() === 0)('brings home books of which an earlier version kept only a link', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  const first = await start(data)
  await ask(first, 'create table kept as select 1 as one')
  await first.stop()
  // The `data-` prefix matters: `bringHome` fetches books only from targets that begin with it.
  const elsewhere = `/var/lib/zelmora/data-${folder.path.split('/').at(-1)}`
  mkdirSync('/var/lib/zelmora', { recursive: true })
  cpSync(data, elsewhere, { recursive: true })
  renameSync(data, join(folder.path, 'old'))
  symlinkSync(elsewhere, data)
  const moved = await start(data)
  expect(await ask(moved, 'table kept')).toEqual([{ one: 1 }])
  await moved.stop()
  expect([lstatSync(data).isDirectory(), existsSync(elsewhere)]).toEqual([true, false])
  folder.remove()
})
