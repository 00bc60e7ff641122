/*
 * Lists and reads the stored snapshots of the books, and has new ones sealed. List and detail turn
 * a row into its payload with the same function, so they agree on the fields they share. A detail
 * finds the snapshot first and asks for its files afterwards, so an unknown id is refused before
 * its files are looked up. Sealing settles the period, then makes the copy, then writes the log
 * entry, which needs the id of the one and the name of the other.
 */
import { asc, desc, eq } from 'drizzle-orm'
import type { AuditSnapshot, AuditSnapshotDetail } from '#domain/audit/snapshots.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { findPeriod, nameOfPeriod } from '../period/index.ts'
import { books } from './books.ts'
import { sealSnapshot } from './seal.ts'
import { auditSnapshotFiles, auditSnapshots } from './tables.ts'

export type SnapshotRow = typeof auditSnapshots.$inferSelect

const toSnapshot: (row: SnapshotRow) => AuditSnapshot = fields('id status created_at manifest_hash period_id').toPayload

/**
 * Snapshots created at the same instant are ordered by id, so the cut at the limit falls in the
 * same place each time.
 */
export async function listSnapshots(db: Db, limit: number): Promise<AuditSnapshot[]> {
  const rows = await db
    .select()
    .from(auditSnapshots)
    .orderBy(desc(auditSnapshots.createdAt), desc(auditSnapshots.id))
    .limit(limit)
  return rows.map(toSnapshot)
}

export async function findSnapshot(db: Db, id: string): Promise<SnapshotRow> {
  const [row] = await db
    .select()
    .from(auditSnapshots)
    .where(eq(auditSnapshots.id, existingId(id, '快照')))
  if (!row) throw notFound('快照')
  return row
}

/** The file of a snapshot as its address tells it. */
const storageKeyOf = (snapshotId: string, name: string): string => `snapshots/${snapshotId}/${name}`

export async function readSnapshot(db: Db, id: string): Promise<AuditSnapshotDetail> {
  const row = await findSnapshot(db, id)
  const files = await db
    .select()
    .from(auditSnapshotFiles)
    .where(eq(auditSnapshotFiles.snapshotId, id))
    .orderBy(asc(auditSnapshotFiles.place))
  // The test is for null, not for zero: a file with 0 rows still gets its entry among the tables,
  // while one without a count is told only among the files.
  const counted = files.flatMap(({ type, rowCount }) => (rowCount === null ? [] : [[type, { rowCount }] as const]))
  return {
    ...toSnapshot(row),
    manifest: {
      tables: Object.fromEntries(counted),
      files: files.map(({ type, name, sha256, size }) => ({
        fileType: type,
        storageKey: storageKeyOf(id, name),
        sha256,
        size,
      })),
    },
  }
}

interface Wish {
  workspaceId: string
  userId: string
  periodId?: string | null | undefined
  now: Date
}

/** Of the whole books, or of a period. */
export async function sealBooks(db: Db, { periodId, ...order }: Wish): Promise<string> {
  const period = periodId ? await findPeriod(db, periodId) : undefined
  const days = period && { start: period.startDate, end: period.endDate }
  const id = await sealSnapshot(db, books, { days }, { ...order, periodId: period?.id })
  const entityDescription = period ? nameOfPeriod(period) : '全部账簿'
  await logAct(db, { action: 'seal', entityType: 'audit_snapshot', entityId: id, entityDescription })
  return id
}
