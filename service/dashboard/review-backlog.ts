import { eq, sql } from 'drizzle-orm'
import { voucherCounts } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database/database.ts'
import { reviewBacklogs } from './tables.ts'

/** Vouchers of any date that wait for their review. */
export async function waitingVouchers(db: Db): Promise<number> {
  const [waiting] = await db
    .select({ count: sql<number>`coalesce(sum(${voucherCounts.count}), 0)::int` })
    .from(voucherCounts)
    .where(eq(voucherCounts.status, 'pending_review'))
  return waiting?.count ?? 0
}

export async function waitingAtEndOf(db: Db, month: string): Promise<number | undefined> {
  const [backlog] = await db.select().from(reviewBacklogs).where(eq(reviewBacklogs.month, month))
  return backlog?.waiting
}

/** Written at the end of each day, so that a past month keeps the count of its last day. */
export async function keepBacklog(db: Db, workspaceId: string, month: string): Promise<void> {
  const waiting = await waitingVouchers(db)
  await db
    .insert(reviewBacklogs)
    .values({ workspaceId, month, waiting })
    .onConflictDoUpdate({
      target: [reviewBacklogs.workspaceId, reviewBacklogs.month],
      set: { waiting },
    })
}
