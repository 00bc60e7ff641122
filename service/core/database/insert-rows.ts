import { getTableColumns, sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgTable } from 'drizzle-orm/pg-core'
import type { Db } from './database.ts'

/** JSON has no whole numbers of any size, and the database takes no half of a letter that was cut in two. */
const plain = (_: string, value: unknown): unknown => {
  if (typeof value === 'bigint') return String(value)
  return typeof value === 'string' ? value.toWellFormed() : value
}

/**
 * Adds rows by one query whose text is the same for any number of them, so that its plan is kept. All rows name the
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
        // What goes into a JSON column would be written twice, and come to stand there as a text.
        const isPlain = value === null || column.dataType === 'json'
        return [toSnakeCase(column.name), isPlain ? value : column.mapToDriverValue(value)]
      }),
    ),
  )
  const names = sql.join(
    columns.map(([, column]) => sql.identifier(toSnakeCase(column.name))),
    sql`, `,
  )
  await db.execute(sql`
    insert into ${table} (${names})
    select ${names} from json_populate_recordset(null::${table}, ${JSON.stringify(records, plain)}::json)`)
}
