import { getTableColumns, sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgTable } from 'drizzle-orm/pg-core'
import type { Db } from './database.ts'

/** JSON has no whole numbers of any size, and the database takes no half of a letter that was cut in two. */
const plain = (_: string, value: unknown): unknown => {
  if (typeof value === 'bigint') return String(value)
  return typeof value === 'string' ? value.toWellFormed() : value
}

const atOnce = 2000

/**
 * Adds any number of rows, in portions between which others are served. All rows name the same columns; the others take
 * their defaults.
 */
export async function insertRows<T extends PgTable>(
  db: Db,
  table: T,
  rows: Iterable<T['$inferInsert']>,
): Promise<void> {
  const portion: T['$inferInsert'][] = []
  for (const row of rows) if (portion.push(row) === atOnce) await insertPortion(db, table, portion.splice(0))
  await insertPortion(db, table, portion)
}

/** By one query whose text is the same for any number of rows, so that its plan is kept. */
async function insertPortion<T extends PgTable>(db: Db, table: T, rows: T['$inferInsert'][]): Promise<void> {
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
