/*
 * Finds conversations that have outlived the term their people chose, to count them or to delete
 * them. Both ways share `isExpired`, so they agree on pinned conversations and on the exact
 * moment. Removal searches across workspaces in one transaction and then deletes company by
 * company, batch after batch.
 */
import { and, eq, inArray, lte, type SQL, sql } from 'drizzle-orm'
import { inEachCompany } from '../../core/companies/each-company.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import type { Service } from '../../core/service.ts'
import { agentPreferences, agentSessions } from '../tables.ts'
import { defaultPreferences } from './preferences.ts'

const atOnce = 1000

interface Given {
  service: Service
  now: Date
}

/** Pinned conversations are kept for good. */
const isExpired = (now: Date, days: SQL | number) =>
  and(
    eq(agentSessions.pinned, false),
    lte(agentSessions.lastActivityAt, sql`${now}::timestamptz - ${days}::int * interval '1 day'`),
  )

/** How many of somebody's conversations would go if they were kept for so many days only. */
export const countExpiring = (db: Db, userId: string, days: number, now: Date): Promise<number> =>
  db.$count(agentSessions, and(eq(agentSessions.userId, userId), isExpired(now, days)))

/** Removes conversations that their people keep no longer. Plans stay: what was written has to remain explicable. */
export async function removeOldConversations(given: Given): Promise<void> {
  // A batch that isn't full was the last: 2300 old conversations take rounds of 1000, 1000 and
  // 300. It comes to an end because each round deletes what it found before the next one searches.
  while ((await removeSome(given)) === atOnce);
}

async function removeSome({ service, now }: Given): Promise<number> {
  const { history_retention_days: usual } = defaultPreferences
  // The left join keeps people without a row of preferences, and `coalesce` gives them, like those
  // whose row lacks the field, the usual 365 days.
  const days = sql`coalesce((${agentPreferences.preferences} ->> 'history_retention_days')::int, ${usual}::int)`
  const old = await service.database.transact({}, (db) =>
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
        .where(isExpired(now, days))
        .limit(atOnce),
    ),
  )
  const companies = new Set(old.map((session) => session.workspaceId))
  await inEachCompany(service, companies, (db, workspaceId) => {
    // The batch mixes companies, so each deletion picks out the ids of its own.
    const ids = old.flatMap((session) => (session.workspaceId === workspaceId ? [session.id] : []))
    return db.delete(agentSessions).where(inArray(agentSessions.id, ids))
  })
  return old.length
}
