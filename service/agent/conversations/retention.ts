import { and, eq, inArray, lte, sql } from 'drizzle-orm'
import { inEachCompany } from '../../core/companies/each-company.ts'
import { acrossWorkspaces } from '../../core/database/database.ts'
import type { Service } from '../../core/service.ts'
import { agentPreferences, agentSessions } from '../tables.ts'
import { defaultPreferences } from './preferences.ts'

const atOnce = 1000

interface Given {
  service: Service
  now: Date
}

/** Removes conversations that their people keep no longer. Plans stay: what was written has to remain explicable. */
export async function removeOldConversations(given: Given): Promise<void> {
  while ((await removeSome(given)) === atOnce);
}

async function removeSome({ service, now }: Given): Promise<number> {
  const { history_retention_days: usual } = defaultPreferences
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
        .where(lte(agentSessions.lastActivityAt, sql`${now}::timestamptz - ${days} * interval '1 day'`))
        .limit(atOnce),
    ),
  )
  const companies = new Set(old.map((session) => session.workspaceId))
  await inEachCompany(service, companies, (db, workspaceId) => {
    const ids = old.flatMap((session) => (session.workspaceId === workspaceId ? [session.id] : []))
    return db.delete(agentSessions).where(inArray(agentSessions.id, ids))
  })
  return old.length
}
