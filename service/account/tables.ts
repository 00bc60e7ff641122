import { integer, jsonb, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { UserPreferences } from '#domain/preferences.ts'
import { createdAt, instant, users } from '../core/tables.ts'

export const mailCodes = pgTable(
  'mail_codes',
  {
    purpose: text().notNull(),
    address: text().notNull(),
    codeHash: text().notNull(),
    tries: integer().notNull().default(0),
    sentAt: instant().notNull(),
    expiresAt: instant().notNull(),
  },
  (table) => [primaryKey({ columns: [table.purpose, table.address] })],
)

export const userPreferences = pgTable('user_preferences', {
  userId: uuid()
    .primaryKey()
    .references(() => users.id, { onDelete: 'cascade' }),
  preferences: jsonb().$type<UserPreferences>().notNull(),
  updatedAt: createdAt(),
})
