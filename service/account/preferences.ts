/*
 * Keeps each user's preferences in one row and merges every save into it. The routes check the
 * input against the shared schema first, and a save answers with the merged result, not only with
 * what was sent.
 */
import { eq, sql } from 'drizzle-orm'
import { preferencesApi } from '#domain/account/api.ts'
import { UserPreferences } from '#domain/preferences.ts'
import type { Db } from '../core/database/database.ts'
import { serve } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import { userPreferences } from './tables.ts'

export async function readPreferences(db: Db, userId: string): Promise<UserPreferences> {
  const [row] = await db.select().from(userPreferences).where(eq(userPreferences.userId, userId))
  return row?.preferences ?? {}
}

/** One query, so that two devices which change different keys at once both win. */
async function savePreferences(db: Db, userId: string, changed: UserPreferences, now: Date): Promise<UserPreferences> {
  // The `||` joins top-level keys, and the right side wins. A stored `{theme_mode: 'dark'}` with
  // `{font_size: 'large'}` sent gives both; a nested object would be replaced whole. A first save
  // has no conflict and stores the changes as they are.
  const [row] = await db
    .insert(userPreferences)
    .values({ userId, preferences: changed, updatedAt: now })
    .onConflictDoUpdate({
      target: userPreferences.userId,
      set: { preferences: sql`${userPreferences.preferences} || excluded.preferences`, updatedAt: now },
    })
    .returning()
  return row?.preferences ?? changed
}

export const preferenceRoutes = serve(preferencesApi, {
  read: async ({ db, user }) => ({ preferences: await readPreferences(db, user.id) }),
  save: async ({ db, user, body, now }) => {
    // Parsed without throwing, so that the client gets this refusal with its own code.
    const changed = UserPreferences.safeParse(body.preferences)
    if (!changed.success) throw refuse(400, 'INVALID_PREFERENCES', '无法识别这项个人设置，请刷新页面后重试')
    return { preferences: await savePreferences(db, user.id, changed.data, now) }
  },
})
