/*
 * Stores custom ledgers and reads them back. A ledger is one row with its name, and each save adds
 * a row with the full definition under the next version number, so earlier versions stay readable.
 * Reading a single ledger goes through customLedger, which refuses unknown ids for the other
 * functions too. Saving takes several statements that belong together, so it needs a db that runs
 * them in one transaction.
 */
import { and, count, desc, eq } from 'drizzle-orm'
import { type CustomLedgerVersion, type CustomLedgerView, mostCustomLedgers } from '#domain/ledgers/custom/api.ts'
import type { CustomLedgerDefinition } from '#domain/ledgers/custom/definition.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import { customLedgerVersions, customLedgerViews } from '../tables.ts'

/** Each with its latest version, the newest ledger first. */
export function customLedgerList(db: Db, id?: string): Promise<CustomLedgerView[]> {
  // Distinct on keeps the first row of each id, so the order must begin with the id and then put
  // the highest version first. The left join keeps a ledger without versions, with null in its
  // latest fields.
  return db
    .selectDistinctOn([customLedgerViews.id], {
      id: customLedgerViews.id,
      name: customLedgerViews.name,
      latest_version: customLedgerVersions.version,
      latest_status: customLedgerVersions.status,
      latest_definition: customLedgerVersions.definition,
    })
    .from(customLedgerViews)
    .leftJoin(customLedgerVersions, eq(customLedgerVersions.viewId, customLedgerViews.id))
    .where(id ? eq(customLedgerViews.id, id) : undefined)
    .orderBy(desc(customLedgerViews.id), desc(customLedgerVersions.version))
}

export async function customLedger(db: Db, id: string): Promise<CustomLedgerView> {
  const [view] = await customLedgerList(db, existingId(id, '个性账本'))
  if (!view) throw notFound('个性账本')
  return view
}

export async function customLedgerVersionsOf(
  db: Db,
  id: string,
  { page, page_size: size }: { page: number; page_size: number },
): Promise<CustomLedgerVersion[]> {
  // Called only for its refusal: without it an unknown ledger would look like one with an empty
  // history.
  await customLedger(db, id)
  // Pages count from 1, so page 3 with a size of 20 skips 40 versions.
  const rows = await db
    .select()
    .from(customLedgerVersions)
    .where(eq(customLedgerVersions.viewId, id))
    .orderBy(desc(customLedgerVersions.version))
    .limit(size)
    .offset((page - 1) * size)
  return rows.map(({ version, status, definition, createdAt }) => ({
    version,
    status,
    definition,
    created_at: createdAt.toISOString(),
  }))
}

/** What is to be written: a new ledger, or the version that follows the one which its editor saw. */
export interface SavedLedger {
  viewId?: string | undefined
  /**
   * Left out, the save goes ahead whatever the latest version is.
   */
  expectedVersion?: number | undefined
  name: string
  definition: CustomLedgerDefinition
}

interface Author {
  workspaceId: string
  userId: string
  now: Date
}

/** Refuses to write over what a colleague has saved meanwhile. */
export function checkVersion({ latest_version: latest }: CustomLedgerView, expected: number | undefined): void {
  // With version 2 saved, an editor who saw version 1 is refused, and one who names no version
  // passes.
  if (expected === undefined || latest === expected) return
  const message = `这个账本已被保存为第 ${latest} 版，您编辑的是第 ${expected} 版。请重新打开账本，核对后再保存`
  throw changedMeanwhile(message)
}

/**
 * Matters for new ledgers only; a change to an existing one adds no row to this count.
 */
export async function checkRoom(db: Db): Promise<void> {
  const [all] = await db.select({ count: count() }).from(customLedgerViews)
  if ((all?.count ?? 0) < mostCustomLedgers) return
  throw refuse(422, 'TOO_MANY_CUSTOM_LEDGERS', `最多保存 ${mostCustomLedgers} 个个性账本，请修改已有的账本`)
}

export async function saveCustomLedger(
  db: Db,
  { workspaceId, userId, now }: Author,
  { viewId, expectedVersion, name, definition }: SavedLedger,
): Promise<{ viewId: string; version: number }> {
  const id = viewId ?? newId(now.getTime())
  // Read before the update below, which overwrites the name that the audit log records as the old
  // one.
  const before = viewId && (await customLedger(db, viewId))
  let version = 1
  if (viewId) {
    // Whoever saves the same ledger waits here, and then sees this version.
    const own = and(eq(customLedgerViews.workspaceId, workspaceId), eq(customLedgerViews.id, id))
    // Updating locks the row until the transaction ends, even if the name stays the same. This
    // must come before the version is read, or two savers could both see version 1 and both write
    // version 2.
    await db.update(customLedgerViews).set({ name }).where(own)
    // Read again because the earlier copy may have aged while waiting for the lock. A refusal here
    // relies on the rollback to undo the new name.
    const view = await customLedger(db, id)
    checkVersion(view, expectedVersion)
    version = (view.latest_version ?? 0) + 1
  } else {
    await checkRoom(db)
    await db.insert(customLedgerViews).values({ workspaceId, id, name, createdAt: now })
  }
  const row = { workspaceId, viewId: id, version, definition, createdBy: userId, createdAt: now }
  await db.insert(customLedgerVersions).values({ ...row, status: 'published' })
  // A new ledger has no old values, so the log entry then carries the new ones alone.
  await logAct(db, {
    action: before ? 'update' : 'create',
    entityType: 'custom_ledger',
    entityId: id,
    entityDescription: name,
    ...(before && { oldValues: { name: before.name, version: before.latest_version } }),
    newValues: { name, version },
  })
  return { viewId: id, version }
}
