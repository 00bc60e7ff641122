import { z } from 'zod'
import { type AITaskType, AITaskTypes, type AllowedModels } from '../../ai/api.ts'
import type { ModelCatalogEntry } from '../../ai/models.ts'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { optionalText, PageNumber, requiredText } from '../../inputs.ts'
import { Seen } from '../../seen.ts'

/** Only a service of one's own may do without a key. */
const AuthMode = z.enum(['bearer', 'none'])
export type AuthMode = z.output<typeof AuthMode>

/** Who answers a task, and how. */
export interface FailoverChainEntry {
  id: string
  task_type: AITaskType
  provider: string
  model: string
  base_url: string
  /** Never the key itself: its fingerprint, which is the same for equal keys, and which the service takes back. */
  api_key_encrypted: string
  temperature?: number
  max_tokens?: number
  is_active: boolean
  config_options?: { auth_mode?: AuthMode }
}

/** Somebody's own service, which asks for no key. */
export const isWithoutKey = (provider: string, authMode: AuthMode | null | undefined): boolean =>
  provider === 'custom' && authMode === 'none'

export interface AIConfiguration extends FailoverChainEntry {
  /** Joins the service's own. */
  system_prompt?: string
  embedding_model?: string
  embedding_dimensions?: number
  embedding_base_url?: string
}

/** A model that a company has chosen in place of the platform's. */
export interface WorkspaceAIConfiguration {
  id: string
  task_type: AITaskType
  provider: string
  model: string
  /** False once the platform no longer allows it. */
  is_active: boolean
  workspace_name?: string
}

/** In yuan. */
export interface AIBalance {
  total_remain: number
  gift_remain: number
  recharge_remain: number
}

export interface ConnectionTestResult {
  success: boolean
  error?: string
}

/** A key pasted into another field would be kept and logged there for all operators to read. */
const withoutKey = <Schema extends z.ZodType<string | null>>(schema: Schema) =>
  schema.refine((text) => !/\bsk-[\w-]{16,}/.test(text ?? ''), '这里像是填写了 API Key，请改填到“API Key”一栏')

/** Without a name, a question or a mark in it, so that its origin is all that tells who is asked. */
const isAddress = (text: string): boolean => /^https?:\/\/[^\s@?#\\]+$/i.test(text) && z.url().safeParse(text).success

const Address = withoutKey(z.string().trim().max(500, '接口地址最多500个字符'))
  .refine((text) => !text || isAddress(text), '请填写以 https:// 开头的接口地址')
  .transform((text) => text.replace(/\/+$/, ''))

/** A new key, or the fingerprint of a stored one. */
const Key = z
  .string()
  .trim()
  .max(2000, 'API Key 过长，请检查后重新填写')
  .regex(/^[\x21-\x7e]*$/, 'API Key 只能包含英文字母、数字和符号，请重新复制')
const Task = z.enum(AITaskTypes, '请选择任务类型')
const Model = withoutKey(requiredText('模型'))
const limited = (what: string, lowest: number, highest: number) =>
  z.number(`请填写${what}`).min(lowest, `${what}不能小于 ${lowest}`).max(highest, `${what}不能大于 ${highest}`)

const connection = {
  provider: requiredText('供应商', 50),
  model: Model,
  base_url: Address.optional(),
  api_key_encrypted: Key.optional(),
  temperature: limited('温度', 0, 2).optional(),
  max_tokens: limited('最大 Token 数', 1, 1_000_000).int('最大 Token 数应为整数').optional(),
  is_active: z.boolean().default(true),
  config_options: z.object({ auth_mode: AuthMode.optional() }).optional(),
}

const Configuration = z.object({
  ...connection,
  system_prompt: withoutKey(optionalText('系统提示词', 20_000)).optional(),
  embedding_model: optionalText('嵌入模型', 200).optional(),
  embedding_dimensions: limited('向量维度', 1, 20_000).int('向量维度应为整数').nullish(),
  embedding_base_url: Address.optional(),
})

/** Of the companies' choices. */
export const companiesPerPage = 50

export const aiConfigurationsAdminApi = {
  /** With `is_global=false` what companies have chosen, else what the platform is set up with. */
  list: endpoint('GET /api/admin/ai-config', 'ai:read', {
    query: z.object({ is_global: z.enum(['true', 'false']).default('true'), page: PageNumber }),
    reply: reply<{ data: WorkspaceAIConfiguration[]; total: number }>(),
  }),
  global: endpoint('GET /api/admin/ai-config/global', 'ai:read', { reply: reply<AIConfiguration[]>() }),
  /** Takes the place of all that was set for the task, but for a key that is left out. */
  save: endpoint('POST /api/admin/ai-config/global', 'ai:manage', {
    act: ['update', 'ai_configuration'],
    largestBody: longBody,
    body: Configuration.extend({ task_type: Task, seen: Seen }),
    reply: reply<AIConfiguration>(),
  }),
  /** Also of an entry in a chain; fields that are left out stay. */
  update: endpoint('PATCH /api/admin/ai-config/:id', 'ai:manage', {
    act: ['update', 'ai_configuration'],
    largestBody: longBody,
    body: Configuration.extend({ is_active: z.boolean(), seen: Seen }).partial(),
    reply: reply<AIConfiguration>(),
  }),
}

export const failoverChainApi = {
  list: endpoint('GET /api/admin/ai-config/failover-chain', 'ai:read', {
    query: z.object({ task_type: Task }),
    reply: reply<FailoverChainEntry[]>(),
  }),
  add: endpoint('POST /api/admin/ai-config/failover-chain', 'ai:manage', {
    act: ['create', 'ai_configuration'],
    body: z.object({ ...connection, task_type: Task }),
    reply: reply<FailoverChainEntry>(),
  }),
  reorder: endpoint('PATCH /api/admin/ai-config/failover-chain/reorder', 'ai:manage', {
    act: ['update', 'ai_configuration'],
    body: z.object({ task_type: Task, ordered_ids: z.array(z.uuid()).max(100), seen: Seen }),
    reply: reply<FailoverChainEntry[]>(),
  }),
  remove: endpoint('DELETE /api/admin/ai-config/failover-chain/:id', 'ai:manage', {
    act: ['delete', 'ai_configuration'],
    reply: reply<{ id: string }>(),
  }),
}

const Account = z.object({ base_url: Address, api_key: Key })
export interface ProviderModels {
  data: ModelCatalogEntry[]
}

/** What the service asks of a provider. Its refusals come back as 422, in words of our own. */
export const aiProvidersApi = {
  test: endpoint('POST /api/admin/ai-config/test', 'ai:manage', {
    isLogged: false,
    body: Account.extend({
      model: Model,
      task_type: Task,
      provider: z.string().max(50).optional(),
      auth_mode: AuthMode.optional(),
    }),
    reply: reply<ConnectionTestResult>(),
  }),
  /** Of an address that a key is stored for; without one, of the account that the platform itself uses. */
  models: endpoint('GET /api/admin/ai-config/models', 'ai:read', {
    query: z.object({ base_url: Address.optional() }),
    reply: reply<ProviderModels>(),
  }),
  modelsFor: endpoint('POST /api/admin/ai-config/models', 'ai:manage', {
    isLogged: false,
    body: Account.extend({ auth_mode: AuthMode.optional() }),
    reply: reply<ProviderModels>(),
  }),
  balance: endpoint('GET /api/admin/ai-config/balance', 'ai:read', { reply: reply<AIBalance>() }),
  balanceFor: endpoint('POST /api/admin/ai-config/balance', 'ai:manage', {
    isLogged: false,
    body: Account,
    reply: reply<AIBalance>(),
  }),
}

const ModelIds = z.array(z.string().trim().min(1).max(200)).max(1000, '最多选择 1000 个模型')

export const allowedModelsApi = {
  read: endpoint('GET /api/admin/ai-config/allowed-models', 'ai:read', { reply: reply<AllowedModels>() }),
  save: endpoint('POST /api/admin/ai-config/allowed-models', 'ai:manage', {
    act: ['update', 'ai_configuration'],
    largestBody: longBody,
    body: z.object({
      allowed_models: ModelIds,
      allowed_embedding_models: ModelIds.optional(),
      allow_workspace_model_override: z.boolean().optional(),
      seen: Seen,
    }),
    reply: reply<AllowedModels>(),
  }),
}
