import { sql } from 'drizzle-orm'
import { index, integer, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core'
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
    tries: integer().notNull().default(0),
    createdAt: createdAt(),
  },
  (table) => [index('jobs_due').on(table.dueAt).where(sql`due_at is not null`)],
)
