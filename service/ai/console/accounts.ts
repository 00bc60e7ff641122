/*
 * Asks AI providers for an operator: whether a connection works, which models there are and how
 * much money is left. A route first settles on an account, either the platform's, one known for an
 * address, or one typed into the form, and then sends its request with a time limit. The database
 * is used inside transact alone, which has finished before the provider is asked, so a slow
 * provider doesn't hold it up. The test reports a provider's failure in its result, while models
 * and balance turn it into a refusal with status 422.
 */
import { z } from 'zod'
import {
  type AIBalance,
  type AuthMode,
  aiProvidersApi,
  type ConnectionTestResult,
  isWithoutKey,
} from '#domain/admin/ai/configurations.ts'
import type { ModelCatalogEntry } from '#domain/ai/models.ts'
import { apart, type CallOf, serve, type Transact } from '../../core/http/serve.ts'
import { Refusal, refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { chatModel } from '../asking/chat-model.ts'
import { vectorsOf } from '../model.ts'
import { type Answerer, accountAt, platformAccount } from '../providers/answerers.ts'
import { type Account, askProvider, ProviderFailure } from '../providers/ask-provider.ts'
import { keyMeant } from '../providers/keys.ts'

/**
 * Milliseconds. Each request gets a fresh signal, so the limit covers that one request and the
 * reading of its answer.
 */
const longestWait = 12_000

/**
 * Statuses that aren't listed get a general sentence in problemOf.
 */
const refusals: Record<number, string> = {
  400: '服务商不接受这个请求，请检查模型名称',
  401: 'API Key 无效，请检查后重新填写',
  402: '账户余额不足，请先充值',
  403: 'API Key 没有使用权限',
  404: '接口地址或模型不存在，请检查',
  429: '请求过于频繁，或额度已用完',
}

/** In words of our own: what stands at an address is nobody's to read, who may have typed one inside our network. */
function problemOf(error: unknown): string {
  // The provider's failure may come wrapped as the cause of a Refusal; without unwrapping it, its
  // status would be lost and the answer would be that the address can't be reached.
  const cause = error instanceof Refusal ? error.cause : error
  if (cause instanceof ProviderFailure) {
    const { status } = cause
    // A 503 isn't in the table but is at least 500, so it reads as a temporary fault with （503）
    // behind it; a 418 reads as a plain refusal with （418）.
    return `${refusals[status] ?? (status >= 500 ? '服务商暂时出现故障，请稍后重试' : '服务商拒绝了请求')}（${status}）`
  }
  // AbortSignal.timeout aborts with an error of this name, which tells a slow provider from an
  // unreachable one.
  if (cause instanceof Error && cause.name === 'TimeoutError') return '服务商没有及时响应，请稍后重试'
  return '无法连接接口地址，请检查后重试'
}

/** A refusal of the provider must not sign the operator out, nor be asked for again. */
async function orProblem<T>(work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (error) {
    throw refuse(422, 'AI_PROVIDER_REFUSED', problemOf(error))
  }
}

const missingKey = '请填写该服务商的 API Key'

/**
 * A field that is absent or has another form becomes undefined instead of failing the whole
 * answer. With an input price of [1, 2] and an output price of 'soon', the input price stays and
 * the output price is dropped.
 */
const Known = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined)
const Prices = Known(z.tuple([z.number(), z.number()]))
/**
 * The id is the one thing a model must have: a single entry without it makes the whole list
 * unreadable. A status that is absent or no boolean counts as true.
 */
const Models = z.object({
  data: z.array(
    z.object({
      id: z.string().min(1),
      status: z.boolean().catch(true),
      price: Known(z.object({ input_price_range: Prices, output_price_range: Prices })),
      context_length_range: Prices,
      output_modality: Known(z.string()),
      is_foreign: Known(z.boolean()),
    }),
  ),
})

export async function modelsOf(account: Account): Promise<{ data: ModelCatalogEntry[] }> {
  const answer = await orProblem(askProvider(account, 'models', { signal: AbortSignal.timeout(longestWait) }))
  // An answer that isn't JSON becomes undefined, fails the schema and so ends in the same refusal
  // as JSON of another form.
  const { data } = Models.safeParse(await answer.json().catch(() => undefined))
  if (!data) throw refuse(422, 'AI_MODELS_UNREADABLE', '该地址没有返回模型列表，请直接填写模型名称')
  // The schema drops fields it doesn't name, so object is put back here for the catalog entry.
  return { data: data.data.map((model) => ({ ...model, object: 'model' }) as ModelCatalogEntry) }
}

/**
 * Takes amounts written as text too: '11.50' becomes 11.5.
 */
const Amount = z.coerce.number()
const Balances = z.object({
  balance_infos: z.array(
    z.object({ currency: z.string(), total_balance: Amount, granted_balance: Amount, topped_up_balance: Amount }),
  ),
})

/** Providers have no common form for this; only those that tell their balance in this one can be asked. */
async function balanceOf({ address, key }: Account): Promise<AIBalance> {
  // Made ahead because two cases throw it: the provider has no such path, or its answer has no
  // balance in yuan.
  const unknown = refuse(422, 'AI_BALANCE_UNKNOWN', '余额查询不支持此供应商')
  const signal = AbortSignal.timeout(longestWait)
  const answer = await askProvider({ address: new URL(address).origin, key }, 'user/balance', { signal }).catch(
    (error: unknown) => {
      const cause = error instanceof Refusal ? error.cause : error
      const isUnknown = cause instanceof ProviderFailure && [404, 405].includes(cause.status)
      throw isUnknown ? unknown : refuse(422, 'AI_PROVIDER_REFUSED', problemOf(error))
    },
  )
  const { data } = Balances.safeParse(await answer.json().catch(() => undefined))
  // Balances in other currencies are passed over, not converted.
  const yuan = data?.balance_infos.find(({ currency }) => currency === 'CNY')
  if (!yuan) throw unknown
  return {
    total_remain: yuan.total_balance,
    gift_remain: yuan.granted_balance,
    recharge_remain: yuan.topped_up_balance,
  }
}

const ownAccount = async (transact: Transact, settings: Settings): Promise<Account> => {
  const account = await transact((db) => platformAccount(db, settings))
  if (!account) throw refuse(422, 'AI_NOT_CONFIGURED', '尚未配置平台使用的 AI 服务，请先在“全局配置”中设置')
  return account
}

async function typedAccount(
  transact: Transact,
  settings: Settings,
  {
    base_url: address,
    api_key: typed,
    auth_mode: mode,
  }: { base_url: string; api_key: string; auth_mode?: AuthMode | undefined },
): Promise<Account> {
  if (!address) throw refuse(422, 'AI_ADDRESS_MISSING', '请填写接口地址')
  // Without authentication a typed key is ignored and none is looked up.
  if (mode === 'none') return { address, key: undefined }
  // The address goes along with what was typed, since a stored key may be used only for the origin
  // it was entered for.
  const key = await transact((db) => keyMeant(db, settings, address, typed))
  if (!key) throw refuse(422, 'AI_KEY_MISSING', missingKey)
  return { address, key }
}

type Test = Pick<CallOf<typeof aiProvidersApi.test>, 'body' | 'service'> & { transact: Transact }

async function test({ body, service: { settings }, transact }: Test): Promise<ConnectionTestResult> {
  const { base_url: address, task_type: task, provider = '', model } = body
  // Answered before the address and the key are looked at, so these two get this answer even with
  // an empty form.
  if (task === 'system_one' || provider === 'typesafe') return { success: false, error: '该协议暂不支持连通性测试' }
  if (!address) return { success: false, error: '请填写接口地址' }
  const isOpen = isWithoutKey(provider, body.auth_mode)
  // A provider that needs no key skips the lookup; for the others a missing key ends the test
  // before anything is sent.
  const key = isOpen ? undefined : await transact((db) => keyMeant(db, settings, address, body.api_key))
  if (!key && !isOpen) return { success: false, error: missingKey }
  // A stand-alone answerer built from the form, not from a stored row, so a connection can be
  // tried before it is saved. 64 tokens are enough for the short answer asked for.
  const asked: Answerer = {
    provider,
    model,
    account: { address, key },
    temperature: 0,
    maxTokens: 64,
    isStandby: false,
  }
  const signal = AbortSignal.timeout(longestWait)
  const messages = [{ role: 'user' as const, content: '这是连通性测试，请只回答“好”。' }]
  const answer =
    task === 'embedding' ? vectorsOf(asked, ['测试'], signal) : chatModel(asked)({ messages, tools: [], signal })
  try {
    // The first piece that arrives proves the connection, and returning ends the loop without
    // waiting for the rest. A stream that ends without any piece falls through to the next line.
    for await (const _ of answer) return { success: true }
    return { success: false, error: '服务商没有给出回答，请检查模型名称' }
  } catch (error) {
    return { success: false, error: problemOf(error) }
  }
}

export const accountRoutes = serve(aiProvidersApi, {
  test: apart(test),
  models: apart(async ({ query, service: { settings }, transact }) => {
    const { base_url: address } = query
    // Without an address the platform's own account is asked. With one, there is no falling back
    // to it: an address without an account is refused.
    if (!address) return modelsOf(await ownAccount(transact, settings))
    const account = await transact((db) => accountAt(db, settings, address))
    if (!account) throw refuse(422, 'AI_KEY_MISSING', missingKey)
    return modelsOf(account)
  }),
  modelsFor: apart(async ({ body, service, transact }) =>
    modelsOf(await typedAccount(transact, service.settings, body)),
  ),
  balance: apart(async ({ service, transact }) => balanceOf(await ownAccount(transact, service.settings))),
  balanceFor: apart(async ({ body, service, transact }) =>
    balanceOf(await typedAccount(transact, service.settings, body)),
  ),
})
