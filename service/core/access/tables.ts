import { sql } from 'drizzle-orm'
import { boolean, index, integer, jsonb, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import { createdAt, instant, users, workspaceId, workspaces } from '../tables.ts'

export const sessions = pgTable(
  'sessions',
  {
    id: uuid().primaryKey(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    refreshHash: text().notNull().unique('sessions_refresh'),
    /** The token just replaced works a little longer, for two tabs that renew in the same second. */
    previousHash: text(),
    previousUntil: instant(),
    cookieHash: text().unique('sessions_cookie'),
    device: text().notNull().default(''),
    address: text().notNull().default(''),
    /** A local tool's session reaches one workspace, and there what it was granted. */
    toolWorkspaceId: uuid().references(() => workspaces.id, { onDelete: 'cascade' }),
    toolScopes: text().array(),
    createdAt: createdAt(),
    usedAt: createdAt(),
    /** The last thing that a person did, other than what the client asks by itself. */
    activeAt: createdAt(),
    /** Companies that it has been idle for too long for. Work elsewhere doesn't open them again. */
    idleFor: uuid().array().notNull().default([]),
    expiresAt: instant().notNull(),
    endedAt: instant(),
  },
  (table) => [index('sessions_user').on(table.userId), index('sessions_previous').on(table.previousHash)],
)

export const workspaceRoles = pgTable(
  'workspace_roles',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    name: text().notNull(),
    displayName: text(),
    description: text(),
    /** Null for a system role, whose codes are those of the permission catalogue. */
    permissions: text().array(),
    isActive: boolean().notNull().default(true),
    version: integer().notNull().default(1),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('workspace_roles_name').on(table.workspaceId, table.name),
  ],
)

export const workspaceMembers = pgTable(
  'workspace_members',
  {
    workspaceId: workspaceId(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    roleId: uuid(),
    /** `owner`, or the name of the member's role. */
    role: text().notNull(),
    isActive: boolean().notNull().default(true),
    validFrom: instant(),
    validTo: instant(),
    joinedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId] }),
    index('workspace_members_user').on(table.userId),
    uniqueIndex('workspace_members_owner').on(table.workspaceId).where(sql`role = 'owner'`),
  ],
)

/** Roles in the platform's console, which reach across all companies. */
export const consoleRoles = pgTable('console_roles', {
  id: uuid().primaryKey(),
  name: text().notNull().unique('console_roles_name'),
  displayName: text().notNull(),
  description: text(),
  permissions: text().array().notNull(),
  isSystem: boolean().notNull().default(false),
  createdAt: createdAt(),
})

export const consoleRoleHolders = pgTable(
  'console_role_holders',
  {
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    roleId: uuid()
      .notNull()
      .references(() => consoleRoles.id, { onDelete: 'cascade' }),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.userId, table.roleId] }),
    index('console_role_holders_role').on(table.roleId),
  ],
)

/** Counts tries per subject (the hash of an account, an address) in a window of time. */
export const attempts = pgTable('attempts', {
  subject: text().primaryKey(),
  count: integer().notNull(),
  until: instant().notNull(),
})

/** What operators set for the whole platform while it runs. */
export const systemSettings = pgTable('system_settings', {
  key: text().primaryKey(),
  value: jsonb().notNull(),
  updatedAt: createdAt(),
})
