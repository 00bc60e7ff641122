import { eq, sql } from 'drizzle-orm'
import type { UserPreferences } from '#domain/preferences.ts'
import type { Db } from '../core/database.ts'
import { userPreferences } from './tables.ts'

export async function readPreferences(db: Db, userId: string): Promise<UserPreferences> {
  const [row] = await db.select().from(userPreferences).where(eq(userPreferences.userId, userId))
  return row?.preferences ?? {}
}

/** One statement, so that two devices which change different keys at once both win. */
export async function savePreferences(
  db: Db,
  userId: string,
  changed: UserPreferences,
  now: Date,
): Promise<UserPreferences> {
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
