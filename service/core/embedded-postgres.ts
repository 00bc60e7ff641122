import { type ChildProcessByStdio, execFileSync, type SpawnOptions, spawn } from 'node:child_process'
import { chownSync, existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import pg from 'pg'
import { type Account, lentAccount, type Place, placeOf, reachablePrograms } from './lent-account.ts'
import { logError } from './log.ts'

export interface EmbeddedPostgres {
  /** A socket in the file system: no port to collide, no password to keep. */
  connection: { host: string; port: number; user: string }
  stop: () => Promise<void>
}

interface Options {
  durable: boolean
  /** Called when the database has ended by itself and can't be started again. */
  onLost?: (reason: unknown) => void
}

const superuser = 'postgres'
/** Owns the product's database, and has no other rights. */
const role = 'zelmora'

/** Starts a PostgreSQL of our own with its data in `folder`, and starts it again when it ends by itself. */
export async function startPostgres(folder: string, { durable, onLost }: Options): Promise<EmbeddedPostgres> {
  const { postgres } = (await import(`@embedded-postgres/${process.platform}-${process.arch}`)) as { postgres: string }
  const packaged = join(dirname(postgres), '..')
  const account = lentAccount()
  const programs = account ? reachablePrograms(packaged) : packaged
  await untilLeft(folder)
  const place = placeOf(folder, account)

  if (!existsSync(join(place.data, 'PG_VERSION'))) {
    const first = ['-D', place.name, '-U', superuser, '--auth=trust', '--encoding=UTF8', '--locale=C', '--no-sync']
    execFileSync(join(programs, 'bin/initdb'), first, { ...place.run, stdio: ['ignore', 'ignore', 'pipe'] })
  }
  const host = socketFolder(place, account)
  const settings = {
    listen_addresses: '',
    unix_socket_directories: host,
    max_connections: 200,
    shared_buffers: '256MB',
    max_wal_size: '2GB',
    random_page_cost: 1.1,
    jit: 'off',
    ...(durable ? {} : { fsync: 'off', synchronous_commit: 'off', full_page_writes: 'off' }),
  }
  const flags = Object.entries(settings).flatMap(([name, value]) => ['-c', `${name}=${value}`])
  const begin = () => startServer([join(programs, 'bin/postgres'), '-D', place.name, ...flags], place.run)

  let isStopping = false
  let server = await begin().catch((error) => {
    throw hasHeldBooks(place.data) ? error : unfinished(folder, error)
  })
  const watch = async () => {
    await server.ended
    if (isStopping) return
    logError(new Error('the embedded PostgreSQL has ended by itself and is started again'), {})
    await server.stop()
    try {
      server = await persistently(async () => {
        await untilLeft(place.data)
        return begin()
      })
    } catch (error) {
      return onLost?.(error)
    }
    void watch()
  }
  void watch()

  const stop = async () => {
    isStopping = true
    await server.stop()
    if (host !== place.data) rmSync(host, { recursive: true, force: true })
  }
  return { connection: { host, port: 5432, user: superuser }, stop }
}

/** The database notes how it was started when it first starts; until then nobody could write to it. */
const hasHeldBooks = (data: string) => existsSync(join(data, 'postmaster.opts')) || existsSync(join(data, 'base/5'))

const unfinished = (folder: string, reason: unknown) =>
  new Error(`${folder} was left half made by a first start that was cut off. Delete it and start again.`, {
    cause: reason,
  })

/** After a crash the last processes may still hold its memory; a full disk may be mended by then. */
async function persistently<T>(work: () => Promise<T>): Promise<T> {
  for (let pause = 1; ; pause *= 2) {
    try {
      return await work()
    } catch (error) {
      if (pause > 8) throw error
      await new Promise((again) => setTimeout(again, pause * 1000))
    }
  }
}

interface Server {
  /** Comes true when the database is gone, for whatever reason. */
  ended: Promise<void>
  stop: () => Promise<void>
}

async function startServer(command: string[], run: SpawnOptions): Promise<Server> {
  // The shell stops the database when our end of its input closes: also when this process is killed. It leaves the
  // error output to the database, so that its end shows there.
  const guard = '"$@" & server=$!; exec 2>&-; read -r _; kill -INT $server; wait $server'
  const shell = spawn('/bin/sh', ['-c', guard, 'sh', ...command], {
    ...run,
    stdio: ['pipe', 'ignore', 'pipe'],
    detached: true,
  })
  const left = new Promise<void>((done) => {
    for (const end of ['exit', 'error']) shell.once(end, () => done())
  })
  const ended = new Promise<void>((done) => shell.stderr.once('close', done))
  const stop = () => {
    shell.stdin.end()
    return left
  }
  await untilReady(shell).catch(async (error: unknown) => {
    await stop()
    throw error
  })
  return { ended, stop }
}

/** Rejects with the database's own words when it ends instead. */
const untilReady = (server: ChildProcessByStdio<Writable, null, Readable>): Promise<void> =>
  new Promise((ready, failed) => {
    let said = ''
    server.stderr.on('data', (chunk) => {
      said = (said + chunk).slice(-4000)
      if (said.includes('ready to accept connections')) ready()
    })
    server.stderr.once('close', () => failed(new Error(`The embedded PostgreSQL did not start:\n${said}`)))
    server.once('error', failed)
  })

/** An empty database in an embedded server, owned by an ordinary role; returns how to connect to it. */
export async function ownDatabase(server: EmbeddedPostgres['connection'], name = role): Promise<pg.PoolConfig> {
  const client = new pg.Client({ ...server, database: 'postgres' })
  await client.connect()
  const has = async (table: string, column: string, value: string) =>
    (await client.query(`select 1 from ${table} where ${column} = $1`, [value])).rowCount === 1
  if (!(await has('pg_roles', 'rolname', role))) await client.query(`create role ${role} login`)
  if (!(await has('pg_roles', 'rolname', 'platform'))) {
    await client.query(`create role platform; grant platform to ${role} with inherit false`)
  }
  if (!(await has('pg_database', 'datname', name))) await client.query(`create database ${name} owner ${role}`)
  await client.end()
  return { host: server.host, port: server.port, user: role, database: name }
}

/** Socket paths end at about 100 characters. The short one has a new name, so that nobody can have made it before us. */
function socketFolder({ data, name }: Place, account: Account | undefined): string {
  if (data === name && data.length < 80) return data
  const short = mkdtempSync(join(tmpdir(), 'zelmora-'))
  if (account) chownSync(short, account.uid, account.gid)
  return short
}

/** After a crash the last database may need a moment to close its books. */
async function untilLeft(data: string): Promise<void> {
  const note = join(data, 'postmaster.pid')
  for (let tries = 0; tries < 100; tries++) {
    if (!existsSync(note)) return
    const [pid = ''] = readFileSync(note, 'utf8').split('\n')
    // After a power cut the number may be any other program's, and PostgreSQL would wait for that one's end.
    if (!programOf(pid).includes('postgres')) return rmSync(note, { force: true })
    await new Promise((again) => setTimeout(again, 100))
  }
  throw new Error(`Another process uses the database in ${data}. Stop it first, or set DATA_DIR to another folder.`)
}

function programOf(pid: string): string {
  try {
    if (process.platform === 'linux') return readFileSync(`/proc/${Number(pid)}/comm`, 'utf8')
    return execFileSync('ps', ['-o', 'comm=', '-p', pid], { encoding: 'utf8' })
  } catch {
    return ''
  }
}
