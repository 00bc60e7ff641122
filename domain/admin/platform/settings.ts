/*
 * Holds the rules for the settings that operators may change while the platform runs, and the
 * endpoints that list and save them. WritableSettings maps each key to its own schema, while the
 * save body checks no more than the rough shape of a value.
 */
import { z } from 'zod'
import { TOKEN_LIFETIME_RANGE } from '../../account/sign-in-lifetime.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { MEGABYTE, UPLOAD_LIMIT_RANGE } from '../../files.ts'
import { Seen } from '../../seen.ts'

/**
 * Each message goes to the integer check and to both bounds, so 1.5 and a number out of range are
 * refused in the same words. Sizes are checked in bytes but worded in megabytes.
 */
const { min, max } = TOKEN_LIFETIME_RANGE
const days = `登录有效期须为${min}至${max}天的整数`
const { min: least, max: most } = UPLOAD_LIMIT_RANGE
const size = `最大上传文件大小须在${least / MEGABYTE}至${most / MEGABYTE} MB之间`

/** What operators may set for the whole platform while it runs. */
export const WritableSettings = {
  token_expires_days: z.int(days).min(min, days).max(max, days),
  max_upload_size_bytes: z.int(size).min(least, size).max(most, size),
  allowed_file_types: z
    .array(z.string().regex(/^[a-z]+\/[a-z\d][\w.+-]*$/, '文件类型须为 MIME 类型，例如 application/pdf'))
    .max(200, '文件类型最多200个'),
  maintenance_mode: z.boolean('维护模式只能开启或关闭'),
  registration_enabled: z.boolean('开放注册只能开启或关闭'),
}
export type WritableSetting = keyof typeof WritableSettings

/** Each with the value that holds, whether or not anybody has set it. */
export interface SystemSettingEntry {
  /**
   * The storage provider can be read in the list but has no schema in WritableSettings.
   */
  key: WritableSetting | 'storage_provider'
  value_json: unknown
}

/**
 * Falls back to `usual` while the entries are still undefined, when the key is absent and when its
 * value is null. A stored false, 0 or empty list is kept. The cast checks nothing, so Value must
 * fit what is stored under the key.
 */
export function settingValue<Value>(entries: SystemSettingEntry[] | undefined, key: string, usual: Value): Value {
  const value = entries?.find((entry) => entry.key === key)?.value_json
  return (value ?? usual) as Value
}

export const systemSettingsApi = {
  list: endpoint('GET /api/admin/settings', 'operator', { reply: reply<SystemSettingEntry[]>() }),
  /** Each setting checks its value by itself. */
  save: endpoint('PUT /api/admin/settings/:key', 'settings:manage', {
    act: ['update', 'system_setting'],
    body: z.object({
      value: z.union([z.boolean(), z.number(), z.string(), z.array(z.string())], '请填写设置的值'),
      description: z.string().trim().max(500, '说明最多500个字符').optional(),
      seen: Seen,
    }),
    reply: reply<SystemSettingEntry>(),
  }),
}
