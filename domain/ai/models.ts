/*
 * Sorts, merges and words what providers list of their models. Category and vendor come from
 * tables of patterns that are read from the top, so the order of their rows is part of the rules.
 * Grouping and the choice of models for a task both build on the classifier, while the formatters
 * and the test for free models read only ranges. Nothing here keeps state between calls.
 */
import type { AITaskType } from './api.ts'

/** Lowest and highest; empty where the provider doesn't say. */
export type Range = readonly [lowest: number, highest: number] | readonly []

/** A model as its provider lists it. Prices are in yuan for a million tokens. */
export interface ModelCatalogEntry {
  id: string
  object: 'model'
  /** False for one that can't be used at present. */
  status: boolean
  price?: { input_price_range?: Range; output_price_range?: Range }
  context_length_range?: Range
  output_modality?: string
  /** Served from abroad. */
  is_foreign?: boolean
}

/**
 * `ModelCategory` is derived from this list, so a new category here doesn't compile until
 * `categoryLabels` names it.
 */
export const ModelCategoryOrder = ['text', 'multimodal', 'image', 'embedding', 'reranker'] as const
export type ModelCategory = (typeof ModelCategoryOrder)[number]

const categoryLabels: Readonly<Record<string, string>> = {
  text: '文本对话',
  multimodal: '多模态/视觉',
  image: '图像生成',
  embedding: '向量嵌入',
  reranker: '结果重排序',
  unknown: '其他',
} satisfies Record<ModelCategory | 'unknown', string>
export const modelCategoryLabel = (category: string): string => categoryLabels[category] ?? category

/** What the provider says it makes, else what its name tells; the first that fits counts. */
const signs: readonly (readonly [ModelCategory, RegExp])[] = [
  ['image', /stable-diffusion|dall-e|midjourney|imagen|flux|cogview|text-to-image/],
  ['embedding', /embed|bge-/],
  ['reranker', /rerank/],
  ['multimodal', /ocr|-vl|vl-|v$|vision|4o|gemini|claude-(?:3|sonnet|opus|haiku)|glm-4\.\d+v/],
]

/**
 * The stated modality and the name are tried together on each row. 'text' has no row and
 * 'multimodal' is passed over, so with either of them the name decides: 'gpt-4o' that is said to
 * make text is still multimodal. What fits no row is text.
 */
export const classifyModelCategory = ({
  id,
  output_modality: makes,
}: Pick<ModelCatalogEntry, 'id' | 'output_modality'>): ModelCategory =>
  signs.find(
    ([category, sign]) => (makes === category && makes !== 'multimodal') || sign.test(id.toLowerCase()),
  )?.[0] ?? 'text'

export function groupModelsByCategory<Model extends Pick<ModelCatalogEntry, 'id' | 'output_modality'>>(
  models: readonly Model[],
): Record<ModelCategory | 'unknown', Model[]> {
  // Each category needs its array here: the cast lets a forgotten one pass, and `push` would then
  // fail on undefined.
  const groups = { text: [], multimodal: [], image: [], embedding: [], reranker: [], unknown: [] } as Record<
    ModelCategory | 'unknown',
    Model[]
  >
  for (const model of models) groups[classifyModelCategory(model)].push(model)
  return groups
}

const fitting: Partial<Record<AITaskType, readonly ModelCategory[]>> = {
  embedding: ['embedding'],
  ocr: ['multimodal'],
  bookkeeping: ['text', 'multimodal'],
  compliance_qa: ['text', 'multimodal'],
  contract_review: ['text', 'multimodal'],
}

/**
 * `??` steps in only where the task has no row in `fitting`, as with `all`: then every model
 * passes. A false from `includes` stays false.
 */
export const filterModelsForTask = <Model extends Pick<ModelCatalogEntry, 'id' | 'output_modality'>>(
  models: readonly Model[],
  task: AITaskType,
): Model[] => models.filter((model) => fitting[task]?.includes(classifyModelCategory(model)) ?? true)

/**
 * 'deepseek-r1-distill-qwen-7b' fits two rows, since the pattern for 'qwen' isn't tied to the
 * start of the name; the row for 'deepseek' must stay above it.
 */
const vendors: readonly (readonly [name: string, sign: RegExp])[] = [
  ['OpenAI', /^(?:openai\/|gpt-|o1|o3)/],
  ['Anthropic', /^(?:anthropic\/|claude)/],
  ['DeepSeek', /^deepseek/],
  ['Google', /^(?:google\/|gemini)/],
  ['智谱AI', /^glm/],
  ['通义千问', /qwen/],
  ['月之暗面', /^(?:kimi|moonshot)/],
  ['百度', /^ernie/],
  ['腾讯', /^hunyuan/],
  ['MiniMax', /^minimax/],
  ['xAI', /^(?:grok|x-ai\/)/],
]

export const detectModelVendor = (id: string): string =>
  vendors.find(([, sign]) => sign.test(id.toLowerCase()))?.[0] ?? '其他'

/** These models without blanks and repeats, in the order and letters given, with what the catalogue knows of them. */
export function mergeModelIds(
  ids: readonly string[],
  catalogue: readonly ModelCatalogEntry[] = [],
): ModelCatalogEntry[] {
  const known = new Map(catalogue.map((entry) => [entry.id.toLowerCase(), entry]))
  const merged = new Map<string, ModelCatalogEntry>()
  for (const id of ids.map((one) => one.trim()).filter(Boolean)) {
    const name = id.toLowerCase()
    // The order in this literal matters: a known entry overrides the defaults, and `id` comes last
    // to keep the spelling given. An unknown model spreads undefined, which adds nothing.
    if (!merged.has(name)) merged.set(name, { object: 'model', status: true, ...known.get(name), id })
  }
  return [...merged.values()]
}

export function formatModelPrice(range: Range | undefined): string {
  const [lowest, highest] = range ?? []
  if (lowest === undefined || highest === undefined) return '价格未知'
  if (lowest === 0 && highest === 0) return '免费'
  return lowest === highest ? `¥${lowest}/M tokens` : `¥${lowest}-¥${highest}/M tokens`
}

/**
 * `every` holds for an empty range too, so without the test of its length an unknown price would
 * count as free.
 */
const isZero = (range: Range | undefined): boolean => range?.length === 2 && range.every((price) => price === 0)

/** Only what is known to cost nothing, neither what it reads nor what it writes. */
export const isFreeModel = ({ price }: Pick<ModelCatalogEntry, 'price'>): boolean =>
  isZero(price?.input_price_range) && isZero(price?.output_price_range)

const mebi = 1024 * 1024

function formatLength(tokens: number): string {
  if (tokens >= mebi) return `${(tokens / mebi).toFixed(1)}M`
  // Rounds to whole units, so 1536 becomes 2K, and 1048575, just below the step to M, becomes
  // 1024K.
  return tokens >= 1024 ? `${Math.round(tokens / 1024)}K` : String(tokens)
}

export function formatContextLength(range: Range | undefined): string {
  const [lowest, highest] = range ?? []
  if (lowest === undefined || highest === undefined) return '未知'
  return lowest === highest ? formatLength(lowest) : `${formatLength(lowest)}-${formatLength(highest)}`
}
