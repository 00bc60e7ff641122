import type { AICacheStats } from '#domain/admin/ai/figures.ts'
import type { ModelCatalogEntry } from '#domain/ai/models.ts'
import type { Answerer } from '../providers/answerers.ts'
import { modelsOf } from './accounts.ts'

type Costs = Pick<AICacheStats, 'cost_projection' | 'cost_savings'>

/** Of 30 days. */
export interface Used {
  input: number
  output: number
  /** Questions that were sent, and those that our own cache has answered. */
  asked: number
  kept: number
}

const keptFor = 3_600_000
/** By address; the console asks for its figures every half minute. */
const lists = new Map<string, { readAt: number; models: Promise<readonly ModelCatalogEntry[]> }>()

function modelsAt({ account }: Answerer, now: Date): Promise<readonly ModelCatalogEntry[]> {
  const known = lists.get(account.address)
  if (known && now.getTime() < known.readAt + keptFor) return known.models
  const models = modelsOf(account).then(
    ({ data }) => data,
    () => [],
  )
  lists.set(account.address, { readAt: now.getTime(), models })
  return models
}

const unknown = { provider: '', model: '', status: 'not_available' } as const
const nothing: Costs['cost_savings'] = {
  total_savings_usd: 0,
  net_cost_usd: 0,
  prompt_cache_savings_usd: 0,
  redis_cache_savings_usd: 0,
  total_output_cost_usd: 0,
}

/**
 * What a month's use would cost by the list of the main model's provider, whose prices are in yuan for a million tokens.
 * Of a range the highest counts. Nobody lists what tokens cost that the provider has read before, so they save nothing
 * here.
 */
export async function costsOf(
  main: Answerer | undefined,
  { input, output, asked, kept }: Used,
  yuanForDollar: number | undefined,
  now: Date,
): Promise<Costs> {
  const without = (reason: string): Costs => ({
    cost_projection: { ...unknown, provider: main?.provider ?? '', model: main?.model ?? '', reason },
    cost_savings: nothing,
  })
  if (!main) return without('尚未设置主模型，暂时无法估算成本。')
  if (!yuanForDollar) {
    return without('“模型管理”中的价格以人民币计。请在服务器设置 CNY_PER_USD 中填写美元汇率，之后即可估算成本。')
  }
  const price = (await modelsAt(main, now)).find(({ id }) => id === main.model)?.price
  const [read, written] = [price?.input_price_range?.[1], price?.output_price_range?.[1]]
  if (read === undefined || written === undefined) {
    return without(`“模型管理”中没有 ${main.model} 的价格，暂时无法估算成本。`)
  }
  const inDollars = (tokens: number, yuan: number) => (tokens * yuan) / 1_000_000 / yuanForDollar
  const spent = inDollars(output, written)
  const net = inDollars(input, read) + spent
  const saved = asked > 0 ? (net / asked) * kept : 0
  return {
    cost_projection: { status: 'available', provider: main.provider, model: main.model, reason: '' },
    cost_savings: {
      ...nothing,
      net_cost_usd: net,
      total_output_cost_usd: spent,
      redis_cache_savings_usd: saved,
      total_savings_usd: saved,
    },
  }
}
