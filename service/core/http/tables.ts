/*
 * Stores one row per workspace, user and idempotency key, with a hash of the request and an answer
 * that may be null. The second index serves lookups by age.
 */
import { index, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import { createdAt } from '../tables.ts'

export const idempotencyKeys = pgTable(
  'idempotency_keys',
  {
    workspaceId: uuid().notNull(),
    userId: uuid().notNull(),
    key: text().notNull(),
    requestHash: text().notNull(),
    /** Sealed; earlier releases have kept it as it is. */
    answer: jsonb().$type<{ status: number; body: unknown } | string>(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId, table.key] }),
    index('idempotency_keys_created').on(table.createdAt),
  ],
)
