import { randomUUID } from 'node:crypto'
import {
  chownSync,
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
export function lentAccount(): Account | undefined {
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

export function reachableData(folder: string, account: Account): string {
  if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink()) return realpathSync(folder)
  if (isOpen(dirname(folder))) return folder
  const elsewhere = join(openFolder, `data-${randomUUID()}`)
  ownFolder(elsewhere, account)
  mkdirSync(dirname(folder), { recursive: true })
  symlinkSync(elsewhere, folder)
  return elsewhere
}

export function ownFolder(path: string, account: Account | undefined): void {
  mkdirSync(dirname(path), { recursive: true })
  mkdirSync(path, { recursive: true, mode: 0o700 })
  if (account) chownSync(path, account.uid, account.gid)
}
