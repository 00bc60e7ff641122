import { sql } from 'drizzle-orm'
import { index, pgTable, primaryKey, real, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import { vouchers } from '../bookkeeping/tables.ts'
import { createdAt, reference, workspaceId } from '../core/tables.ts'

/** What a company's posted vouchers teach, without amounts and names. */
export const learningCases = pgTable(
  'learning_cases',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    entryId: uuid().notNull(),
    summary: text().notNull(),
    sourceAction: text().$type<'journal_posted'>().notNull(),
    lifecycleState: text().$type<'active' | 'disabled' | 'redacted'>().notNull(),
    embedding: real().array(),
    embeddingModel: text(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('learning_cases_entry').on(table.workspaceId, table.entryId),
    index('learning_cases_active').on(table.workspaceId, table.id).where(sql`lifecycle_state = 'active'`),
    reference('learning_cases_voucher', [table.workspaceId, table.entryId], vouchers).onDelete('cascade'),
  ],
)
