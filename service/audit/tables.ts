/*
 * Holds a row per snapshot and a row for each of its files. Both keys begin with the workspace,
 * and a file refers to its snapshot by workspace and id together, so it cannot hang on a snapshot
 * of another workspace. Deleting a snapshot row takes its file rows with it. Without a periodId
 * the copy is of the whole books.
 */
import { bigint, index, integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { AuditSnapshotStatus } from '#domain/audit/snapshots.ts'
import { createdAt, instant, reference, workspaceId } from '../core/tables.ts'
import { accountingPeriods } from '../period/tables.ts'

/** Never changed once it is sealed. */
export const auditSnapshots = pgTable(
  'audit_snapshots',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    status: text().$type<AuditSnapshotStatus>().notNull().default('processing'),
    /** What it is a copy of, and how much of that. */
    scope: text().notNull(),
    input: jsonb().$type<object>().notNull(),
    periodId: uuid(),
    manifestHash: text().notNull().default(''),
    createdBy: uuid().notNull(),
    createdAt: createdAt(),
    sealedAt: instant(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    reference('audit_snapshots_period', [table.workspaceId, table.periodId], accountingPeriods),
    index('audit_snapshots_newest').on(table.workspaceId, table.createdAt, table.id),
  ],
)

/**
 * The place is part of the key, so two files of one snapshot cannot share it. The size is read as
 * a JavaScript number, which is exact up to 2^53 - 1.
 */
export const auditSnapshotFiles = pgTable(
  'audit_snapshot_files',
  {
    workspaceId: workspaceId(),
    snapshotId: uuid().notNull(),
    /** In the order in which they are shown. */
    place: integer().notNull(),
    name: text().notNull(),
    type: text().notNull(),
    /** None in the manifest. */
    rowCount: integer(),
    size: bigint({ mode: 'number' }).notNull(),
    sha256: text().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.snapshotId, table.place] }),
    reference('audit_snapshot_files_snapshot', [table.workspaceId, table.snapshotId], auditSnapshots).onDelete(
      'cascade',
    ),
  ],
)
