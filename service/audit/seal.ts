import { rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { and, eq, ne, type SQL, sql } from 'drizzle-orm'
import { snapshotPartName } from '#domain/audit/snapshots.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { oneLine } from '#domain/text.ts'
import { noteChange } from '../core/audit/audit.ts'
import { DatabaseGone, type Db } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import { announce, happening } from '../core/events.ts'
import { fileHolder } from '../core/files/files.ts'
import { countStoredByNewcomers, takeSpace, takesRoom } from '../core/files/quotas.ts'
import { engrave } from '../core/files/store-file.ts'
import { fileLinks } from '../core/files/tables.ts'
import { hold } from '../core/hold.ts'
import { apart } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { enqueue, job } from '../core/jobs/jobs.ts'
import { logError } from '../core/log.ts'
import { refuse } from '../core/refusal.ts'
import type { Settings } from '../core/settings.ts'
import { workspaces } from '../core/tables.ts'
import {
  emptyFolder,
  type SnapshotTable,
  snapshotFolder,
  type WrittenFile,
  writeSealed,
  writeTable,
} from './snapshot-files.ts'
import { auditSnapshotFiles, auditSnapshots } from './tables.ts'

interface Contents {
  tables: SnapshotTable[]
  /** Selects the ids of uploaded files. They aren't copied: they stay for as long as the snapshot names them. */
  evidence?: SQL
}

interface Scope {
  /** Which permissions its files ask for, all of them. */
  viewers: readonly PermissionCode[]
  contents: (input: never) => Contents
}
const scopes = new Map<string, Scope>()

/** What snapshots can be made of: `snapshotScope<{ chatId: string }>('conversation', …)`. */
export interface SnapshotScope<Input extends object> {
  readonly name: string
  readonly input?: Input
}
export function snapshotScope<Input extends object>(
  name: string,
  viewers: readonly PermissionCode[],
  contents: (input: Input) => Contents,
): SnapshotScope<Input> {
  scopes.set(name, { viewers, contents })
  return { name }
}

export function scopeNamed(name: string): Scope {
  const scope = scopes.get(name)
  if (!scope) throw new Error(`no snapshots are made of "${name}"`)
  return scope
}

takesRoom(auditSnapshotFiles.size)

/** A pin opens its file for nobody: who may is decided by the records that hold it. */
const pins = fileHolder('audit_snapshot', () => false, { isPersonal: true })

interface Order {
  workspaceId: string
  userId: string
  periodId?: string | undefined
  now: Date
}

/** In the transaction that seals it, so that whoever waits for a snapshot and the snapshot itself agree. */
export const snapshotSealed = happening<{ snapshotId: string; userId: string; now: Date }>()

/** Answers with the snapshot's id. It is made once the caller's transaction has committed, and is `processing` till then. */
export async function sealSnapshot<Input extends object>(
  db: Db,
  scope: SnapshotScope<Input>,
  input: Input,
  { workspaceId, userId, periodId, now }: Order,
): Promise<string> {
  await hold(db, 'snapshots')
  if ((await db.$count(auditSnapshots, eq(auditSnapshots.status, 'processing'))) > 0)
    throw refuse(409, 'SNAPSHOT_UNDER_WAY', '上一份快照还在封存，请等它完成后再试')
  const id = newId(now.getTime())
  const row = { workspaceId, id, scope: scope.name, input, periodId, createdBy: userId, createdAt: now }
  await db.insert(auditSnapshots).values(row)
  await enqueue(db, makeSnapshot, { snapshotId: id, userId }, { now, workspaceId })
  return id
}

export const makeSnapshot = job<{ snapshotId: string; userId: string }>(
  'audit snapshot',
  apart(async ({ input: { snapshotId, userId }, workspaceId = '', service, now, transact }) => {
    const { database, settings } = service
    try {
      await transact((db) => takeSpace(db, settings, { userId, size: 0 }, now))
      const size = await database.transact({ workspaceId, isOneMoment: true }, (db) =>
        make(db, settings, snapshotId, now),
      )
      await transact((db) => countStoredByNewcomers(db, settings, { userId, size }, now))
    } catch (error) {
      // The database comes back, and the job with it. Whatever else it was would happen again.
      if (error instanceof DatabaseGone) throw error
      logError(error, { snapshotId })
      await transact((db) => giveUp(db, settings, { workspaceId, id: snapshotId }))
    }
  }),
  ({ db, input, workspaceId = '', service }) => giveUp(db, service.settings, { workspaceId, id: input.snapshotId }),
)

/** Leaves nothing behind but its name. */
async function giveUp(db: Db, settings: Settings, { workspaceId, id }: { workspaceId: string; id: string }) {
  const isOpen = and(eq(auditSnapshots.id, id), ne(auditSnapshots.status, 'sealed'))
  const { rowCount } = await db.update(auditSnapshots).set({ status: 'failed' }).where(isOpen)
  noteChange(db, 'audit_snapshot')
  if (rowCount) await rm(snapshotFolder(settings, workspaceId, id), { recursive: true, force: true })
}

/** Tells how much room it takes. */
async function make(db: Db, settings: Settings, id: string, now: Date): Promise<number> {
  const [snapshot] = await db.select().from(auditSnapshots).where(eq(auditSnapshots.id, id))
  if (!snapshot || snapshot.status === 'sealed') return 0
  const { workspaceId } = snapshot
  const { tables, evidence } = scopeNamed(snapshot.scope).contents(snapshot.input as never)
  const folder = snapshotFolder(settings, workspaceId, id)
  await emptyFolder(folder)
  const files: WrittenFile[] = []
  for (const table of tables) files.push(await writeTable(db, folder, table))
  const [company] = await db.select({ name: workspaces.name }).from(workspaces)
  const about = [`审计快照 ${id}`, `工作区：${company?.name}`, `数据时间：${now.toISOString()}`]
  const manifest = await writeSealed(folder, 'manifest.sha256', manifestLines(about, files))
  // The snapshot's folder may be the first of its company.
  for (const changed of [folder, dirname(folder), dirname(dirname(folder))]) await engrave(changed)
  const rows = [...files, { ...manifest, type: 'manifest', rowCount: null }]
  await insertRows(
    db,
    auditSnapshotFiles,
    rows.map((file, place) => ({ ...file, workspaceId, snapshotId: id, place })),
  )
  if (evidence) {
    await db.execute(sql`insert into ${fileLinks} (workspace_id, file_id, kind, record_id)
      select distinct ${workspaceId}::uuid, pinned.id, ${pins.kind}, ${id} from (${evidence}) pinned (id)`)
  }
  await db
    .update(auditSnapshots)
    .set({ status: 'sealed', manifestHash: manifest.sha256, sealedAt: now })
    .where(eq(auditSnapshots.id, id))
  noteChange(db, 'audit_snapshot')
  await announce(db, snapshotSealed, { snapshotId: id, userId: snapshot.createdBy, now })
  return rows.reduce((total, { size }) => total + size, 0)
}

/** As `sha256sum --check` reads it, which passes over lines with a mark. */
function manifestLines(about: string[], files: WrittenFile[]): string[] {
  const remarks = [...about, '核对方法：sha256sum --check manifest.sha256']
  const counts = files.map(({ name, type, rowCount }) => `${name}：${snapshotPartName(type)}，${rowCount} 行`)
  return [
    ...[...remarks, ...counts].map((text) => `# ${oneLine(text)}\n`),
    ...files.map(({ sha256, name }) => `${sha256}  ${name}\n`),
  ]
}
