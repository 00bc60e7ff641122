import { eq, sql } from 'drizzle-orm'
import { openLogFor } from '../core/audit/audit.ts'
import { auditLogs } from '../core/audit/tables.ts'
import type { Db } from '../core/database/database.ts'
import { removeFilesOfCompany } from '../core/files/files.ts'
import { idempotencyKeys } from '../core/http/tables.ts'
import { enqueue } from '../core/jobs/jobs.ts'
import { notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'

/**
 * Deletes a company with all that it holds; nothing brings it back. Everything that refers to the workspace goes with
 * its row, and these two tables, which also serve people without a company, are emptied by hand.
 */
export async function removeWorkspace(db: Db, workspaceId: string, now: Date): Promise<string> {
  await openLogFor(db, 'company')
  await db.delete(auditLogs).where(eq(auditLogs.workspaceId, workspaceId))
  await db.delete(idempotencyKeys).where(eq(idempotencyKeys.workspaceId, workspaceId))
  await db.execute(sql`set constraints all deferred`)
  const [gone] = await db.delete(workspaces).where(eq(workspaces.id, workspaceId)).returning({ name: workspaces.name })
  if (!gone) throw notFound('工作区')
  await enqueue(db, removeFilesOfCompany, { workspaceId }, { now })
  return gone.name
}
