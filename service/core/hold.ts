import { sql } from 'drizzle-orm'
import type { Db } from './database/database.ts'

/** Of all who hold the same name in a company, each goes on once the transaction of the one before has ended. */
export const hold = (db: Db, name: string) =>
  db.execute(sql`select pg_advisory_xact_lock(hashtextextended(current_setting('app.workspace') || ${name}, 0))`)
