/*
 * Lists snapshots, shows one, orders a new one and hands out its files. An order is only booked
 * within the request, and a job makes the snapshot after the commit. So `create` looks again and
 * again for a while and answers with what it then finds, which may still be `processing`.
 */
import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { and, eq } from 'drizzle-orm'
import { type AuditSnapshotDetail, auditSnapshotsApi } from '#domain/audit/snapshots.ts'
import { can } from '../core/access/access.ts'
import { takeSpace } from '../core/files/quotas.ts'
import { apart, serve } from '../core/http/serve.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { downloadOf } from './download.ts'
import { scopeNamed } from './seal.ts'
import { snapshotFolder } from './snapshot-files.ts'
import { findSnapshot, listSnapshots, readSnapshot, sealBooks } from './snapshots.ts'
import { auditSnapshotFiles } from './tables.ts'

/**
 * Both are in milliseconds: a snapshot that isn't done holds its request for about ten seconds,
 * with some 40 looks in between.
 */
const patience = 10_000
const step = 250

/** The snapshot as it stands once it is made, or when its asker has waited long enough. */
async function settled(read: () => Promise<AuditSnapshotDetail>): Promise<AuditSnapshotDetail> {
  // This clock only runs forward, so a corrected system time can't stretch or cut the wait.
  const end = performance.now() + patience
  for (;;) {
    const snapshot = await read()
    if (snapshot.status !== 'processing' || performance.now() >= end) return snapshot
    await pause(step)
  }
}

export const snapshotRoutes = serve(auditSnapshotsApi, {
  list: ({ db, query }) => listSnapshots(db, query.limit),
  one: ({ db, params }) => readSnapshot(db, params.id),
  create: apart(async ({ member: { workspaceId }, user: { id: userId }, body, now, service, transact }) => {
    // Has to be committed before the waiting begins, since the job can't see the order until then.
    const id = await transact(async (db) => {
      await takeSpace(db, service.settings, { userId, size: 0 }, now)
      return sealBooks(db, { workspaceId, userId, periodId: body.period_id, now })
    })
    // Each look has a transaction of its own, so none stays open through the pauses and each sees
    // what the job has committed since.
    const snapshot = await settled(() => transact((db) => readSnapshot(db, id)))
    if (snapshot.status === 'failed') throw refuse(500, 'SNAPSHOT_FAILED', '快照未能封存，请稍后重试')
    return snapshot
  }),
  file: async ({ db, member, params, service, record }) => {
    const snapshot = await findSnapshot(db, params.id)
    // Asked for the files alone: the list and the detail are open to members who lack these
    // permissions.
    if (!scopeNamed(snapshot.scope).viewers.every((permission) => can(member, permission))) {
      throw refuse(403, 'FORBIDDEN', '快照文件只对有权查看其中记录的成员开放，请联系工作区管理员')
    }
    const ofSnapshot = and(eq(auditSnapshotFiles.snapshotId, snapshot.id), eq(auditSnapshotFiles.name, params.name))
    // The requested name is just compared with those on record, and the path is built from the row
    // that was found. `../../secret` matches no row and ends as not found.
    const [file] = await db.select().from(auditSnapshotFiles).where(ofSnapshot)
    const folder = snapshotFolder(service.settings, member.workspaceId, snapshot.id)
    // A row whose file can't be opened counts as not found too. Opening comes before `record`, so
    // a download that fails here isn't logged as an export.
    const handle = file && (await open(join(folder, file.name)).catch(() => undefined))
    if (!handle) throw notFound('快照文件')
    record({
      action: 'export',
      entityType: 'audit_snapshot',
      entityId: snapshot.id,
      entityDescription: file.name,
    })
    return downloadOf(file.name, file.type === 'manifest' ? 'text/plain' : 'text/csv', handle.createReadStream())
  },
})
