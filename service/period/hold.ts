import { sql } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'

const gate = sql`hashtextextended('periods ' || current_setting('app.workspace'), 0)`

/**
 * Many write to the books side by side, but whoever closes, opens or founds periods has them for a moment alone. Both
 * stand in one queue, so that closing gets its turn while others go on saving. To be taken before any row.
 */
export const holdPeriods = (db: Db) => db.execute(sql`select pg_advisory_xact_lock(${gate})`)
export const joinPeriods = (db: Db) => db.execute(sql`select pg_advisory_xact_lock_shared(${gate})`)
