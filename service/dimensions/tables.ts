import { boolean, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import { createdAt, workspaceId } from '../core/tables.ts'

/*
 * By what voucher lines are told apart beside their account.
 */

const common = () => ({
  workspaceId: workspaceId(),
  id: uuid().notNull(),
  code: text().notNull(),
  name: text().notNull(),
  isActive: boolean().notNull().default(true),
  createdAt: createdAt(),
  updatedAt: createdAt(),
})

export const departments = pgTable('departments', common(), (table) => [
  primaryKey({ columns: [table.workspaceId, table.id] }),
  uniqueIndex('departments_code').on(table.workspaceId, table.code),
])

export const projects = pgTable('projects', common(), (table) => [
  primaryKey({ columns: [table.workspaceId, table.id] }),
  uniqueIndex('projects_code').on(table.workspaceId, table.code),
])

export const partners = pgTable(
  'partners',
  {
    ...common(),
    partnerType: text().$type<'customer' | 'supplier' | 'both'>().notNull(),
    unifiedSocialCreditCode: text(),
    contactPerson: text(),
    phone: text(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('partners_code').on(table.workspaceId, table.code),
  ],
)
