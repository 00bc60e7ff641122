import { sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgTable } from 'drizzle-orm/pg-core'
import type { Db } from '#service/core/database/database.ts'

/** One parameter for all rows: the query builder takes longer over a text of thousands than the database over them. */
export async function insertAll<Table extends PgTable>(
  db: Db,
  table: Table,
  rows: Table['$inferInsert'][],
): Promise<void> {
  const keys = [...new Set(rows.flatMap((row) => Object.keys(row)))]
  const columns = sql.raw(keys.map(toSnakeCase).join())
  const text = JSON.stringify(
    rows.map((row) => Object.fromEntries(Object.entries(row).map(([key, value]) => [toSnakeCase(key), value]))),
    (_, value) => (typeof value === 'bigint' ? String(value) : value),
  )
  await db.execute(
    sql`insert into ${table} (${columns}) select ${columns} from json_populate_recordset(null::${table}, ${text}::json)`,
  )
}
