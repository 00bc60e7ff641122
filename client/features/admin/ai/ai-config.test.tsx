/*
 * Drives the AI configuration page as an operator would, against a fake service, and checks both
 * what appears and what is sent. `open` renders the page and returns helpers that press things by
 * their accessible name and gather the bodies sent to a route. Answers are functions, so a test
 * whose data changes keeps it in a variable and replies with its present value. Expected saves
 * carry `seen`, the record as the page had loaded it, next to the new values.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { TabContextProvider } from '#client/shell/tabs/tab-context.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import AIConfigPage from './ai-config-page.tsx'

// Vitest takes a function returned from `beforeEach` for a cleanup, and a spy is a function, hence
// the `void`. The mock keeps failures that are provoked on purpose out of the output.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * Makes a new object at each call. Bodies are therefore compared by value, and a test that needs
 * identity has to hold on to one.
 */
const entry = (more: object = {}) => ({
  id: 'e1',
  task_type: 'bookkeeping',
  provider: 'deepseek',
  model: 'deepseek-chat',
  base_url: 'https://api.deepseek.com',
  api_key_encrypted: 'key:1',
  temperature: 0.2,
  max_tokens: 4096,
  is_active: true,
  ...more,
})
const base = '/api/admin/ai-config'

type Answers = Parameters<typeof serve>[0]
/**
 * `answers` is spread last, so a test replaces a default by naming the same route.
 */
function open(answers: Answers = {}) {
  const sent = serve({
    [`GET ${base}/global`]: () => json([entry({ id: 'c1' })]),
    [`GET ${base}/failover-chain`]: () => json([]),
    // No model list served in these tests has 'gone', which lets a test see that saving keeps it
    // all the same.
    [`GET ${base}/allowed-models`]: () =>
      json({ allowed_models: ['gone'], allowed_embedding_models: [], allow_workspace_model_override: false }),
    ...answers,
  })
  const { user } = openScreen(
    <OperatorContext value={{ isSuper: true, codes: [] }}>
      <TabContextProvider value={{ tabId: 'console' }}>
        <AIConfigPage />
      </TabContextProvider>
      <Toaster />
    </OperatorContext>,
  )
  // Waits for the element before the click, so steps can follow one another without waits of their
  // own. A string has to be the whole accessible name, a pattern may match a part.
  const press = async (name: string | RegExp, role = 'button') => user.click(await screen.findByRole(role, { name }))
  const bodiesOf = (route: string) =>
    sent.filter(({ method, path }) => `${method} ${path}` === route).map(({ body }: SentRequest) => body)
  return { user, press, sent, bodiesOf }
}
const field = (name: string) => screen.findByLabelText<HTMLInputElement>(name)

it('offers no form that could write over a configuration which has not come', async () => {
  open({ [`GET ${base}/global`]: () => json({ code: 'FORBIDDEN_HERE', message: '无法读取' }, 422) })
  // The failure has to be awaited first. `queryByRole` looks only once, and before the answer a
  // missing button would prove nothing.
  expect(await screen.findByText(/加载失败/)).toBeTruthy()
  expect(screen.queryByRole('button', { name: '保存主配置' })).toBeNull()
})

it('saves what was typed over what is stored, and shows it at once', async () => {
  const { user, press, bodiesOf } = open({
    // Lays the sent body over the stored entry, so the page gets back what it has just sent.
    [`POST ${base}/global`]: ({ body }) => json({ ...entry({ id: 'c1' }), ...(body as object) }),
  })
  await user.clear(await field('模型'))
  // Refused in the page: the single body expected at the end belongs to the second save.
  await press('保存主配置')
  expect(await screen.findByText('请先填写或选择模型')).toBeTruthy()
  await user.type(await field('模型'), 'deepseek-reasoner')
  await user.clear(await field('温度'))
  // Zero is falsy, yet has to arrive as the number 0 and not fall back to the stored 0.2.
  await user.type(await field('温度'), '0')
  await press('保存主配置')
  expect(await screen.findByText('主配置已保存')).toBeTruthy()
  // The id is not sent among the new values, where `task_type` tells which configuration is meant.
  // It appears only within `seen`.
  const { id: _, ...stored } = entry()
  expect(bodiesOf(`POST ${base}/global`)).toEqual([
    { ...stored, model: 'deepseek-reasoner', temperature: 0, seen: entry({ id: 'c1' }) },
  ])
})

it('shows what another operator has saved meanwhile before it takes the place of that', async () => {
  const theirs = entry({ model: 'deepseek-reasoner', temperature: 0.5 })
  let stored = entry()
  const { user, press, bodiesOf } = open({
    [`GET ${base}/global`]: () => json([stored]),
    // The first save finds that another operator was quicker and gets a 409; from then on `stored`
    // is `theirs`, so the second goes through. The identity check works because `theirs` is one
    // held object.
    [`POST ${base}/global`]: ({ body }) => {
      if (stored === theirs) return json(body)
      stored = theirs
      return json({ code: 'CHANGED_MEANWHILE', message: '该配置刚被其他人修改' }, 409)
    },
  })
  await user.clear(await field('温度'))
  await user.type(await field('温度'), '1')
  await press('保存主配置')
  expect(await screen.findByText('其他人已保存的内容：0.5')).toBeTruthy()
  // The model wasn't touched here, so it takes the other's value. The typed temperature 1 stays,
  // with their 0.5 told beside it.
  expect((await field('模型')).value).toBe(theirs.model)
  await press('保存主配置')
  expect(await screen.findByText('主配置已保存')).toBeTruthy()
  // The second save names `theirs` as seen, for the operator has been shown it by now.
  expect(bodiesOf(`POST ${base}/global`).at(-1)).toMatchObject({ model: theirs.model, temperature: 1, seen: theirs })
})

it('empties the key for another provider, and sends no address that nobody has chosen', async () => {
  const { user, press, bodiesOf } = open({
    [`POST ${base}/global`]: () => json({ code: 'AI_KEY_MISSING', message: '请填写该服务商的 API Key' }, 422),
  })
  await press(/^Moonshot/)
  expect((await field('API Key')).value).toBe('')
  expect((await field('接口地址')).value).toBe('https://api.moonshot.cn/v1')
  // The refusal must leave the form as it is, with the address the provider brought along.
  await press('保存主配置')
  expect(await screen.findByText(/请填写该服务商的 API Key/)).toBeTruthy()
  expect((await field('接口地址')).value).toBe('https://api.moonshot.cn/v1')

  // A custom service starts from the address on show, while ZuZezu clears it.
  await press(/^自定义/)
  expect((await field('接口地址')).value).toBe('https://api.moonshot.cn/v1')
  await press(/^ZuZezu/)
  expect((await field('接口地址')).value).toBe('')

  // No configuration is stored for this task, so its form starts from defaults once the edits are
  // given up.
  await press('合同审查')
  await press('放弃更改')
  expect((await field('接口地址')).value).toBe('')
  await user.type(await field('模型'), 'm1')
  await press('保存主配置')
  await vi.waitFor(() => expect(bodiesOf(`POST ${base}/global`)).toHaveLength(2))
  // Neither body may hold a blank in place of a missing value: the first leaves the key out, the
  // second the address as well. With nothing stored for the task, `seen` is an empty object.
  const [moonshot, fresh] = bodiesOf(`POST ${base}/global`)
  expect(moonshot).not.toHaveProperty('api_key_encrypted')
  expect(fresh).toEqual({
    task_type: 'contract_review',
    provider: 'zuzezu',
    model: 'm1',
    temperature: 0.2,
    max_tokens: 8192,
    is_active: true,
    seen: {},
  })
})

it('asks before another task or tab drops what was typed', async () => {
  const { user, press } = open()
  await user.type(await field('系统提示词（可选）'), '用敬语')
  // Changing the tab and changing the task are two separate guards. Staying has to keep the text
  // both times; only giving it up lets the last switch through.
  await press('AI 监控', 'tab')
  await press('继续编辑')
  await press('OCR 识别')
  await press('继续编辑')
  expect((await field('系统提示词（可选）')).value).toBe('用敬语')
  await press('工作区配置', 'tab')
  await press('放弃更改')
  expect(await screen.findByText('按工作区覆盖默认模型')).toBeTruthy()
})

it('tells of a connection only as long as it is the one that was tested', async () => {
  const { user, press, bodiesOf } = open({
    [`POST ${base}/test`]: () => json({ success: true }),
    [`POST ${base}/balance`]: () => json({ code: 'AI_KEY_MISSING', message: '请填写该服务商的 API Key' }, 422),
  })
  await press('连通性测试')
  expect(await screen.findByText('连接正常')).toBeTruthy()
  await press('查询余额')
  expect(await screen.findByText('请填写该服务商的 API Key')).toBeTruthy()
  const account = { base_url: 'https://api.deepseek.com', api_key: 'key:1' }
  expect(bodiesOf(`POST ${base}/balance`)).toEqual([account])
  expect(bodiesOf(`POST ${base}/test`)).toMatchObject([{ ...account, task_type: 'bookkeeping', provider: 'deepseek' }])
  // The model becomes 'deepseek-chat2', which nobody has tested. The balance message goes as well,
  // though its request names no model.
  await user.type(await field('模型'), '2')
  expect(screen.queryByText('连接正常')).toBeNull()
  expect(screen.queryByText('请填写该服务商的 API Key')).toBeNull()
})

it('reads models when they are looked for, with a key that was just typed', async () => {
  const models = () => json({ data: [{ id: 'bge-m3' }, { id: 'glm-4.6v' }, { id: 'kimi-k2' }] })
  // Both routes give the same list, so only the recorded requests tell them apart. One POST is
  // expected, for the typed key; the first browsing must not cause another.
  const { user, press, sent, bodiesOf } = open({ [`GET ${base}/models`]: models, [`POST ${base}/models`]: models })
  await user.type(await field('接口地址'), '/v1')
  // Typing an address must not ask for models at each key; the list is read when it is opened.
  expect(pathsOf(sent).some((path) => path.includes('/models'))).toBe(false)
  await press('浏览模型列表')
  await press('kimi-k2', 'option')
  expect((await field('模型')).value).toBe('kimi-k2')
  await user.clear(await field('API Key'))
  await user.type(await field('API Key'), 'sk-new')
  await press('浏览模型列表')
  expect(await screen.findByRole('option', { name: 'glm-4.6v' })).toBeTruthy()
  // The service lists 'bge-m3' too, but this picker leaves it out.
  expect(screen.queryByRole('option', { name: 'bge-m3' })).toBeNull()
  // A name that the list doesn't have is taken as typed on Enter.
  await user.keyboard('my-own{Enter}')
  expect((await field('模型')).value).toBe('my-own')
  expect(bodiesOf(`POST ${base}/models`)).toEqual([{ base_url: 'https://api.deepseek.com/v1', api_key: 'sk-new' }])
})

it('adds the connection to the chain once, and moves, switches and edits its entries', async () => {
  const second = entry({ id: 'e2', provider: 'old-one', model: 'm2', api_key_encrypted: '', is_active: false })
  // Replaced by the answers below, so a chain that is read again shows what the change has done.
  let chain = [entry(), second]
  const { user, press, bodiesOf } = open({
    [`GET ${base}/failover-chain`]: () => json(chain),
    [`PATCH ${base}/failover-chain/reorder`]: () => {
      chain = [second, entry()]
      return json(chain)
    },
    [`PATCH ${base}/e2`]: ({ body }) => {
      chain = chain.map((one) => (one.id === 'e2' ? { ...one, ...(body as object) } : one))
      return json(chain.find(({ id }) => id === 'e2'))
    },
  })
  await screen.findByText('old-one')
  await press('将当前配置添加到链')
  // The stored configuration differs from the first entry in its id alone. That counts as the
  // same, and the message tells its place.
  expect(await screen.findByText(/链中已有相同的 deepseek-chat（#1）/)).toBeTruthy()
  await press('上移 m2')
  expect(bodiesOf(`PATCH ${base}/failover-chain/reorder`)).toEqual([
    { task_type: 'bookkeeping', ordered_ids: ['e2', 'e1'], seen: { ordered_ids: ['e1', 'e2'] } },
  ])
  // The first entry has become the second, so it can now be moved up.
  expect(await screen.findByRole('button', { name: '上移 deepseek-chat' })).toHaveProperty('disabled', false)
  await press('点击启用 m2')
  expect(await screen.findByRole('button', { name: '点击禁用 m2' })).toBeTruthy()

  await press('编辑 m2')
  await press('测试连通')
  // The entry has no key and its provider needs one, so the editor answers by itself. No test
  // route is served here.
  expect(await screen.findByText('此条目未配置 API Key')).toBeTruthy()
  // The main form has a field called 模型 as well, so the search is narrowed to the form around the
  // test button.
  const editor = within(screen.getByRole('button', { name: '测试连通' }).closest('form') as HTMLElement)
  await user.type(editor.getByLabelText('模型'), '-large')
  await press('保存')
  expect(await screen.findByText('条目已更新')).toBeTruthy()
  // Switching the entry on went to this route too, hence the last body. `seen` has it active
  // already, and no key is sent as none was typed.
  expect(bodiesOf(`PATCH ${base}/e2`).at(-1)).toEqual({
    model: 'm2-large',
    base_url: 'https://api.deepseek.com',
    seen: { ...second, is_active: true },
  })
})

it('keeps what was typed in an entry while the chain of another task is looked at', async () => {
  const { user, press } = open({
    // The task stands at the end of the query, so only bookkeeping has an entry and the other task
    // shows an empty chain.
    [`GET ${base}/failover-chain`]: ({ path }) => json(path.endsWith('=bookkeeping') ? [entry()] : []),
  })
  await press('编辑 deepseek-chat')
  // Looked up anew at each call, because the form found earlier may be gone after the change of
  // task.
  const editor = () => within(screen.getByRole('button', { name: '测试连通' }).closest('form') as HTMLElement)
  await user.type(editor().getByLabelText('模型'), '-large')
  await press('OCR 识别')
  expect(await screen.findByText(/故障转移链为空/)).toBeTruthy()
  await press(/智能记账/)
  // `ChainEntryEditor` gets its edits from its parent, so they can outlast the form itself.
  expect(editor().getByLabelText('模型')).toHaveProperty('value', 'deepseek-chat-large')
})

it('adds a service of one’s own to the chain, which needs no key', async () => {
  const own = { provider: 'custom', api_key_encrypted: '', config_options: { auth_mode: 'none' } }
  let chain: object[] = []
  const { press, bodiesOf } = open({
    [`GET ${base}/global`]: () => json([entry({ id: 'c1', ...own })]),
    [`GET ${base}/failover-chain`]: () => json(chain),
    [`POST ${base}/failover-chain`]: () => {
      chain = [entry(own)]
      return json(entry(own))
    },
    [`POST ${base}/test`]: () => json({ success: true }),
  })
  await press('将当前配置添加到链')
  expect(await screen.findByText('无需认证')).toBeTruthy()
  const [added] = bodiesOf(`POST ${base}/failover-chain`)
  expect(added).toMatchObject({ provider: 'custom', config_options: { auth_mode: 'none' } })
  // A service without authentication must not be sent with a blank key, which could read as a key
  // to store.
  expect(added).not.toHaveProperty('api_key_encrypted')
  await press('编辑 deepseek-chat')
  await press('测试连通')
  expect(await screen.findByText('正常')).toBeTruthy()
  // `auth_mode` and `provider` go along to tell that the blank key is meant. Without them the
  // editor's request would name neither.
  expect(bodiesOf(`POST ${base}/test`)).toMatchObject([{ provider: 'custom', auth_mode: 'none', api_key: '' }])
})

it('lets operators choose what companies may use, and keeps what the provider no longer lists', async () => {
  // Free takes both ranges at zero. 'bge-m3' has only the input range, so 免费 is expected once.
  const free = { input_price_range: [0, 0], output_price_range: [0, 0] }
  const { user, press, bodiesOf } = open({
    [`GET ${base}/balance`]: () => json({ code: 'AI_PROVIDER_REFUSED', message: 'API Key 无效' }, 422),
    [`GET ${base}/models`]: () =>
      json({
        data: [
          { id: 'Qwen-Plus', status: true, price: free },
          { id: 'bge-m3', status: true, price: { input_price_range: [0, 0] } },
          { id: 'hidden', status: false },
        ],
      }),
    [`POST ${base}/allowed-models`]: ({ body }) => json(body),
  })
  await press('模型管理', 'tab')
  expect(await screen.findByText(/无法读取平台账户余额/)).toBeTruthy()
  await press('Qwen-Plus', 'checkbox')
  await press('bge-m3', 'checkbox')
  expect(screen.getAllByText('免费')).toHaveLength(1)
  expect(screen.queryByText('hidden')).toBeNull()
  // The search finds Qwen by its Chinese vendor name and hides 'bge-m3'. Saving still counts the
  // hidden choice: 'gone' and 'Qwen-Plus' for chat, 'bge-m3' for embedding.
  await user.type(screen.getByPlaceholderText('搜索模型或厂商...'), '通义')
  expect(screen.queryByText('bge-m3')).toBeNull()
  await press('保存选择')
  expect(await screen.findByText('模型选择已保存: 2 个对话模型 + 1 个嵌入模型')).toBeTruthy()
  expect(bodiesOf(`POST ${base}/allowed-models`)).toEqual([
    {
      allowed_models: ['gone', 'Qwen-Plus'],
      allowed_embedding_models: ['bge-m3'],
      allow_workspace_model_override: false,
      seen: { allowed_models: ['gone'], allowed_embedding_models: [], allow_workspace_model_override: false },
    },
  ])
})

it('splits keywords at commas, and leaves an emptied description out', async () => {
  const module = {
    id: 'p1',
    name: '增值税',
    category: 'tax',
    content: '核对税率',
    description: '旧',
    keywords: ['税', '发票'],
    priority: 50,
    is_core: false,
    is_active: true,
  }
  const { user, press, bodiesOf } = open({
    'GET /api/prompt-modules': () => json([module]),
    'PUT /api/prompt-modules/p1': () => json(module),
  })
  await press('Prompt 模板', 'tab')
  await press(/^编辑 增值税/)
  await user.clear(await screen.findByLabelText('描述'))
  await user.type(screen.getByLabelText('关键词（逗号分隔）'), ',, 专票，普票')
  await press('保存')
  expect(await screen.findByText('模板已更新')).toBeTruthy()
  // The emptied description is left out of the new values instead of being sent blank; `seen`
  // still has the old one.
  const { id: _, description: __, ...kept } = module
  // Only the ASCII comma splits. ',, 专票，普票' adds a single keyword: the empty pieces are dropped,
  // the space is trimmed, and the full-width comma stays inside.
  expect(bodiesOf('PUT /api/prompt-modules/p1')).toEqual([
    { ...kept, keywords: ['税', '发票', '专票，普票'], seen: module },
  ])
})

/**
 * The token counts sit at the edges of the short forms: 1,234,567 reads 1.2M, while 999,999 is
 * still below a million and rounds to 1000.0K.
 */
const figures = (hit_rate: string) => ({
  realtime: { avg_hit_rate_pct: 66.7, cache_hits: 2, total_requests: 3, last_updated: '' },
  prompt_cache: { hit_rate, total_requests: 3, avg_cache_read_tokens: 467, avg_input_tokens: 1333 },
  redis_cache: { hit_rate: '25.0%', total_requests: 4, hits: 1, misses: 3 },
  token_usage: {
    total_tokens: 1_234_567,
    total_input_tokens: 999_999,
    total_output_tokens: 10,
    total_cache_read_tokens: 0,
  },
  cost_projection: { status: 'not_available', provider: '', model: '', reason: '费率未登记' },
  cost_savings: {},
  answered_by: [],
})

// The edges belong to the lower grade: 70 is still 良好 and 70.1 is 优秀, 40 is still 待优化. A rate that
// is no number gets the lowest grade.
it.each([
  ['70%', '良好'],
  ['70.1%', '优秀'],
  ['40%', '待优化'],
  ['unknown', '待优化'],
])('calls a hit rate of %s %s', async (rate, grade) => {
  const { press } = open({ 'GET /api/admin/ai-cache-stats': () => json(figures(rate)) })
  await press('AI 监控', 'tab')
  expect(await screen.findByText(grade)).toBeTruthy()
  for (const text of ['2/3 请求命中', '1.2M', '输入 1000.0K', '主模型费率待登记', '费率未登记', /更新: — · /]) {
    expect(screen.getByText(text)).toBeTruthy()
  }
})
