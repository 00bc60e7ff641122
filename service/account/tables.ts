import { boolean, customType, index, integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { UserPreferences } from '#domain/preferences.ts'
import { createdAt, instant, users, workspaceId } from '../core/tables.ts'

export const mailCodes = pgTable(
  'mail_codes',
  {
    purpose: text().notNull(),
    address: text().notNull(),
    codeHash: text().notNull(),
    sentAt: instant().notNull(),
    expiresAt: instant().notNull(),
  },
  (table) => [primaryKey({ columns: [table.purpose, table.address, table.codeHash] })],
)

export const userPreferences = pgTable('user_preferences', {
  userId: uuid()
    .primaryKey()
    .references(() => users.id, { onDelete: 'cascade' }),
  preferences: jsonb().$type<UserPreferences>().notNull(),
  updatedAt: createdAt(),
})

const owner = () =>
  uuid()
    .notNull()
    .references(() => users.id, { onDelete: 'cascade' })

export const passwordResets = pgTable(
  'password_resets',
  {
    tokenHash: text().primaryKey(),
    userId: owner(),
    /** Its holder has only shown a password that an operator typed, not yet that the mailbox is theirs. */
    needsCode: boolean().notNull().default(false),
    expiresAt: instant().notNull(),
  },
  (table) => [index('password_resets_user').on(table.userId)],
)

export const mfa = pgTable('mfa', {
  userId: owner().primaryKey(),
  /** Null until a first code has proved that the app holds the pending one. */
  secret: text(),
  pendingSecret: text(),
  /** Each time step's code counts once. */
  lastStep: integer().notNull().default(0),
})

export const mfaBackupCodes = pgTable('mfa_backup_codes', { userId: owner(), codeHash: text().notNull() }, (table) => [
  primaryKey({ columns: [table.userId, table.codeHash] }),
])

/** A sign-in between its password and its second factor. */
export const mfaChallenges = pgTable('mfa_challenges', {
  tokenHash: text().primaryKey(),
  userId: owner(),
  tries: integer().notNull().default(0),
  expiresAt: instant().notNull(),
})

export const qrLogins = pgTable('qr_logins', {
  qrToken: uuid().primaryKey(),
  channelHash: text().notNull(),
  /** Who confirmed it. The tokens are made when the waiting computer collects them, and never stored. */
  userId: uuid().references(() => users.id, { onDelete: 'cascade' }),
  collectedAt: instant(),
  expiresAt: instant().notNull(),
})

const bytes = customType<{ data: Buffer }>({ dataType: () => 'bytea' })

/** Small pictures stand in the database: every process of the service has them, and so has every backup. */
export const avatars = pgTable(
  'avatars',
  {
    id: uuid().notNull(),
    size: integer().notNull(),
    userId: owner(),
    image: bytes().notNull(),
  },
  (table) => [primaryKey({ columns: [table.id, table.size] }), index('avatars_user').on(table.userId)],
)

export const oauthCodes = pgTable('oauth_codes', {
  codeHash: text().primaryKey(),
  clientId: text().notNull(),
  redirectUri: text().notNull(),
  challenge: text().notNull(),
  userId: owner(),
  toolWorkspaceId: workspaceId(),
  scopes: text().array().notNull(),
  expiresAt: instant().notNull(),
})
