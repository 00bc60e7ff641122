export const ModelCategoryOrder = ['text', 'multimodal', 'image', 'embedding', 'reranker'] as const
export type ModelCategory = (typeof ModelCategoryOrder)[number]

const categoryLabels: Readonly<Record<ModelCategory, string>> = {
  text: '文本对话',
  multimodal: '多模态/视觉',
  image: '图像生成',
  embedding: '向量嵌入',
  reranker: '结果重排序',
}
export const modelCategoryLabel = (category: ModelCategory): string => categoryLabels[category]

/** Told by the name alone; the first that fits counts. */
const signs: readonly (readonly [ModelCategory, RegExp])[] = [
  ['image', /stable-diffusion|dall-e|midjourney|imagen|flux|cogview|text-to-image/],
  ['embedding', /embed|bge-/],
  ['reranker', /rerank/],
  ['multimodal', /ocr|-vl|vl-|v$|vision|4o|gemini|claude-(?:3|sonnet|opus|haiku)|glm-4\.\d+v/],
]

export const classifyModelCategory = (model: string): ModelCategory =>
  signs.find(([, sign]) => sign.test(model.toLowerCase()))?.[0] ?? 'text'

const vendors: readonly (readonly [name: string, start: RegExp])[] = [
  ['OpenAI', /^(?:gpt|o\d|text-embedding|dall-e|chatgpt)/],
  ['Anthropic', /^claude/],
  ['DeepSeek', /^deepseek/],
  ['Google', /^(?:gemini|gemma|imagen)/],
  ['智谱AI', /^(?:glm|cogview|chatglm)/],
  ['通义千问', /^(?:qwen|qwq|qvq)/],
  ['月之暗面', /^(?:kimi|moonshot)/],
  ['百度', /^ernie/],
  ['腾讯', /^hunyuan/],
  ['MiniMax', /^(?:minimax|abab)/],
  ['xAI', /^grok/],
]

/** Services that resell models put the maker before a slash. */
export const detectModelVendor = (model: string): string => {
  const name = model.toLowerCase().split('/').at(-1) ?? ''
  return vendors.find(([, start]) => start.test(name))?.[0] ?? '其他'
}

/** Without blanks and repeats, in the order given. */
export function mergeModelIds(ids: readonly string[]): string[] {
  const byName = new Map<string, string>()
  for (const id of ids.map((one) => one.trim()).filter(Boolean)) {
    if (!byName.has(id.toLowerCase())) byName.set(id.toLowerCase(), id)
  }
  return [...byName.values()]
}
