/*
 * Keeps one settings record for each user and type. A save replaces the whole record and merges
 * nothing, so the client has to send every key that it wants to keep.
 */
import { and, eq } from 'drizzle-orm'
import { personalSettingsApi } from '#domain/account/api.ts'
import { serve } from '../core/http/serve.ts'
import { userSettings } from '../core/tables.ts'

export const personalSettingsRoutes = serve(personalSettingsApi, {
  read: async ({ db, user, query }) => {
    const [row] = await db
      .select()
      .from(userSettings)
      .where(and(eq(userSettings.userId, user.id), eq(userSettings.type, query.type)))
    // A type never saved reads as an empty object.
    return row?.settings ?? {}
  },
  save: async ({ db, user, body, now }) => {
    const { type, settings } = body
    await db
      .insert(userSettings)
      .values({ userId: user.id, type, settings, updatedAt: now })
      .onConflictDoUpdate({ target: [userSettings.userId, userSettings.type], set: { settings, updatedAt: now } })
    return settings
  },
})
