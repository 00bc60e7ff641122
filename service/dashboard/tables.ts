import { foreignKey, integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { DashboardLayoutEntry } from '#domain/dashboard/layout.ts'
import { workspaceMembers } from '../core/access/tables.ts'
import { createdAt, workspaceId } from '../core/tables.ts'

/** How each member has arranged their home page; without a row it stands as usual. */
export const dashboardLayouts = pgTable(
  'dashboard_layouts',
  {
    workspaceId: workspaceId(),
    userId: uuid().notNull(),
    layout: jsonb().$type<DashboardLayoutEntry[]>().notNull(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId] }),
    foreignKey({
      name: 'dashboard_layouts_member',
      columns: [table.workspaceId, table.userId],
      foreignColumns: [workspaceMembers.workspaceId, workspaceMembers.userId],
    }).onDelete('cascade'),
  ],
)

/** How many vouchers waited for their review when a month ended; of the present month, as the last day ended. */
export const reviewBacklogs = pgTable(
  'review_backlogs',
  {
    workspaceId: workspaceId(),
    /** "2026-12" */
    month: text().notNull(),
    waiting: integer().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.month] })],
)
