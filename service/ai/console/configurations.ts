/*
 * Lists and changes the platform's AI configurations, one for each task, and leads to the
 * companies' choices in the same list. Both ways of writing hold the providers, read the stored
 * row, settle the address and the key, check the receiving addresses and only then write;
 * afterwards they check what the operator had seen, forget unused keys and log. A save replaces
 * the whole configuration of a task and may take the first of its failover chain along, while an
 * update touches only the named fields of one row.
 */
import { desc, eq, isNull } from 'drizzle-orm'
import type { z } from 'zod'
import { type AIConfiguration, aiConfigurationsAdminApi } from '#domain/admin/ai/configurations.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { forgetUnusedKeys } from '../providers/keys.ts'
import { aiProviders } from '../tables.ts'
import { choicesOfCompanies } from './company-choices.ts'
import { checkReceiver } from './new-receiver.ts'
import {
  addProvider,
  addressOf,
  chainOf,
  changeProvider,
  connectionOf,
  holdProviders,
  isGlobal,
  keyOf,
  logChange,
  type ProviderRow,
  type StoredProvider,
  storedProviders,
  toEntry,
} from './stored-providers.ts'

/**
 * Empty columns are left out of the answer instead of being sent as null: spreading null or
 * undefined adds no field.
 */
const toConfiguration = (one: StoredProvider): AIConfiguration => ({
  ...toEntry(one),
  ...(one.row.systemPrompt && { system_prompt: one.row.systemPrompt }),
  ...(one.row.embeddingModel && { embedding_model: one.row.embeddingModel }),
  ...(one.row.embeddingDimensions && { embedding_dimensions: one.row.embeddingDimensions }),
  ...(one.row.embeddingBaseUrl && { embedding_base_url: one.row.embeddingBaseUrl }),
})

type Typed = z.output<typeof aiConfigurationsAdminApi.update.body & object>

const typedFields = fields(
  'provider model temperature max_tokens system_prompt embedding_model embedding_dimensions embedding_base_url',
  'is_active',
)

/** The columns of those fields alone that were typed. */
const columnsOf = (typed: Typed): Partial<ProviderRow> => {
  // The authentication mode arrives nested in config_options, so typedFields can't pick it up like
  // the rest.
  const authMode = typed.config_options?.auth_mode
  return { ...typedFields.toRow(typed), ...(authMode && { authMode }) }
}

/** The first of the chain is the task's own provider, unless another one has been moved there. */
async function letFirstFollow(
  db: Db,
  before: ProviderRow | undefined,
  { taskType }: ProviderRow,
  connection: Partial<ProviderRow>,
) {
  // The first entry counts as the task's own while its address and model equal those of the
  // configuration before the save. If both had m1 at one address and the save says m2, the entry
  // becomes m2 too; an entry with another address stays as it is.
  const [first] = await chainOf(db, taskType).limit(1)
  const isSame = first?.row.baseUrl === before?.baseUrl && first?.row.model === before?.model
  // Only the connection is handed on; the prompt and the embedding fields stay with the
  // configuration.
  if (first && isSame) await changeProvider(db, first, connection)
}

export const configurationRoutes = serve(aiConfigurationsAdminApi, {
  list: async ({ db, service, query }) => {
    if (query.is_global === 'false') return choicesOfCompanies(db, service.settings, query.page)
    // Rows without a place are the configurations themselves; those in a failover chain have one.
    // They all fit on one page, so the page number is ignored.
    const rows = await storedProviders(db).where(isNull(aiProviders.place)).orderBy(desc(aiProviders.id))
    return { data: rows.map(toConfiguration), total: rows.length }
  },

  global: async ({ db }) => (await storedProviders(db).where(isNull(aiProviders.place))).map(toConfiguration),

  save: async (call) => {
    const { db, service, body, now } = call
    // Held before the first reading, so that the row compared and the key reused are still the
    // current ones when the write comes.
    await holdProviders(db)
    const { task_type: taskType } = body
    const [before] = await storedProviders(db).where(isGlobal(taskType))
    // The stored key goes along so that a save without a key can keep it.
    const { connection, key } = await connectionOf(db, service.settings, body, before?.key)
    // An absent optional field becomes null and so clears what was stored; nothing but the key is
    // carried over from before.
    const all = {
      ...connection,
      systemPrompt: body.system_prompt ?? null,
      embeddingModel: body.embedding_model ?? null,
      embeddingDimensions: body.embedding_dimensions ?? null,
      embeddingBaseUrl: body.embedding_base_url || null,
      isActive: body.is_active,
    }
    // Stands before the write and covers the embedding address too, since the key and the texts
    // may go there as well.
    await checkReceiver(call, [all.baseUrl, all.embeddingBaseUrl], key)
    const row = before
      ? await changeProvider(db, before, all)
      : await addProvider(db, { ...all, id: newId(now.getTime()), taskType, createdAt: now })
    const saved = toConfiguration({ row, key })
    // Needs the finished row and therefore follows the write; a refusal here has to take the write
    // back with the transaction.
    checkSeen('该配置', body.seen, before ? toConfiguration(before) : {}, saved)
    // Compares with the row as it was before the save, since the new values would no longer match
    // the first entry.
    await letFirstFollow(db, before?.row, row, connection)
    // Comes after the chain has followed: until then its first entry may still use the old key.
    await forgetUnusedKeys(db)
    await logChange(db, before?.row, row)
    return saved
  },

  update: async (call) => {
    const { db, service, params, body } = call
    await holdProviders(db)
    // Finds a row by its id alone, so entries of a failover chain can be changed here too.
    const [before] = await storedProviders(db).where(eq(aiProviders.id, existingId(params.id, 'AI 配置')))
    if (!before) throw notFound('AI 配置')
    const columns = columnsOf(body)
    // The stored values with the typed ones laid over them: the address and the key must fit the
    // provider as it will be after the change.
    const { provider, authMode } = { ...before.row, ...columns }
    const baseUrl = body.base_url === undefined ? before.row.baseUrl : addressOf(provider, body.base_url)
    // Settled against the new address, so moving a row to another origin without typing a key is
    // refused instead of taking the stored key along.
    const key = await keyOf(db, service.settings, { provider, authMode, baseUrl }, body.api_key_encrypted, before.key)
    await checkReceiver(call, [baseUrl, columns.embeddingBaseUrl], key)
    // keyId is written each time, as a change of provider, mode or address can alter the key even
    // when none was typed.
    const row = await changeProvider(db, before, { ...columns, baseUrl, keyId: key?.id ?? null })
    const saved = toConfiguration({ row, key })
    checkSeen('该配置', body.seen, toConfiguration(before), saved)
    await forgetUnusedKeys(db)
    await logChange(db, before.row, row)
    return saved
  },
})
