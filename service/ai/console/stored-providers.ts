/*
 * Holds what the routes for AI connections share: finding provider rows with their keys, turning
 * typed input into columns, writing rows and describing them for the log. A row without a place is
 * a task's global configuration, one with a place belongs to its chain. Typed input passes from
 * address to key to columns, and a key may be stored on the way before a row refers to it, so
 * callers take the hold on providers first.
 */
import { and, asc, eq, isNotNull, isNull } from 'drizzle-orm'
import type { z } from 'zod'
import {
  type aiConfigurationsAdminApi,
  type FailoverChainEntry,
  isWithoutKey,
} from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { presetOf, providerName } from '#domain/ai/providers.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { labelIn } from '#domain/options.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { hold } from '../../core/hold.ts'
import { notFound, refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { keepKey, type StoredKey, sameOrigin } from '../providers/keys.ts'
import { aiKeys, aiProviders } from '../tables.ts'

export type ProviderRow = typeof aiProviders.$inferSelect
/**
 * The key is null for a provider that is asked without one.
 */
export interface StoredProvider {
  row: ProviderRow
  key: StoredKey | null
}

/**
 * A left join, so that providers without a key are found as well.
 */
export const storedProviders = (db: Db) =>
  db.select({ row: aiProviders, key: aiKeys }).from(aiProviders).leftJoin(aiKeys, eq(aiKeys.id, aiProviders.keyId))

export const isGlobal = (task: AITaskType) => and(eq(aiProviders.taskType, task), isNull(aiProviders.place))
export const isInChain = (task: AITaskType) => and(eq(aiProviders.taskType, task), isNotNull(aiProviders.place))
/**
 * Returns the query and not its rows, so that a caller can still add to it, as reordering does
 * with its lock.
 */
export const chainOf = (db: Db, task: AITaskType) =>
  storedProviders(db).where(isInChain(task)).orderBy(asc(aiProviders.place))

const entryFields = fields('id task_type provider model base_url is_active')

/**
 * The key leaves only as its fingerprint. The tests against null matter: a temperature of 0 is a
 * real setting and must be passed on, while unset values are left out altogether.
 */
export const toEntry = ({ row, key }: StoredProvider): FailoverChainEntry => ({
  ...entryFields.toPayload(row),
  api_key_encrypted: key?.fingerprint ?? '',
  ...(row.temperature !== null && { temperature: row.temperature }),
  ...(row.maxTokens !== null && { max_tokens: row.maxTokens }),
  ...(row.authMode && { config_options: { auth_mode: row.authMode } }),
})

export function addressOf(provider: string, typed: string | undefined): string {
  // An empty address counts as none and falls back to the provider's preset; a provider without a
  // preset needs a typed one.
  const address = typed || presetOf(provider)?.base_url
  if (!address) throw refuse(422, 'AI_ADDRESS_MISSING', '请填写接口地址')
  return address
}

interface Lock {
  provider: string
  authMode: ProviderRow['authMode']
  baseUrl: string
}

/** The stored key stays only where it was entered for: another origin needs one of its own. */
export async function keyOf(
  db: Db,
  settings: Settings,
  { provider, authMode, baseUrl }: Lock,
  typed: string | undefined,
  before: StoredKey | null = null,
): Promise<StoredKey | null> {
  // Decided first, so a key typed for a connection that needs none is not stored.
  if (isWithoutKey(provider, authMode)) return null
  // A typed key takes precedence over the earlier one and is stored for the new address.
  const kept = typed ? await keepKey(db, settings, baseUrl, typed) : before
  // Also reached when nothing was typed and the earlier key belongs to another origin. Sending it
  // along would hand the key of one provider to another.
  if (!kept || !sameOrigin(kept.origin, baseUrl)) throw refuse(422, 'AI_KEY_MISSING', '请填写该服务商的 API Key')
  return kept
}

export const taskLabel = labelIn(AITaskTypeOptions, '')
export const described = ({ taskType, provider, model }: ProviderRow) =>
  `${taskLabel(taskType)}：${providerName(provider)} ${model}`

/** For the log, which is never told of a key. */
export const fieldsOf = ({
  taskType,
  provider,
  model,
  baseUrl,
  temperature,
  maxTokens,
  systemPrompt,
  isActive,
}: ProviderRow) => ({
  task_type: taskType,
  provider,
  model,
  base_url: baseUrl,
  temperature,
  max_tokens: maxTokens,
  system_prompt: systemPrompt,
  is_active: isActive,
})

/**
 * With no earlier row the action is a creation, and the new fields are compared with an empty
 * object.
 */
export const logChange = (db: Db, before: ProviderRow | undefined, after: ProviderRow) =>
  logAct(db, {
    action: before ? 'update' : 'create',
    entityType: 'ai_configuration',
    entityId: after.id,
    entityDescription: described(after),
    ...changedValues(before ? fieldsOf(before) : {}, fieldsOf(after)),
  })

/** One change at a time, so that nobody forgets the key that another one is about to use. */
export const holdProviders = (db: Db) => hold(db, 'ai providers')

export async function changeProvider(
  db: Db,
  { row: before }: StoredProvider,
  columns: Partial<ProviderRow>,
): Promise<ProviderRow> {
  // No row comes back if the provider was deleted in the meantime, which is told as not found.
  const [after] = await db.update(aiProviders).set(columns).where(eq(aiProviders.id, before.id)).returning()
  if (!after) throw notFound('AI 配置')
  return after
}

export async function addProvider(db: Db, row: typeof aiProviders.$inferInsert): Promise<ProviderRow> {
  const [added] = await db.insert(aiProviders).values(row).returning()
  if (!added) throw new Error('the new provider is not visible')
  return added
}

type TypedConnection = Pick<
  z.output<typeof aiConfigurationsAdminApi.save.body & object>,
  'provider' | 'model' | 'base_url' | 'api_key_encrypted' | 'temperature' | 'max_tokens' | 'config_options'
>

/** Where somebody is asked, and how. */
export async function connectionOf(db: Db, settings: Settings, typed: TypedConnection, before?: StoredKey | null) {
  const { provider, model } = typed
  const baseUrl = addressOf(provider, typed.base_url)
  const authMode = typed.config_options?.auth_mode ?? null
  const key = await keyOf(db, settings, { provider, authMode, baseUrl }, typed.api_key_encrypted, before)
  // Null and not undefined, because Drizzle skips undefined columns in an update and an omitted
  // temperature would then keep its old value.
  const [temperature, maxTokens] = [typed.temperature ?? null, typed.max_tokens ?? null]
  // The row needs only the id of the key; the key itself goes along for callers that check whether
  // it is new or show its fingerprint.
  return { connection: { provider, model, baseUrl, authMode, keyId: key?.id ?? null, temperature, maxTokens }, key }
}
