import { inArray } from 'drizzle-orm'
import type { Db } from '../database/database.ts'
import { systemSettings } from './tables.ts'

export type SystemSettingKey = 'token_expires_days' | 'registration_enabled' | 'ai_allowed_models' | 'ai_figures_since'

/** What operators have set for the whole platform; undefined where they haven't. */
export async function readSystemSettings<Key extends SystemSettingKey>(
  db: Db,
  ...keys: Key[]
): Promise<Partial<Record<Key, unknown>>> {
  const rows = await db.select().from(systemSettings).where(inArray(systemSettings.key, keys))
  return Object.fromEntries(rows.map(({ key, value }) => [key, value])) as Partial<Record<Key, unknown>>
}
