import { sql } from 'drizzle-orm'
import { boolean, index, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core'
import { createdAt, instant, workspaces } from '../tables.ts'

/** Work that waits for its time. Who takes a job moves `dueAt` on, so that another takes it up should they die. */
export const jobs = pgTable(
  'jobs',
  {
    id: uuid().primaryKey(),
    kind: text().notNull(),
    /** Jobs that return have a row for good; of others with the same key only one waits. */
    key: text().unique('jobs_key'),
    /** Not `workspace_id`: the service looks for due jobs of all companies. */
    companyId: uuid().references(() => workspaces.id, { onDelete: 'cascade' }),
    input: jsonb().notNull(),
    /** Null once it has been given up. */
    dueAt: instant(),
    holder: uuid(),
    /** It waits for something else, such as a file being read, and leaves its place to others meanwhile. */
    isAside: boolean().notNull().default(false),
    tries: integer().notNull().default(0),
    createdAt: createdAt(),
  },
  (table) => [
    index('jobs_due').on(table.dueAt).where(sql`due_at is not null`),
    index('jobs_held').on(table.companyId).where(sql`holder is not null`),
  ],
)
