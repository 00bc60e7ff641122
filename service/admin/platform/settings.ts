/*
 * Answers a list of the platform's settings as they are in force and saves one of them at a time.
 * Both handlers read through `settingsInForce`, which lays defaults and server limits over what is
 * stored. A save resolves the key and validates the value first, then takes the hold, compares
 * with what the caller has seen, stores, and logs old and new values.
 */
import { DEFAULT_TOKEN_LIFETIME } from '#domain/account/sign-in-lifetime.ts'
import {
  type SystemSettingEntry,
  settingValue,
  systemSettingsApi,
  type WritableSetting,
  WritableSettings,
} from '#domain/admin/platform/settings.ts'
import { LARGEST_FILE } from '#domain/files.ts'
import { readSystemSettings, saveSystemSetting } from '../../core/access/system-settings.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { check } from '../../core/http/input.ts'
import { serve } from '../../core/http/serve.ts'
import { notFound, refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import type { Settings } from '../../core/settings.ts'

const names = Object.keys(WritableSettings) as WritableSetting[]

/** What holds, also where nobody has set anything. */
async function settingsInForce(db: Db, { REGISTRATION_OPEN }: Settings): Promise<SystemSettingEntry[]> {
  // A missing value falls back to its default. Maintenance needs a stored `true`, while
  // registration stays on unless `false` is stored or REGISTRATION_OPEN is off.
  const set = await readSystemSettings(db, ...names)
  return [
    { key: 'token_expires_days', value_json: set.token_expires_days ?? DEFAULT_TOKEN_LIFETIME },
    { key: 'max_upload_size_bytes', value_json: set.max_upload_size_bytes ?? LARGEST_FILE },
    { key: 'allowed_file_types', value_json: set.allowed_file_types ?? [] },
    { key: 'maintenance_mode', value_json: set.maintenance_mode === true },
    { key: 'registration_enabled', value_json: REGISTRATION_OPEN && set.registration_enabled !== false },
    { key: 'storage_provider', value_json: 'local' },
  ]
}

/**
 * `storage_provider` is listed but refused with 409; a key outside WritableSettings counts as not
 * found.
 */
function writable(key: string): WritableSetting {
  if (key === 'storage_provider') {
    throw refuse(409, 'SETTING_OF_SERVER', '存储后端由服务器配置决定，不能在此修改')
  }
  const found = names.find((name) => name === key)
  if (!found) throw notFound('设置项')
  return found
}

export const systemSettingRoutes = serve(systemSettingsApi, {
  list: ({ db, service }) => settingsInForce(db, service.settings),

  save: async ({ db, params, body, service, now }) => {
    const key = writable(params.key)
    const value = check<unknown>(WritableSettings[key], body.value)
    // Only switching on is refused; `false` can still be stored while the server keeps
    // registration closed.
    if (key === 'registration_enabled' && value === true && !service.settings.REGISTRATION_OPEN) {
      throw refuse(409, 'SETTING_OF_SERVER', '服务器设置 REGISTRATION_OPEN=0 已关闭注册，请先修改服务器配置')
    }
    await hold(db, 'system settings')
    // Read after the hold, so the comparison uses what an earlier save left. With nothing stored,
    // the default is logged as the old value.
    const present = settingValue(await settingsInForce(db, service.settings), key, null)
    checkSeen('该设置', body.seen, { value: present }, { value })
    await saveSystemSetting(db, key, value, now)
    await logAct(db, {
      action: 'update',
      entityType: 'system_setting',
      entityDescription: body.description ? `${key}：${body.description}` : key,
      oldValues: { value: present },
      newValues: { value },
    })
    return { key, value_json: value }
  },
})
