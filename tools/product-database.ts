/*
 * Finds the database in one of three places: at the configured address, on a server already
 * running over the data folder, or on one started here for the caller.
 */
import { join } from 'node:path'
import { type Database, openDatabase } from '#service/core/database/database.ts'
import { ownDatabase, startPostgres } from '#service/core/database/embedded-postgres.ts'
import type { Settings } from '#service/core/settings.ts'
import { runningPostgres } from './running-postgres.ts'

/** The product's database, whether the product is running or not. */
export async function openProductDatabase(settings: Settings): Promise<Database> {
  if (settings.DATABASE_URL) return openDatabase({ connectionString: settings.DATABASE_URL, max: 2 })
  const folder = join(settings.DATA_DIR, 'postgres')
  const running = await runningPostgres(folder)
  // A server found running isn't ours to end, so its `stop` does nothing.
  const server = running
    ? { connection: running, stop: async () => {} }
    : await startPostgres(folder, { durable: true })
  const database = await openDatabase({ ...(await ownDatabase(server.connection)), max: 2 })
  const close = async () => {
    await database.close()
    // The server goes last, after the connections to it.
    await server.stop()
  }
  return { ...database, close }
}
