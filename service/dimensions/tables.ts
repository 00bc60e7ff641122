/*
 * Holds the tables of departments, projects and partners, which share their basic columns and are
 * keyed by workspace and id. `plainName` serves the unique indexes as well as the lookups, so both
 * agree on which names are the same; changing it means rebuilding those indexes. `nextCode` adds
 * one to the highest code made of digits alone, 0041 giving 0042, and passes over other codes.
 */
import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'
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

/** A name as it is compared: 禾木（杭州） and 禾木 (杭州) are one company. */
export const plainName = (name: SQLWrapper | string): SQL<string> =>
  sql`regexp_replace(normalize(${name}, NFKC), '\\s', '', 'g')`

export const departments = pgTable('departments', common(), (table) => [
  primaryKey({ columns: [table.workspaceId, table.id] }),
  uniqueIndex('departments_code').on(table.workspaceId, table.code),
  uniqueIndex('departments_name').on(table.workspaceId, plainName(table.name)),
])

/**
 * Only the code is unique here: two projects may bear the same name.
 */
export const projects = pgTable('projects', common(), (table) => [
  primaryKey({ columns: [table.workspaceId, table.id] }),
  uniqueIndex('projects_code').on(table.workspaceId, table.code),
])

/**
 * Which index holds depends on the credit code. Partners that have one may share a name but not
 * the code; among those without one, the plain name may occur only once per workspace.
 * `partnerFor` follows the same rule when it looks for a known partner.
 */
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
    uniqueIndex('partners_credit_code')
      .on(table.workspaceId, table.unifiedSocialCreditCode)
      .where(sql`unified_social_credit_code is not null`),
    uniqueIndex('partners_name')
      .on(table.workspaceId, plainName(table.name))
      .where(sql`unified_social_credit_code is null`),
  ],
)

/** For whoever holds the table's numbers. */
export const nextCode = (table: typeof departments | typeof partners): SQL<string> =>
  sql`(select lpad((coalesce(max(code::int), 0) + 1)::text, 4, '0') from ${table} where code ~ '^\\d{1,9}$')`
