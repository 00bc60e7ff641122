/*
 * Deletes agent sessions whose last activity lies further back than their owner's retention
 * period. Each round reads one batch across workspaces, then deletes it workspace by workspace in
 * separate transactions, so a failure leaves earlier deletions in place.
 */
import { and, eq, inArray, lte, sql } from 'drizzle-orm'
import { acrossWorkspaces } from '../core/database.ts'
import type { Service } from '../core/serve.ts'
import { defaultPreferences } from './preferences.ts'
import { agentPreferences, agentSessions } from './tables.ts'

const atOnce = 1000

interface Given {
  service: Service
  now: Date
}

/** Removes conversations that their people keep no longer. Plans stay: what was written has to remain explicable. */
export async function removeOldConversations(given: Given): Promise<void> {
  // Only a full batch calls for another round: 2300 old sessions go as 1000, 1000 and 300, and
  // then the loop ends. It counts rows really deleted, so sessions that others removed meanwhile
  // can't keep it running.
  while ((await removeSome(given)) === atOnce);
}

async function removeSome({ service: { database }, now }: Given): Promise<number> {
  const { history_retention_days: usual } = defaultPreferences
  // The left join below keeps sessions whose owner has saved no preferences; for them the default
  // days apply.
  const days = sql`coalesce((${agentPreferences.preferences} ->> 'history_retention_days')::int, ${usual}::int)`
  const old = await database.transact({}, (db) =>
    acrossWorkspaces(db, () =>
      db
        .select({ workspaceId: agentSessions.workspaceId, id: agentSessions.id })
        .from(agentSessions)
        .leftJoin(
          agentPreferences,
          and(
            eq(agentPreferences.workspaceId, agentSessions.workspaceId),
            eq(agentPreferences.userId, agentSessions.userId),
          ),
        )
        .where(lte(agentSessions.lastActivityAt, sql`${now}::timestamptz - ${days} * interval '1 day'`))
        .limit(atOnce),
    ),
  )
  let removed = 0
  for (const workspaceId of new Set(old.map((session) => session.workspaceId))) {
    const ids = old.flatMap((session) => (session.workspaceId === workspaceId ? [session.id] : []))
    const { rowCount } = await database.transact({ workspaceId }, (db) =>
      db.delete(agentSessions).where(inArray(agentSessions.id, ids)),
    )
    removed += rowCount ?? 0
  }
  return removed
}
