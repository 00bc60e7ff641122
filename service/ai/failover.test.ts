/*
 * Checks who answers a question when several providers are set up, what is sent to them and which
 * figures result. Two local providers play the outside world: a test gives each a behaviour, sets
 * up connections through the console's own routes, asks, and then looks at what the providers
 * received, what was recorded as calls and what the console reports. House and providers are
 * shared by all tests, so tables, behaviours and the patience are put back around each one.
 */
import type { ServerResponse } from 'node:http'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AITaskType } from '#domain/ai/api.ts'
import type { Db } from '../core/database/database.ts'
import { type Caller, openHouse } from '../testing/house.ts'
import { type Behaviour, event, openProvider, word } from '../testing/provider.ts'
import { patience } from './asking/first-to-answer.ts'
import { askModel, embedTexts } from './model.ts'

const [first, second] = [await openProvider(), await openProvider()]
const house = await openHouse()
const operator = await house.operator()
const company = await house.owner()

/**
 * Entries go through the real route, so their order in the chain is the order of these calls. The
 * answer's body serves as the message when the status is wrong.
 */
const add = async (provider: { url: string }, more: object = {}, task: AITaskType = 'bookkeeping') => {
  const body = { task_type: task, provider: 'custom', model: 'm1', base_url: provider.url, api_key_encrypted: 'k1' }
  const added = await house.request('POST /api/admin/ai-config/failover-chain', operator, { ...body, ...more })
  expect(added.status, JSON.stringify(added.body)).toBe(200)
  return added.body
}
/**
 * Works as the given user in the given company, which is why the recorded calls carry the id of
 * that user.
 */
const transactFor =
  ({ id, workspaceId }: Caller) =>
  <T>(work: (db: Db) => Promise<T>) =>
    house.database.transact({ userId: id, workspaceId, now: house.clock.now }, work)
const ask = (text = '工资 8,000.00 元', task: AITaskType = 'bookkeeping') =>
  askModel(house.service.settings, transactFor(company), { task, instructions: '只看资料', text })
/**
 * Sorted by model and not by time, so tests name their models in the order they expect.
 */
const tries = async () =>
  (await house.superuser.query('select model, outcome, user_id from ai_calls order by model')).rows
const figures = async (caller = operator) => (await house.request('GET /api/admin/ai-cache-stats', caller)).body

/**
 * A copy, since tests change the limits on the shared object itself.
 */
const usual = { ...patience }
const logged: string[] = []
beforeEach(async () => {
  // The settings go too, because the moment of the last reset is stored there and would cut off
  // the calls of a later test.
  await house.superuser.query('truncate ai_providers, ai_keys, ai_calls, ai_hours, prompt_modules, system_settings')
  // Object.assign returns the provider itself, so one line sets its behaviour and empties its list
  // of questions in place.
  Object.assign(first, { behaviour: '一' }).asked.length = 0
  Object.assign(second, { behaviour: '二' }).asked.length = 0
  logged.length = 0
  // Keeps the expected errors off the screen and collects them, so that a test can look for an
  // entry's id in them.
  vi.spyOn(console, 'error').mockImplementation((line) => void logged.push(line))
})
afterEach(() => Object.assign(patience, usual))

/**
 * The response stays open without a byte, so only the limit on silence can end the wait.
 */
const neverAnswers = () => {}
/**
 * The status is 200 here; the failure shows only in an event of the stream.
 */
const insideAnAnswer = (response: ServerResponse) =>
  response.setHeader('content-type', 'text/event-stream').end(event({ error: { message: 'insufficient balance' } }))

it.each<[string, Behaviour]>([
  ['has a wrong key', 401],
  ['is out of money', 402],
  ['says so only inside its answer', insideAnAnswer],
  ['says so in place of an answer', { base_resp: { status_code: 1008 } }],
  ['is too busy', 429],
  ['is broken', 503],
  ['breaks the line', (response) => response.destroy()],
  ['sends us elsewhere', (response) => response.writeHead(302, { location: second.url }).end()],
  ['is silent', neverAnswers],
  ['is silent once it has begun', (response) => response.writeHead(200).flushHeaders()],
])('lets the next provider answer when the first %s, and names who did', async (_, behaviour) => {
  // Milliseconds; short, so that the two silent cases are over quickly.
  patience.silence = 150
  first.behaviour = behaviour
  const { id } = await add(first, { model: 'm1' })
  await add(second, { model: 'm2', api_key_encrypted: 'k2' })
  expect(await ask()).toBe('二')
  // Each provider is asked once and with its own key. In the case of the redirect this also shows
  // that it is not followed: otherwise the second would have seen k1.
  expect([first.asked, second.asked].map((asked) => asked.map(({ key }) => key))).toEqual([['k1'], ['k2']])
  expect(await tries()).toEqual([
    { model: 'm1', outcome: 'failed', user_id: company.id },
    { model: 'm2', outcome: 'answered', user_id: company.id },
  ])
  // The failed try counts as a request as well as a failure, and the answer is credited to the
  // standby.
  expect((await figures()).answered_by).toMatchObject([
    { model: 'm1', is_standby: false, requests: 1, failures: 1 },
    { model: 'm2', is_standby: true, requests: 1, failures: 0 },
  ])
  // The log names the failed entry by its id, so an operator can find it.
  expect(logged.join()).toContain(id)
})

it('never lets anybody take over once a word is out', async () => {
  // One word gets through and the line breaks 20 milliseconds later.
  first.behaviour = (response) => {
    response.writeHead(200, { 'content-type': 'text/event-stream' }).write(word('余额为'))
    setTimeout(() => response.destroy(), 20)
  }
  await add(first)
  await add(second)
  await expect(ask()).rejects.toMatchObject({ status: 503 })
  // A second provider would start its own answer after the beginning of another, so the question
  // fails instead.
  expect(second.asked).toEqual([])
  expect(await tries()).toMatchObject([{ outcome: 'failed' }])
})

it('waits for whoever shows signs of life, and for the last one in any case', async () => {
  // Six signs 300 milliseconds apart take 1800 in all, longer than the limit, while each pause is
  // shorter. The first provider can only succeed if every sign starts the wait anew.
  patience.silence = 1500
  const slowly = (response: ServerResponse) => {
    response.setHeader('content-type', 'text/event-stream')
    let signs = 0
    const timer = setInterval(() => {
      // A line that begins with a colon is a comment in an event stream: it carries no word, yet
      // proves that somebody is there.
      response.write(': thinking\n\n')
      if (++signs < 6) return
      clearInterval(timer)
      response.end(word('想好了') + event('[DONE]'))
    }, 300)
  }
  first.behaviour = slowly
  await add(first)
  await add(second)
  expect(await ask()).toBe('想好了')
  // The second provider stays silent for 300 milliseconds against a limit of 50. Since the first
  // has failed and nobody is left after it, it is waited for all the same.
  patience.silence = 50
  first.behaviour = 503
  second.behaviour = (response) => {
    response.setHeader('content-type', 'text/event-stream')
    setTimeout(() => response.end(word('也想好了')), 300)
  }
  expect(await ask()).toBe('也想好了')
})

// Each step adds a source that outranks the one that answered before, so the model's name tells
// which source was taken.
it('takes the chain of the task, else its configuration, else those for all tasks, else the server’s own', async () => {
  const server = { ...house.service.settings, AI_URL: first.url, AI_MODELS: ['own'] }
  const answering = async (task: AITaskType = 'ocr') => {
    // Emptied before each question, so that the first entry is the one just asked.
    first.asked.length = 0
    await askModel(server, transactFor(company), { task, instructions: '', text: '' })
    return first.asked[0]?.body.model
  }
  const save = (task_type: AITaskType, model: string) =>
    house.request('POST /api/admin/ai-config/global', operator, {
      task_type,
      model,
      provider: 'custom',
      base_url: first.url,
      api_key_encrypted: 'k1',
    })
  expect(await answering()).toBe('own')
  await save('all', 'for all')
  expect(await answering()).toBe('for all')
  await add(first, { model: 'chain for all' }, 'all')
  expect(await answering()).toBe('chain for all')
  // A configuration for the task itself outranks even a chain for all tasks.
  await save('ocr', 'for ocr')
  expect(await answering()).toBe('for ocr')
  const { id } = await add(first, { model: 'chain for ocr' }, 'ocr')
  expect(await answering()).toBe('chain for ocr')
  // With its only entry switched off, the chain of the task counts as absent and the configuration
  // takes over again.
  await house.request(`PATCH /api/admin/ai-config/${id}`, operator, { is_active: false })
  expect(await answering()).toBe('for ocr')
  // This task has nothing of its own and so still falls to the chain for all.
  expect(await answering('bookkeeping')).toBe('chain for all')
})

it('lets a company choose the model of the first provider, while that is allowed', async () => {
  const allow = (allowed_models: string[]) =>
    house.request('POST /api/admin/ai-config/allowed-models', operator, {
      allowed_models,
      allow_workspace_model_override: true,
    })
  await add(first)
  await add(second, { model: 'm2' })
  await allow(['m1', 'mine'])
  const choice = { task_type: 'bookkeeping', model: 'mine' }
  expect((await house.request('PUT /api/ai-configurations/override-model', company, choice)).status).toBe(200)
  await ask()
  first.behaviour = 503
  await ask()
  await allow(['m1'])
  await ask()
  // Three questions reach the first provider: two with the company's choice, the third with the
  // entry's own model once the choice is no longer allowed. The second is asked twice, after the
  // two failures, and keeps m2: the choice never applies to a standby.
  expect(first.asked.map(({ body }) => body.model)).toEqual(['mine', 'mine', 'm1'])
  expect(second.asked.map(({ body }) => body.model)).toEqual(['m2', 'm2'])
  // The choice is still stored after it was disallowed, but is reported as inactive.
  const { body } = await house.request('GET /api/admin/ai-config?is_global=false', operator)
  expect(body).toMatchObject({ total: 1, data: [{ workspace_name: '测试公司', model: 'mine', is_active: false }] })
})

// Vectors of different models cannot be compared with each other, so a standby with another model
// is no substitute.
it('takes vectors of one model only, whoever offers it', async () => {
  const vectors = { data: [{ index: 0, embedding: [1, 2] }] }
  Object.assign(first, { behaviour: 503 })
  Object.assign(second, { behaviour: vectors })
  const embed = () => embedTexts(house.service.settings, transactFor(company), 'e1', ['工资'])
  await add(first, { model: 'e1' }, 'embedding')
  await add(second, { model: 'e2' }, 'embedding')
  await expect(embed()).rejects.toMatchObject({ status: 503 })
  // The second provider would have answered, but its entry offers e2 and so it is not even asked.
  expect(second.asked).toEqual([])
  // The same provider now has an entry for e1 as well and may take over.
  await add(second, { model: 'e1' }, 'embedding')
  expect(await embed()).toEqual([[1, 2]])
})

// Of the five modules a and b are core, c matches a word of the question, d does not and e is
// switched off.
it('adds what operators say to its own instructions: core modules always, others by their words', async () => {
  const module = { category: 'tax', keywords: [], priority: 50, is_core: false, is_active: true }
  for (const more of [
    { name: 'a', content: '后说', is_core: true, priority: 10 },
    { name: 'b', content: '先说', is_core: true, priority: 90 },
    { name: 'c', content: '谈工资', keywords: ['社保', '工资'] },
    { name: 'd', content: '谈发票', keywords: ['发票'] },
    { name: 'e', content: '停用', is_core: true, is_active: false },
  ]) {
    expect((await house.request('POST /api/prompt-modules', operator, { ...module, ...more })).status).toBe(200)
  }
  await house.request('POST /api/admin/ai-config/global', operator, {
    task_type: 'bookkeeping',
    provider: 'custom',
    model: 'm1',
    base_url: first.url,
    api_key_encrypted: 'k1',
    system_prompt: '用敬语',
    temperature: 0,
  })
  await ask()
  // The task's own instructions come first, then the configuration's prompt, then the modules by
  // falling priority: b with 90, c with 50, a with 10. The temperature of 0 must arrive and not be
  // dropped as if unset.
  expect(first.asked[0]?.body).toMatchObject({
    temperature: 0,
    messages: [
      { role: 'system', content: ['只看资料', '用敬语', '先说', '谈工资', '后说'].join('\n\n') },
      { role: 'user', content: '工资 8,000.00 元' },
    ],
  })
})

it('tells how much of what models read they had read before', async () => {
  await add(first)
  const spend = async (input: number, cached: number) => {
    // The cached tokens are a part of the prompt tokens, not an addition to them.
    const usage = { prompt_tokens: input, completion_tokens: 10, prompt_tokens_details: { cached_tokens: cached } }
    first.behaviour = { choices: [{ message: { content: '好' } }], usage }
    expect(await ask()).toBe('好')
  }
  await spend(1000, 800)
  await spend(2000, 0)
  await spend(1000, 600)
  // Two of three questions had cached tokens, which gives 66.7. Of 4000 tokens read 1400 were
  // cached, so 35.0%; per question that is 466.7, rounded to 467, and 1333. With 3 times 10
  // written the total is 4030.
  expect(await figures()).toMatchObject({
    realtime: { cache_hits: 2, total_requests: 3, avg_hit_rate_pct: 66.7 },
    prompt_cache: { hit_rate: '35.0%', total_requests: 3, avg_cache_read_tokens: 467, avg_input_tokens: 1333 },
    token_usage: {
      total_tokens: 4030,
      total_input_tokens: 4000,
      total_output_tokens: 30,
      total_cache_read_tokens: 1400,
    },
    cost_projection: { status: 'not_available' },
  })
  // Two hours on, the calls have left the last hour but still count in the month.
  house.later(2 * 3_600_000)
  const later = await figures(await house.operator('ai:read'))
  expect(later).toMatchObject({ realtime: { total_requests: 0 }, prompt_cache: { total_requests: 3 } })
  // Back to within an hour of the calls, so that the 0 below comes from the reset and not from
  // their age.
  house.later(-2 * 3_600_000)
  expect((await house.request('POST /api/admin/ai-cache-stats/reset', operator)).status).toBe(200)
  expect(await figures()).toMatchObject({ realtime: { total_requests: 0 }, prompt_cache: { hit_rate: '0.0%' } })
})

it('empties the kept answers of all companies, and tells how often one was still known', async () => {
  await add(first)
  // Answers are kept only for a company that wishes it, so the setting comes before the first
  // question.
  const wish = { response_cache_enabled: true }
  expect((await house.request('PATCH /api/workspace-learning/settings', company, wish)).status).toBe(200)
  // The same question four times: the first goes to the provider and is a miss, the other three
  // are hits, hence 75.0%.
  for (let times = 0; times < 4; times++) await ask()
  expect(first.asked).toHaveLength(1)
  expect((await figures()).redis_cache).toEqual({ hit_rate: '75.0%', total_requests: 4, hits: 3, misses: 1 })
  const { body } = await house.request('POST /api/admin/ai-cache-stats/clear', operator)
  // Four questions but one kept answer, since they were all the same.
  expect(body).toEqual({ cleared_count: 1 })
  await ask()
  // The provider is asked a second time, which shows that the answer was really gone.
  expect(first.asked).toHaveLength(2)
})
