/*
 * Defines the table that takes one row for each recorded act, its old and new values already
 * masked and shortened. No column references another table, so the schema doesn't require that the
 * user or workspace of a row exists.
 */
import { index, integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import { createdAt } from '../tables.ts'

/**
 * Each index leads with the workspace and ends in time and id, so one company's rows, also those
 * of one action or user, can be read in order of time without sorting. The id settles the order
 * within one instant.
 */
export const auditLogs = pgTable(
  'audit_logs',
  {
    workspaceId: uuid().notNull(),
    id: uuid().notNull(),
    userId: uuid(),
    action: text().notNull(),
    entityType: text().notNull(),
    entityId: text(),
    entityDescription: text(),
    status: text().notNull(),
    errorMessage: text(),
    oldValues: jsonb().$type<Record<string, unknown>>(),
    newValues: jsonb().$type<Record<string, unknown>>(),
    affectedRows: integer().notNull().default(1),
    address: text().notNull(),
    requestId: text().notNull(),
    /** Null in rows older than the column. */
    source: text(),
    metadata: jsonb().$type<Record<string, unknown>>(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('audit_logs_newest').on(table.workspaceId, table.createdAt, table.id),
    index('audit_logs_action').on(table.workspaceId, table.action, table.createdAt, table.id),
    index('audit_logs_entity_type').on(table.workspaceId, table.entityType, table.createdAt, table.id),
    index('audit_logs_user').on(table.workspaceId, table.userId, table.createdAt, table.id),
    index('audit_logs_status').on(table.workspaceId, table.status, table.createdAt, table.id),
  ],
)
