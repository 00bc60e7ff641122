import { join } from 'node:path'
import pg from 'pg'
import { runningPostgres } from '../tools/running-postgres.ts'

// The product itself fills the last two soon after its first start.
const tables = `select format('%I.%I', schemaname, tablename) as name from pg_tables
  where schemaname = 'public' and tablename not in ('regulation_sources', 'knowledge_index')`
/** Jobs that return have their name for a key; the others belong to people who are gone. */
const others = 'delete from jobs where key is distinct from kind;'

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
  const filled = async (client: pg.Client, names: string[]): Promise<string[]> => {
    const each = names.map((name) => `select '${name}' as name where exists (select from ${name})`)
    const { rows } = await client.query<{ name: string }>(each.join(' union all '))
    return rows.map(({ name }) => name)
  }
  const untouched = await inDatabase(async (client) => {
    const { rows } = await client.query<{ name: string }>(tables)
    const names = rows.map(({ name }) => name)
    const seeded = await filled(client, names)
    return names.filter((name) => !seeded.includes(name))
  })
  return () =>
    inDatabase(async (client) => {
      const names = await filled(client, untouched)
      // Whatever points at what: everything goes at once.
      const each = names.map((name) => `delete from ${name};`)
      await client.query(`begin; set local session_replication_role = replica; ${each.join(' ')} ${others} commit`)
    })
}
