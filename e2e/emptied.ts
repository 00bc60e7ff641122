import { join } from 'node:path'
import pg from 'pg'
import { runningPostgres } from '../tools/running-postgres.ts'

// The product itself fills the last two soon after its first start.
const tables = `select format('%I.%I', schemaname, tablename) as name from pg_tables
  where schemaname = 'public' and tablename not in ('regulation_sources', 'knowledge_index')`
/** Jobs that return have their name for a key; the others belong to people who are gone. */
const others = 'delete from jobs where key is distinct from kind;'

/** A job of the product was still at work, and each waited for what the other had. */
const deadlock = '40P01'

/** Notes what nobody has written to yet in the product with this folder; what is returned empties that again. */
export async function emptiedLater(folder: string): Promise<() => Promise<void>> {
  const server = await runningPostgres(join(folder, 'postgres'))
  if (!server) throw new Error(`no database runs in ${folder}`)
  const inDatabase = async <T>(work: (client: pg.Client) => Promise<T>): Promise<T> => {
    const client = new pg.Client({ ...server, database: 'zelmora' })
    await client.connect()
    try {
      return await work(client)
    } finally {
      await client.end()
    }
  }
  const untouched = await inDatabase(async (client) => {
    const { rows } = await client.query<{ name: string }>(tables)
    const each = rows.map(({ name }) => `select '${name}' as name where not exists (select from ${name})`)
    return (await client.query<{ name: string }>(each.join(' union all '))).rows
  })
  const emptying = untouched.map(({ name }) => `delete from ${name};`).join(' ')
  const empty = (): Promise<void> =>
    inDatabase(async (client) => {
      // Whatever points at what: everything goes at once.
      await client.query(`begin; set local session_replication_role = replica; ${emptying} ${others} commit`)
    }).catch((error: unknown) => {
      if (error instanceof pg.DatabaseError && error.code === deadlock) return empty()
      throw error
    })
  return empty
}
