import { sql } from 'drizzle-orm'
import { monitoringApi, type PlatformStats, type TopTenantRow } from '#domain/admin/platform/monitoring.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'

const day = 24 * 60 * 60_000

/**
 * How many vouchers each company has written in seven days. Ids begin with their time and stand in order company by
 * company, so only the new ones are read, however large the books.
 */
const newVouchers = (now: Date) => sql`
  select w.id, recent.count from workspaces w cross join lateral (
    select count(*)::int from journal_entries where workspace_id = w.id and id >= ${newId(now.getTime() - 7 * day)}
  ) recent`

async function readStats(db: Db, now: Date): Promise<PlatformStats> {
  const [week, month] = [7, 30].map((days) => new Date(now.getTime() - days * day))
  const { rows } = await db.execute<PlatformStats & Record<string, unknown>>(sql`
    select
      total_users, new_users_7d, new_users_30d, banned_users, total_workspaces, new_workspaces_7d, suspended_workspaces,
      (select coalesce(sum(count), 0)::int from journal_entry_counts) as total_entries,
      (select coalesce(sum(count), 0)::int from (${newVouchers(now)}) companies) as new_entries_7d,
      (select count(*)::int from sessions where ended_at is null and expires_at > ${now}) as active_sessions
    from (
      select count(*)::int as total_users, count(*) filter (where created_at >= ${week})::int as new_users_7d,
        count(*) filter (where created_at >= ${month})::int as new_users_30d, count(banned_at)::int as banned_users
      from users where erased_at is null
    ) people, (
      select count(*)::int as total_workspaces, count(*) filter (where created_at >= ${week})::int as new_workspaces_7d,
        count(suspended_at)::int as suspended_workspaces
      from workspaces
    ) companies`)
  if (!rows[0]) throw new Error('the figures are not visible')
  return rows[0]
}

/** The busiest of the last seven days first. */
async function readTopTenants(db: Db, limit: number, now: Date): Promise<TopTenantRow[]> {
  const { rows } = await db.execute<TopTenantRow & Record<string, unknown>>(sql`
    select w.id, w.name, w.legal_name, busiest.count as entries_7d,
      (select count(*)::int from workspace_members where workspace_id = w.id) as member_count,
      (select coalesce(sum(count), 0)::int from journal_entry_counts where workspace_id = w.id) as entry_count
    from (${newVouchers(now)} order by recent.count desc, w.id limit ${limit}) busiest join workspaces w on w.id = busiest.id
    order by entries_7d desc, w.id`)
  return rows
}

export const monitoringRoutes = serve(monitoringApi, {
  overview: ({ db, now }) => acrossWorkspaces(db, async () => ({ stats: await readStats(db, now) })),
  topTenants: ({ db, query, now }) =>
    acrossWorkspaces(db, async () => ({ tenants: await readTopTenants(db, query.limit, now) })),
})
