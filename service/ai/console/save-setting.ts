/*
 * Stores one system setting in a single statement, overwriting value and time if the key exists,
 * so each key keeps one row.
 */
import type { SystemSettingKey } from '../../core/access/system-settings.ts'
import { systemSettings } from '../../core/access/tables.ts'
import type { Db } from '../../core/database/database.ts'

export const saveSetting = (db: Db, key: SystemSettingKey, value: unknown, now: Date) =>
  db
    .insert(systemSettings)
    .values({ key, value, updatedAt: now })
    .onConflictDoUpdate({ target: systemSettings.key, set: { value, updatedAt: now } })
