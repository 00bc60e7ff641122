import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import pg from 'pg'
import { type Database, openDatabase } from '#service/core/database/database.ts'
import { type EmbeddedPostgres, ownDatabase, startPostgres } from '#service/core/database/embedded-postgres.ts'
import type { Settings } from '#service/core/settings.ts'

type Connection = EmbeddedPostgres['connection']

/** The product's database, whether the product is running or not. */
export async function openProductDatabase(settings: Settings): Promise<Database> {
  if (settings.DATABASE_URL) return openDatabase({ connectionString: settings.DATABASE_URL, max: 2 })
  const folder = join(settings.DATA_DIR, 'postgres')
  const running = await runningPostgres(folder)
  const server = running
    ? { connection: running, stop: async () => {} }
    : await startPostgres(folder, { durable: true })
  const database = await openDatabase({ ...(await ownDatabase(server.connection)), max: 2 })
  const close = async () => {
    await database.close()
    await server.stop()
  }
  return { ...database, close }
}

/** How to reach the embedded database that another process has started in this folder. */
export async function runningPostgres(folder: string): Promise<Connection | undefined> {
  const note = join(folder, 'postmaster.pid')
  if (!existsSync(note)) return undefined
  const [, , , port, host = ''] = readFileSync(note, 'utf8').split('\n')
  const connection = { host, port: Number(port), user: 'postgres' }
  const client = new pg.Client({ ...connection, database: 'postgres' })
  try {
    await client.connect()
    await client.end()
    return connection
  } catch {
    return undefined
  }
}
