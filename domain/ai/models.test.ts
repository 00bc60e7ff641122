/*
 * Pins down how model names are sorted into vendors and categories, and how the catalogue's
 * numbers turn into text. The cases run the functions of `models.ts` on small literals, so no
 * provider is called and no state carries over from one case to the next. Several names fit more
 * than one pattern and so hold the order of the tables in place.
 */
import { expect, it } from 'vitest'
import {
  classifyModelCategory,
  detectModelVendor,
  filterModelsForTask,
  formatContextLength,
  formatModelPrice,
  isFreeModel,
  type ModelCatalogEntry,
  mergeModelIds,
} from './models.ts'

// 'bge-reranker-v2' fits both the embedding and the reranker pattern, and 'flux-v' both the image
// and the multimodal one; the earlier row wins. Rows that change places in `signs` or `vendors`
// show up here.
it.each([
  ['o3-mini', 'OpenAI', 'text'],
  ['gpt-4', 'OpenAI', 'text'],
  ['gpt-4o', 'OpenAI', 'multimodal'],
  ['deepseek-r1-distill-qwen-7b', 'DeepSeek', 'text'],
  ['Qwen2.5-72B', '通义千问', 'text'],
  ['GLM-4.5V', '智谱AI', 'multimodal'],
  ['google/gemini-2', 'Google', 'multimodal'],
  ['bge-reranker-v2', '其他', 'embedding'],
  ['jina-reranker-m0', '其他', 'reranker'],
  ['flux-v', '其他', 'image'],
])('knows %s by its name', (id, vendor, category) => {
  expect([detectModelVendor(id), classifyModelCategory({ id })]).toEqual([vendor, category])
})

it('believes the provider about what a model makes', () => {
  expect(classifyModelCategory({ id: 'gpt-4o', output_modality: 'image' })).toBe('image')
})

it('keeps each model once, as it was written, with what the catalogue knows', () => {
  const price = { input_price_range: [1, 2] as const }
  const foo: ModelCatalogEntry = { id: 'foo', object: 'model', status: false, price }
  // ' Foo ' and 'foo' are one model: the first spelling stays, and the false status from the
  // catalogue beats the default of true.
  expect(mergeModelIds([' Foo ', 'foo', '', 'bar'], [foo])).toEqual([
    { ...foo, id: 'Foo' },
    { id: 'bar', object: 'model', status: true },
  ])
})

it.each([
  ['embedding', ['bge-m3']],
  ['ocr', ['glm-4.6v']],
  ['bookkeeping', ['gpt-4', 'glm-4.6v']],
  ['all', ['gpt-4', 'glm-4.6v', 'bge-m3', 'flux']],
] as const)('offers for %s what can do it', (task, ids) => {
  const models = ['gpt-4', 'glm-4.6v', 'bge-m3', 'flux'].map((id) => ({ id }))
  expect(filterModelsForTask(models, task).map(({ id }) => id)).toEqual(ids)
})

// One range serves both formatters: 1536 stays exact as a price, yet rounds from 1.5 to 2K as a
// length.
it.each([
  [undefined, '价格未知', '未知'],
  [[], '价格未知', '未知'],
  [[0, 0], '免费', '0'],
  [[2, 2], '¥2/M tokens', '2'],
  [[0.5, 2], '¥0.5-¥2/M tokens', '0.5-2'],
  [[1536, 1536], '¥1536/M tokens', '2K'],
  [[8192, 1048576], '¥8192-¥1048576/M tokens', '8K-1.0M'],
] as const)('writes %j as a price and as a length', (range, price, length) => {
  expect([formatModelPrice(range), formatContextLength(range)]).toEqual([price, length])
})

it('calls free only what is known to cost nothing', () => {
  const free = [0, 0] as const
  expect(isFreeModel({ price: { input_price_range: free, output_price_range: free } })).toBe(true)
  expect(isFreeModel({ price: { input_price_range: free, output_price_range: [0, 1] } })).toBe(false)
  // An unknown output price doesn't count as zero.
  expect(isFreeModel({ price: { input_price_range: free } })).toBe(false)
  expect(isFreeModel({})).toBe(false)
})
