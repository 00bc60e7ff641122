import { foreignKey, index, integer, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import { createdAt, users, workspaceId } from '../tables.ts'

export const files = pgTable(
  'files',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    bucket: text().notNull(),
    /** Under which the file is kept, and the last part of its address. */
    name: text().notNull(),
    /** As its owner calls it. */
    title: text().notNull(),
    type: text().notNull(),
    size: integer().notNull(),
    sha256: text().notNull(),
    createdBy: uuid()
      .notNull()
      .references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('files_name').on(table.workspaceId, table.bucket, table.name),
    index('files_content').on(table.workspaceId, table.sha256),
  ],
)

/** Who may see the record may see its files. */
export const fileLinks = pgTable(
  'file_links',
  {
    workspaceId: workspaceId(),
    fileId: uuid().notNull(),
    kind: text().notNull(),
    recordId: text().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.fileId, table.kind, table.recordId] }),
    foreignKey({ columns: [table.workspaceId, table.fileId], foreignColumns: [files.workspaceId, files.id] }).onDelete(
      'cascade',
    ),
    index('file_links_record').on(table.workspaceId, table.kind, table.recordId),
  ],
)
