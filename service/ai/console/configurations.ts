import { and, asc, desc, eq, isNotNull, isNull, max } from 'drizzle-orm'
import type { z } from 'zod'
import {
  type AIConfiguration,
  aiConfigurationsAdminApi,
  type FailoverChainEntry,
  failoverChainApi,
} from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { presetOf, providerName } from '#domain/ai/providers.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { labelIn } from '#domain/options.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { forgetUnusedKeys, keepKey, type StoredKey, sameOrigin } from '../providers/keys.ts'
import { aiKeys, aiProviders } from '../tables.ts'
import { choicesOfCompanies } from './company-choices.ts'

type Row = typeof aiProviders.$inferSelect
interface Stored {
  row: Row
  key: StoredKey | null
}

const stored = (db: Db) =>
  db.select({ row: aiProviders, key: aiKeys }).from(aiProviders).leftJoin(aiKeys, eq(aiKeys.id, aiProviders.keyId))

const isGlobal = (task: AITaskType) => and(eq(aiProviders.taskType, task), isNull(aiProviders.place))
const isInChain = (task: AITaskType) => and(eq(aiProviders.taskType, task), isNotNull(aiProviders.place))
const chainOf = (db: Db, task: AITaskType) => stored(db).where(isInChain(task)).orderBy(asc(aiProviders.place))

const toEntry = ({ row, key }: Stored): FailoverChainEntry => ({
  id: row.id,
  task_type: row.taskType,
  provider: row.provider,
  model: row.model,
  base_url: row.baseUrl,
  api_key_encrypted: key?.fingerprint ?? '',
  ...(row.temperature !== null && { temperature: row.temperature }),
  ...(row.maxTokens !== null && { max_tokens: row.maxTokens }),
  is_active: row.isActive,
})

const toConfiguration = (one: Stored): AIConfiguration => ({
  ...toEntry(one),
  ...(one.row.systemPrompt && { system_prompt: one.row.systemPrompt }),
  ...(one.row.embeddingModel && { embedding_model: one.row.embeddingModel }),
  ...(one.row.embeddingDimensions && { embedding_dimensions: one.row.embeddingDimensions }),
  ...(one.row.embeddingBaseUrl && { embedding_base_url: one.row.embeddingBaseUrl }),
  ...(one.row.authMode && { config_options: { auth_mode: one.row.authMode } }),
})

type Typed = z.output<typeof aiConfigurationsAdminApi.update.body & object>

/** What is typed, as it is stored; what isn't stays out. */
const columnsOf = (typed: Typed): Partial<Row> =>
  Object.fromEntries(
    Object.entries({
      provider: typed.provider,
      model: typed.model,
      temperature: typed.temperature,
      maxTokens: typed.max_tokens,
      systemPrompt: typed.system_prompt,
      embeddingModel: typed.embedding_model,
      embeddingDimensions: typed.embedding_dimensions,
      embeddingBaseUrl: typed.embedding_base_url,
      authMode: typed.config_options?.auth_mode,
      isActive: typed.is_active,
    } satisfies Partial<Record<keyof Row, unknown>>).filter(([, value]) => value !== undefined),
  )

function addressOf(provider: string, typed: string | undefined): string {
  const address = typed || presetOf(provider)?.base_url
  if (!address) throw refuse(422, 'AI_ADDRESS_MISSING', '请填写接口地址')
  return address
}

interface Lock {
  provider: string
  authMode: Row['authMode']
  baseUrl: string
}

/** The stored key stays only where it was entered for: another origin needs one of its own. */
async function keyOf(
  db: Db,
  settings: Settings,
  { provider, authMode, baseUrl }: Lock,
  typed: string | undefined,
  before: StoredKey | null = null,
): Promise<StoredKey | null> {
  if (provider === 'custom' && authMode === 'none') return null
  const kept = typed ? await keepKey(db, settings, baseUrl, typed) : before
  if (!kept || !sameOrigin(kept.origin, baseUrl)) throw refuse(422, 'AI_KEY_MISSING', '请填写该服务商的 API Key')
  return kept
}

const taskLabel = labelIn(AITaskTypeOptions, '')
const described = ({ taskType, provider, model }: Row) => `${taskLabel(taskType)}：${providerName(provider)} ${model}`

/** For the log, which is never told of a key. */
const fieldsOf = ({ taskType, provider, model, baseUrl, temperature, maxTokens, systemPrompt, isActive }: Row) => ({
  task_type: taskType,
  provider,
  model,
  base_url: baseUrl,
  temperature,
  max_tokens: maxTokens,
  system_prompt: systemPrompt,
  is_active: isActive,
})

const logChange = (db: Db, before: Row | undefined, after: Row) =>
  logAct(db, {
    action: before ? 'update' : 'create',
    entityType: 'ai_configuration',
    entityId: after.id,
    entityDescription: described(after),
    ...changedValues(before ? fieldsOf(before) : {}, fieldsOf(after)),
  })

/** One change at a time, so that nobody forgets the key that another one is about to use. */
const holdProviders = (db: Db) => hold(db, 'ai providers')

async function change(db: Db, { row: before }: Stored, columns: Partial<Row>): Promise<Row> {
  const [after] = await db.update(aiProviders).set(columns).where(eq(aiProviders.id, before.id)).returning()
  if (!after) throw notFound('AI 配置')
  return after
}

async function add(db: Db, row: typeof aiProviders.$inferInsert): Promise<Row> {
  const [added] = await db.insert(aiProviders).values(row).returning()
  if (!added) throw new Error('the new provider is not visible')
  return added
}

type TypedConnection = Pick<
  z.output<typeof aiConfigurationsAdminApi.save.body & object>,
  'provider' | 'model' | 'base_url' | 'api_key_encrypted' | 'temperature' | 'max_tokens' | 'config_options'
>

/** Where somebody is asked, and how. */
async function connectionOf(db: Db, settings: Settings, typed: TypedConnection, before?: StoredKey | null) {
  const { provider, model } = typed
  const baseUrl = addressOf(provider, typed.base_url)
  const authMode = typed.config_options?.auth_mode ?? null
  const key = await keyOf(db, settings, { provider, authMode, baseUrl }, typed.api_key_encrypted, before)
  const [temperature, maxTokens] = [typed.temperature ?? null, typed.max_tokens ?? null]
  return { connection: { provider, model, baseUrl, authMode, keyId: key?.id ?? null, temperature, maxTokens }, key }
}

/** The first of the chain is the task's own provider, unless another one has been moved there. */
async function letFirstFollow(db: Db, before: Row | undefined, { taskType }: Row, connection: Partial<Row>) {
  const [first] = await chainOf(db, taskType).limit(1)
  const isSame = first?.row.baseUrl === before?.baseUrl && first?.row.model === before?.model
  if (first && isSame) await change(db, first, connection)
}

export const configurationRoutes = serve(aiConfigurationsAdminApi, {
  list: async ({ db, service, query }) => {
    if (query.is_global === 'false') return choicesOfCompanies(db, service.settings, query.page)
    const rows = await stored(db).where(isNull(aiProviders.place)).orderBy(desc(aiProviders.id))
    return { data: rows.map(toConfiguration), total: rows.length }
  },

  global: async ({ db }) => (await stored(db).where(isNull(aiProviders.place))).map(toConfiguration),

  save: async ({ db, service: { settings }, body, now }) => {
    await holdProviders(db)
    const { task_type: taskType } = body
    const [before] = await stored(db).where(isGlobal(taskType))
    const { connection, key } = await connectionOf(db, settings, body, before?.key)
    const all = {
      ...connection,
      systemPrompt: body.system_prompt ?? null,
      embeddingModel: body.embedding_model ?? null,
      embeddingDimensions: body.embedding_dimensions ?? null,
      embeddingBaseUrl: body.embedding_base_url || null,
      isActive: body.is_active,
    }
    const row = before
      ? await change(db, before, all)
      : await add(db, { ...all, id: newId(now.getTime()), taskType, createdAt: now })
    await letFirstFollow(db, before?.row, row, connection)
    await forgetUnusedKeys(db)
    await logChange(db, before?.row, row)
    return toConfiguration({ row, key })
  },

  update: async ({ db, service: { settings }, params, body }) => {
    await holdProviders(db)
    const [before] = await stored(db).where(eq(aiProviders.id, existingId(params.id, 'AI 配置')))
    if (!before) throw notFound('AI 配置')
    const columns = columnsOf(body)
    const { provider, authMode } = { ...before.row, ...columns }
    const baseUrl = body.base_url === undefined ? before.row.baseUrl : addressOf(provider, body.base_url)
    const key = await keyOf(db, settings, { provider, authMode, baseUrl }, body.api_key_encrypted, before.key)
    const row = await change(db, before, { ...columns, baseUrl, keyId: key?.id ?? null })
    await forgetUnusedKeys(db)
    await logChange(db, before.row, row)
    return toConfiguration({ row, key })
  },
})

export const chainRoutes = serve(failoverChainApi, {
  list: async ({ db, query }) => (await chainOf(db, query.task_type)).map(toEntry),

  add: async ({ db, service: { settings }, body, now }) => {
    await holdProviders(db)
    const { task_type: taskType, is_active: isActive } = body
    const { connection, key } = await connectionOf(db, settings, body)
    const [last] = await db
      .select({ place: max(aiProviders.place) })
      .from(aiProviders)
      .where(isInChain(taskType))
    const place = (last?.place ?? -1) + 1
    const row = await add(db, { ...connection, id: newId(now.getTime()), taskType, place, isActive, createdAt: now })
    await logChange(db, undefined, row)
    return toEntry({ row, key })
  },

  reorder: async ({ db, body }) => {
    await holdProviders(db)
    const { task_type: task, ordered_ids: wanted } = body
    const before = await chainOf(db, task).for('update', { of: aiProviders })
    const isWhole = wanted.length === before.length && before.every(({ row }) => wanted.includes(row.id))
    if (!isWhole) throw changedMeanwhile('故障转移链已被他人修改，请刷新后重新排序')
    for (const [place, id] of wanted.entries()) {
      await db.update(aiProviders).set({ place }).where(eq(aiProviders.id, id))
    }
    await logAct(db, {
      action: 'update',
      entityType: 'ai_configuration',
      entityDescription: `${taskLabel(task)}：故障转移链排序`,
      oldValues: { order: before.map(({ row }) => described(row)) },
      newValues: {
        order: wanted.flatMap((id) => before.filter(({ row }) => row.id === id)).map(({ row }) => described(row)),
      },
    })
    return (await chainOf(db, task)).map(toEntry)
  },

  remove: async ({ db, params }) => {
    await holdProviders(db)
    const isThis = and(eq(aiProviders.id, existingId(params.id, '故障转移链条目')), isNotNull(aiProviders.place))
    const [row] = await db.delete(aiProviders).where(isThis).returning()
    if (!row) throw notFound('故障转移链条目')
    await forgetUnusedKeys(db)
    await logAct(db, {
      action: 'delete',
      entityType: 'ai_configuration',
      entityId: row.id,
      entityDescription: described(row),
      oldValues: fieldsOf(row),
    })
    return { id: row.id }
  },
})
