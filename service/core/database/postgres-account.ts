import { execFileSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import {
  chmodSync,
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
} from 'node:fs'
import { dirname, join } from 'node:path'

/** PostgreSQL refuses to run as root, so root lends it an account without rights, which can't enter every folder. */
export type Account = { uid: number; gid: number }

/** Where root keeps what the database's own account must reach, when the product's folder is closed to others. */
const openFolder = '/var/lib/zelmora'

/** None where somebody else than root runs the service. */
export function postgresAccount(): Account | undefined {
  if (process.getuid?.() !== 0) return undefined
  const accounts = readFileSync('/etc/passwd', 'utf8').split('\n')
  for (const name of ['postgres', 'nobody']) {
    const [, , uid, gid] = accounts.find((line) => line.startsWith(`${name}:`))?.split(':') ?? []
    if (uid && gid) return { uid: Number(uid), gid: Number(gid) }
  }
  throw new Error('PostgreSQL does not run as root, and this system has neither a user postgres nor nobody.')
}

/** Whether accounts other than the owner can get to the path. */
function isOpen(path: string): boolean {
  const mode = existsSync(path) ? statSync(path).mode : 0o1
  return (mode & 0o1) === 0o1 && (path === '/' || isOpen(dirname(path)))
}

export function reachablePrograms(packaged: string): string {
  if (isOpen(join(packaged, 'bin/postgres'))) return packaged
  const { version } = JSON.parse(readFileSync(join(packaged, '../package.json'), 'utf8')) as { version: string }
  const copy = join(openFolder, `postgres-${version}`)
  if (!existsSync(copy)) {
    mkdirSync(openFolder, { recursive: true, mode: 0o755 })
    const half = `${copy}-${randomUUID()}`
    cpSync(packaged, half, { recursive: true, verbatimSymlinks: true })
    try {
      renameSync(half, copy)
    } catch {
      rmSync(half, { recursive: true })
    }
  }
  return copy
}

/** Where the books are, and how the database's own processes find them. */
export interface BooksFolder {
  data: string
  /** What `data` is called for them. */
  name: string
  run: { uid?: number; gid?: number; cwd: string }
}

/** The present folder of a process, which it can use even when the way there is closed to it. */
const presentFolder = '/proc/self/cwd'

export function prepareBooks(folder: string, account: Account | undefined): BooksFolder {
  if (account && (isOpen(dirname(folder)) || existsSync(presentFolder))) bringHome(folder)
  else if (account && !existsSync(folder)) sendAway(folder)
  const data = isLink(folder) ? realpathSync(folder) : folder
  own(data, account)
  if (data.startsWith(openFolder)) console.warn(`Your books are not in ${folder} but in ${data}: back up both.`)
  return !account || isOpen(dirname(data))
    ? { data, name: data, run: { ...account, cwd: '/' } }
    : { data, name: presentFolder, run: { ...account, cwd: data } }
}

const isLink = (path: string): boolean => lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ?? false

function sendAway(folder: string): void {
  const elsewhere = join(openFolder, `data-${randomUUID()}`)
  mkdirSync(elsewhere, { recursive: true })
  mkdirSync(dirname(folder), { recursive: true })
  symlinkSync(elsewhere, folder)
}

/** Earlier versions left only a link in a closed folder. It goes when all that it led to has arrived. */
function bringHome(folder: string): void {
  const arrived = `${folder}-arrived`
  const target = isLink(folder) && existsSync(folder) ? realpathSync(folder) : undefined
  const from = target?.startsWith(`${openFolder}/data-`) ? target : undefined
  if (from) moveWhole(from, arrived)
  if (!existsSync(arrived)) return
  rmSync(folder, { force: true })
  renameSync(arrived, folder)
  if (from) rmSync(from, { recursive: true, force: true })
}

/** To another disk it copies, and the copy gets its name when it is complete. Where there is no room, all stays. */
function moveWhole(from: string, to: string): void {
  const half = `${to}-half`
  try {
    renameSync(from, to)
  } catch {
    try {
      rmSync(half, { recursive: true, force: true })
      execFileSync('cp', ['-a', from, half], { stdio: 'ignore' })
      renameSync(half, to)
    } catch {
      rmSync(half, { recursive: true, force: true })
    }
  }
}

/** PostgreSQL takes only a folder of its own account that is closed to others; a copy put back may be neither. */
function own(data: string, account: Account | undefined): void {
  mkdirSync(data, { recursive: true })
  chmodSync(data, 0o700)
  if (account && statSync(data).uid !== account.uid) {
    execFileSync('chown', ['-R', `${account.uid}:${account.gid}`, data], { stdio: ['ignore', 'ignore', 'pipe'] })
  }
}
