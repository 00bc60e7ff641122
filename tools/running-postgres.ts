/*
 * Reads the port and host from the note that a Postgres server leaves in its data folder, then
 * proves them by connecting.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import pg from 'pg'
import type { EmbeddedPostgres } from '#service/core/database/embedded-postgres.ts'

/** How to reach the embedded database that another process has started in this folder. */
export async function runningPostgres(folder: string): Promise<EmbeddedPostgres['connection'] | undefined> {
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
    // A note can outlive its server after a crash, so a failed connection counts as not running.
    return undefined
  }
}
