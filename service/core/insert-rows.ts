import { getTableColumns, sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgTable } from 'drizzle-orm/pg-core'
import type { Db } from './database.ts'

/**
 * Adds rows by one statement whose text is the same for any number of them, so that its plan is kept. All rows name the
 * same columns; the others take their defaults.
 */
export async function insertRows<T extends PgTable>(db: Db, table: T, rows: T['$inferInsert'][]): Promise<void> {
  const [first] = rows
  if (!first) return
  const columns = Object.entries(getTableColumns(table)).filter(([key]) => key in first)
  const records = rows.map((row) =>
    Object.fromEntries(
      columns.map(([key, column]) => {
        const value = (row as Record<string, unknown>)[key] ?? null
        const written = value === null ? null : column.mapToDriverValue(value)
        return [toSnakeCase(column.name), typeof written === 'bigint' ? String(written) : written]
      }),
    ),
  )
  const names = sql.join(
    columns.map(([, column]) => sql.identifier(toSnakeCase(column.name))),
    sql`, `,
  )
  await db.execute(sql`
    insert into ${table} (${names})
    select ${names} from json_populate_recordset(null::${table}, ${JSON.stringify(records)}::json)`)
}
