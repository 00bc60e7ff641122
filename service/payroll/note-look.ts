import { and, eq, gte } from 'drizzle-orm'
import { accountingDay, momentOf } from '#domain/dates.ts'
import type { Act } from '../core/audit/audit.ts'
import { auditLogs } from '../core/audit/tables.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'

type Look = Pick<Act, 'action' | 'entityType' | 'entityDescription'> & { entityId: string }

/** Looking at what people are paid leaves a row in the audit log, one a day for each member and thing looked at. */
export async function noteLook(
  db: Db,
  userId: string,
  look: Look,
  now: Date,
  record: (act: Act) => void,
): Promise<void> {
  const today = momentOf(accountingDay(now))
  const isNoted = async () => {
    const { action, entityId } = look
    const rows = await db
      .select({ id: auditLogs.id })
      .from(auditLogs)
      .where(
        and(
          eq(auditLogs.userId, userId),
          gte(auditLogs.createdAt, today),
          eq(auditLogs.action, action),
          eq(auditLogs.entityId, entityId),
        ),
      )
      .limit(1)
    return rows.length > 0
  }
  if (await isNoted()) return
  // Two windows can ask at once.
  await hold(db, `look ${userId}`)
  if (!(await isNoted())) record(look)
}
