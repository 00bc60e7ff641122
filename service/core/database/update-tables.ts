/*
 * Prepares the schema over a single connection: it turns away roles that row level security can't
 * bind, takes a lock, then runs the migrations, the tenant policies and the areas' SQL functions.
 * Policies follow the migrations because they need the new tables to exist.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { drizzle } from 'drizzle-orm/node-postgres'
import { migrate } from 'drizzle-orm/node-postgres/migrator'
import type pg from 'pg'
import { hashOf } from '../secrets.ts'
import { secureTenants } from './tenancy.ts'

const house = new URL('../..', import.meta.url).pathname

/** Brings the tables up to date; of several processes that start together, one does the work. */
export async function updateTables(pool: pg.Pool): Promise<void> {
  const client = await pool.connect()
  try {
    const { rows } = await client.query<{ unbound: boolean }>(
      'select rolsuper or rolbypassrls as unbound from pg_roles where rolname = current_user',
    )
    if (rows[0]?.unbound) {
      throw new Error(
        'DATABASE_URL names a superuser, whom the separation of workspaces does not bind. Use another role.',
      )
    }
    // The lock belongs to the session, so all the work must stay on this client. Processes that
    // come later wait here and then find the work done.
    await client.query(`select pg_advisory_lock(hashtext('zelmora migrations'))`)
    await migrate(drizzle(client), { migrationsFolder: join(house, 'migrations') })
    await client.query(secureTenants)
    await applyFunctions(client)
  } finally {
    // `true` closes the connection instead of giving it back to the pool, which also frees the
    // lock after an error.
    client.release(true)
  }
}

/** Each area's functions and triggers stand in its `functions.sql`, written so that a changed file can run again. */
async function applyFunctions(client: pg.PoolClient): Promise<void> {
  await client.query('create table if not exists applied_functions (area text primary key, hash text not null)')
  for (const area of readdirSync(house).sort()) {
    const path = join(house, area, 'functions.sql')
    if (!existsSync(path)) continue
    const script = readFileSync(path, 'utf8')
    const row = [area, hashOf(script)]
    const same = await client.query('select 1 from applied_functions where area = $1 and hash = $2', row)
    if (same.rowCount === 1) continue
    await client.query(script)
    // Noted only after the script has succeeded, so a failed one is tried again next time.
    await client.query(
      'insert into applied_functions values ($1, $2) on conflict (area) do update set hash = excluded.hash',
      row,
    )
  }
}
