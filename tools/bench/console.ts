/*
 * Fills the database with a platform of 120,000 people and 25,000 companies, then times the
 * operators' lists and the overview over HTTP. `measureConsole` sends the `fillings` one by one
 * over a single connection, as the temporary tables and the replication role belong to that
 * session. Their order counts, because members and vouchers are drawn from the people and
 * companies made before. Only then are the paths timed, one after another.
 */
import type pg from 'pg'
import { ask } from './service.ts'
import { mediansOf } from './timing.ts'

/** A platform of some years: one company in a hundred has most of the vouchers. */
const size = { people: 120_000, companies: 25_000 }

/**
 * SQL text for an id in the form of UUID version 7: 12 hex digits of milliseconds, the version
 * `7`, 3 random digits, the variant `8` and 15 random ones, 32 in all. Ids thus sort by time.
 * `time` is an SQL expression, not a value.
 */
const id = (time: string) => `(lpad(to_hex((extract(epoch from ${time}) * 1000)::bigint), 12, '0') || '7'
  || substr(md5(random()::text), 1, 3) || '8' || substr(md5(random()::text), 1, 15))::uuid`

/** Past triggers and references, which would take hours; so the counts of vouchers are written here too. */
const fillings = [
  `set session_replication_role = replica`,
  `create temp table people as select n, at, ${id('at')} as id
    from (select n, now() - random() * interval '700 days' as at from generate_series(1, ${size.people}) n) made`,
  `insert into users (id, email, name, created_at)
    select id, 'person-' || n || '@platform.example', '用户 ' || n, at from people`,
  `insert into sessions (id, user_id, refresh_hash, expires_at, ended_at)
    select gen_random_uuid(), id, 'platform ' || n, now() + interval '20 days', case when n % 3 > 0 then now() end
    from people`,
  `create temp table companies as select n, at, ${id('at')} as id
    from (select n, now() - random() * interval '700 days' as at from generate_series(1, ${size.companies}) n) made`,
  `insert into workspaces (id, name, legal_name, jurisdiction_profile, operating_profile, capability_profile, created_at)
    select c.id, '企业 ' || c.n, '第 ' || c.n || ' 有限公司', w.jurisdiction_profile, w.operating_profile, w.capability_profile, c.at
    from companies c cross join (select * from workspaces limit 1) w`,
  `insert into workspace_members (workspace_id, user_id, role)
    select c.id, p.id, case when p.n <= ${size.companies} then 'owner' else 'member' end
    from people p join companies c on c.n = (p.n - 1) % ${size.companies} + 1`,
  `insert into journal_entries (workspace_id, id, entry_number, entry_date, description, status, source_type,
      voucher_type, attachment_count, total_debit, total_credit, created_at)
    select c.id, ${id('written')}, '记-' || v, written::date, '销售商品', 'posted', 'manual', 'general', 0, 100, 100, written
    from companies c
    cross join lateral (select case when c.n % 100 = 0 then 3000 else 30 end as count) books
    cross join lateral generate_series(1, books.count) v
    cross join lateral (select now() - (350.0 * v / books.count + random()) * interval '1 day' as written) day`,
  `insert into journal_entry_counts (workspace_id, entry_date, status, count)
    select workspace_id, entry_date, status, count(*) from journal_entries
    where workspace_id in (select id from companies) group by 1, 2, 3`,
  `set session_replication_role = origin`,
  `vacuum analyze`,
]

/**
 * 25,000 companies at 20 to a page make 1,250 pages; the users end at page 6,000 in the same way.
 */
const lastPage = Math.ceil(size.companies / 20)
/**
 * These go into the URL as they stand, so search texts must be encoded already.
 */
const lists = [
  'tenants',
  `tenants?page=${lastPage}`,
  'tenants?search=person-24',
  'tenants?search=%E4%BC%81%E4%B8%9A&status=active',
  `workspaces?page=${lastPage}`,
  'users',
  `users?page=${size.people / 20}`,
  'users?search=person-11',
  'workspace-verifications?status=all',
  'monitoring/top-tenants',
]

interface ConsoleTime {
  name: string
  time: number
  limit: number
}

/** How long operators wait for each list over all companies, and for the overview. */
export async function measureConsole(sql: pg.Client, url: string, token: string): Promise<ConsoleTime[]> {
  // The vouchers come to 250 x 3,000 and 24,750 x 30, about 1.49 million. `vacuum` cannot run
  // inside a transaction, so the statements must not be wrapped in one.
  for (const filling of fillings) await sql.query(filling)
  const headers = { authorization: `Bearer ${token}` }
  const timeOf = async (path: string) =>
    (await mediansOf({ time: () => ask(url, `GET /api/admin/${path}`, headers) })).time
  const times: ConsoleTime[] = []
  // Awaited in turn, so that the lists do not slow each other down.
  for (const path of lists) times.push({ name: path, time: await timeOf(path), limit: 150 })
  const overview = 'monitoring/overview'
  return [...times, { name: overview, time: await timeOf(overview), limit: 500 }]
}
