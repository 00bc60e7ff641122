/*
 * Keeps settings for the whole platform, one value per key. Values come back as unknown, so the
 * two readers at the end check the type and use a default when a key is missing or holds something
 * else.
 */
import { inArray } from 'drizzle-orm'
import { LARGEST_FILE } from '#domain/files.ts'
import type { Db } from '../database/database.ts'
import { systemSettings } from './tables.ts'

type SystemSettingKey =
  | 'token_expires_days'
  | 'registration_enabled'
  | 'maintenance_mode'
  | 'max_upload_size_bytes'
  | 'allowed_file_types'
  | 'ai_allowed_models'
  | 'ai_figures_since'
  | `landing_page.${string}`

/** What operators have set for the whole platform; undefined where they haven't. */
export async function readSystemSettings<Key extends SystemSettingKey>(
  db: Db,
  ...keys: Key[]
): Promise<Partial<Record<Key, unknown>>> {
  const rows = await db.select().from(systemSettings).where(inArray(systemSettings.key, keys))
  return Object.fromEntries(rows.map(({ key, value }) => [key, value])) as Partial<Record<Key, unknown>>
}

/**
 * Saving a key again replaces its value and time, so no earlier value is kept.
 */
export const saveSystemSetting = (db: Db, key: SystemSettingKey, value: unknown, now: Date) =>
  db
    .insert(systemSettings)
    .values({ key, value, updatedAt: now })
    .onConflictDoUpdate({ target: systemSettings.key, set: { value, updatedAt: now } })

/** In bytes. */
export async function readUploadLimit(db: Db): Promise<number> {
  // A stored 0 is a number and stays the limit; only a missing or non-numeric value gives
  // LARGEST_FILE.
  const { max_upload_size_bytes: set } = await readSystemSettings(db, 'max_upload_size_bytes')
  return typeof set === 'number' ? set : LARGEST_FILE
}

/** By their content; none are named where all may be uploaded. */
export async function readAllowedFileTypes(db: Db): Promise<string[]> {
  const { allowed_file_types: set } = await readSystemSettings(db, 'allowed_file_types')
  return Array.isArray(set) ? set.map(String) : []
}
