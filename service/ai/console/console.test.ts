/*
 * Runs the AI administration routes against a test house and two local providers that record what
 * they are asked. The tests follow the key above all: where it is sent, where it shows up, when it
 * is forgotten and who hears of a new one. Others cover the failover chain, saving against
 * changing, the wording of failures, balances, model lists and costs. House and providers are
 * shared, so the tables, the recorded requests and the behaviours are reset before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { openProvider } from '../../testing/provider.ts'
import { costsOf } from './costs.ts'

/**
 * One stands for the address a key was entered for, the other for an address that must not receive
 * it. Each has a behaviour to set and a list of the requests it got.
 */
const [own, stranger] = [await openProvider(), await openProvider()]
const house = await openHouse()
const operator = await house.operator()
const secret = 'sk-4711-very-secret'

/**
 * Gathers the answers and the console output, so that one search can show whether the key came out
 * anywhere.
 */
const said: string[] = []

const ask = async (route: string, body?: object) => {
  // Replaces just the first space: 'POST /global' becomes 'POST /api/admin/ai-config/global'.
  const answer = await house.request(route.replace(' ', ' /api/admin/ai-config'), operator, body)
  said.push(JSON.stringify(answer.body))
  return answer
}
const connection = { task_type: 'bookkeeping', provider: 'custom', model: 'm1', base_url: own.url }
/**
 * Fields in more override the connection; one set to undefined vanishes from the JSON and so tests
 * an absent field.
 */
const save = (more: object = {}) => ask('POST /global', { ...connection, ...more })
const chain = async () => (await ask('GET /failover-chain?task_type=bookkeeping')).body

beforeEach(async () => {
  await house.superuser.query('truncate ai_providers, ai_keys')
  // Object.assign returns the provider itself, so the same statement also empties its list in
  // place.
  Object.assign(own, { behaviour: '好' }).asked.length = 0
  Object.assign(stranger, { behaviour: '好' }).asked.length = 0
  said.length = 0
  // Console output is caught rather than printed, so that a key in a log line would be found as
  // well.
  for (const way of ['error', 'log'] as const) {
    vi.spyOn(console, way).mockImplementation((...words) => void said.push(String(words)))
  }
})

it('sends a key to the origin that it was entered for and nowhere else, and tells it to nobody', async () => {
  const { body: saved } = await save({ api_key_encrypted: secret })
  // What comes back is a reference that begins with key:, not the key. The form sends it back
  // unchanged to mean the stored key, as the next request does for the same address.
  const form = saved.api_key_encrypted
  expect(form).toMatch(/^key:/)
  const { body: entry } = await ask('POST /failover-chain', { ...connection, api_key_encrypted: form })
  expect(entry.api_key_encrypted).toBe(form)

  const elsewhere = { ...connection, base_url: stranger.url }
  const missing = { success: false, error: '请填写该服务商的 API Key' }
  // The test route tells of the missing key in its result; the routes below refuse with 422 in the
  // same words.
  expect((await ask('POST /test', { ...elsewhere, api_key: form })).body).toEqual(missing)
  const account = { base_url: stranger.url, api_key: form }
  // The ways to name the other address: with the reference, without any key, by changing a row and
  // by asking for a balance or for models. None may reach it, which the empty list of requests
  // proves.
  const refused = [
    await save({ base_url: stranger.url }),
    await save({ base_url: stranger.url, api_key_encrypted: form }),
    await ask(`PATCH /${saved.id}`, { base_url: stranger.url }),
    await ask(`PATCH /${entry.id}`, { base_url: stranger.url, api_key_encrypted: form }),
    await ask('POST /failover-chain', { ...elsewhere, api_key_encrypted: form }),
    await ask('POST /balance', account),
    await ask('POST /models', account),
    await ask(`GET /models?base_url=${encodeURIComponent(stranger.url)}`),
  ]
  expect(refused.map(({ status, body }) => [status, body.message])).toEqual(refused.map(() => [422, missing.error]))
  expect(stranger.asked).toEqual([])

  expect((await ask('POST /test', { ...connection, api_key: form })).body).toEqual({ success: true })
  // Another path at the same origin keeps the key, as a key belongs to the origin and not to the
  // full address.
  expect((await ask(`PATCH /${entry.id}`, { base_url: `${own.url}/other` })).status).toBe(200)
  // A redirect to the other provider must end the test as a failure; following it would hand the
  // key on.
  own.behaviour = (response) => response.writeHead(307, { location: `${stranger.url}/chat/completions` }).end()
  expect((await ask('POST /test', { ...connection, api_key: form })).body.success).toBe(false)
  // A key with a line break in it is refused outright.
  expect((await ask('POST /test', { ...connection, api_key: `${secret}\n1` })).status).toBe(422)
  // A key pasted into a field that is stored and shown as plain text must be refused, or it would
  // be readable there.
  for (const field of ['model', 'system_prompt', 'base_url']) {
    expect((await save({ [field]: `${own.url}/${secret}` })).status, `pasted into ${field}`).toBe(422)
  }
  // Exactly two requests carried the key: the test that succeeded and the one that was redirected.
  // The refused ones never got as far as the provider.
  expect(own.asked.map(({ key }) => key)).toEqual([secret, secret])
  expect(stranger.asked).toEqual([])

  // Stored rows, the audit log and the remembered answers of repeated requests are searched too,
  // as the key may stand in none of them readably.
  for (const table of ['ai_keys', 'ai_providers', 'audit_logs', 'idempotency_keys']) {
    said.push(JSON.stringify((await house.superuser.query(`select * from ${table}`)).rows))
  }
  expect(said.join('\n')).not.toContain(secret)
})

it('forgets a key that nobody uses any more', async () => {
  await save({ api_key_encrypted: secret })
  await save({ api_key_encrypted: 'another' })
  // The second save replaced the key, and with it the only use of the first, so one row remains.
  expect((await house.superuser.query('select count(*)::int from ai_keys')).rows).toEqual([{ count: 1 }])
})

it('lets the first of the chain follow a save, unless another one has been moved there', async () => {
  await save({ api_key_encrypted: secret })
  const { body: main } = await ask('POST /failover-chain', { ...connection, api_key_encrypted: secret })
  // Configuration and first entry both had m1 at the same address, so the entry follows to m2 and
  // takes the temperature too.
  await save({ model: 'm2', temperature: 0.5 })
  expect(await chain()).toMatchObject([{ id: main.id, model: 'm2', temperature: 0.5 }])

  const standby = { ...connection, provider: 'deepseek', base_url: stranger.url, api_key_encrypted: 'standby' }
  const { body: other } = await ask('POST /failover-chain', standby)
  const order = (...ordered_ids: string[]) =>
    ask('PATCH /failover-chain/reorder', { task_type: 'bookkeeping', ordered_ids })
  // An order must name each entry exactly once. One that leaves an entry out, repeats one in place
  // of another or has one too many is refused.
  for (const wrong of [[main.id], [main.id, main.id], [main.id, other.id, main.id]]) {
    expect((await order(...wrong)).status).toBe(409)
  }
  expect((await order(other.id, main.id)).body.map(({ id }: { id: string }) => id)).toEqual([other.id, main.id])
  // The first entry now has another address than the configuration, so it keeps m1. The former
  // first isn't touched either and stays at m2, as only the first place is compared.
  await save({ model: 'm3' })
  expect(await chain()).toMatchObject([
    { id: other.id, model: 'm1', base_url: stranger.url, provider: 'deepseek' },
    { id: main.id, model: 'm2' },
  ])
  await ask(`DELETE /failover-chain/${other.id}`)
  expect(await chain()).toMatchObject([{ id: main.id }])
})

it('takes all of a save but an absent key, and of a change only what it names', async () => {
  await save({ api_key_encrypted: secret, system_prompt: '用敬语', temperature: 1 })
  // The second save names neither prompt nor key: the prompt is gone, while the key is still
  // there.
  const { body } = await save({})
  expect(body).not.toHaveProperty('system_prompt')
  expect(body.api_key_encrypted).toMatch(/^key:/)
  // A change of the prompt alone leaves the model and the active state as they were.
  await ask(`PATCH /${body.id}`, { system_prompt: '简短' })
  expect((await ask('GET /global')).body).toMatchObject([{ model: 'm1', system_prompt: '简短', is_active: true }])
  // A custom provider has no address to fall back on, so leaving it out is refused; the preset one
  // below fills in its own.
  expect((await save({ base_url: undefined })).status).toBe(422)
  const preset = await save({ provider: 'deepseek', base_url: undefined, api_key_encrypted: secret })
  expect(preset.body.base_url).toBe('https://api.deepseek.com')
})

it.each([
  [401, 'API Key 无效'],
  [402, '余额不足'],
  [404, '模型不存在'],
  [500, '暂时出现故障'],
])('tells in its own words why a provider refuses with %i', async (status, words) => {
  // A number as behaviour makes the provider answer with that status.
  own.behaviour = status
  const account = { base_url: own.url, api_key: secret }
  // The same failure reaches the operator in two ways: as a successful answer with success false
  // from the test, and as a 422 from the models route.
  const tested = await ask('POST /test', { ...account, model: 'm1', task_type: 'all' })
  expect(tested).toMatchObject({ status: 200, body: { success: false, error: expect.stringContaining(words) } })
  const models = await ask('POST /models', account)
  expect(models).toMatchObject({ status: 422, body: { message: expect.stringContaining(words) } })
  expect(said.join()).not.toContain('stranger')
})

it('asks the provider of the typed key for its balance and its models', async () => {
  const balance = (currency: string, total: string) => ({
    currency,
    total_balance: total,
    granted_balance: '1.5',
    topped_up_balance: '10',
  })
  // The dollar balance stands first to show that the yuan is picked by its currency and not by its
  // place. The amounts are text and come out as numbers.
  own.behaviour = { is_available: true, balance_infos: [balance('USD', '9'), balance('CNY', '11.50')] }
  const account = { base_url: own.url, api_key: secret }
  const { body } = await ask('POST /balance', account)
  expect(body).toEqual({ total_remain: 11.5, gift_remain: 1.5, recharge_remain: 10 })
  expect(own.asked).toMatchObject([{ path: '/user/balance', key: secret }])
  // A 404 here means that the provider has no balance to ask for, so the general words for a 404
  // don't appear.
  own.behaviour = 404
  expect(await ask('POST /balance', account)).toMatchObject({
    status: 422,
    body: { message: '余额查询不支持此供应商' },
  })

  // The output price has no readable form and is dropped without losing the model or its input
  // price; the second model has no status and gets true.
  const price = { input_price_range: [1, 2], output_price_range: 'soon' }
  own.behaviour = { data: [{ id: 'm1', object: 'model', price }, { id: 'm2' }] }
  // Gives the platform an account, which the models route without an address falls back on and
  // whose key the route with the address finds.
  await save({ task_type: 'all', api_key_encrypted: secret })
  const known = {
    data: [
      { id: 'm1', price: { input_price_range: [1, 2] } },
      { id: 'm2', status: true },
    ],
  }
  for (const route of ['GET /models', `GET /models?base_url=${encodeURIComponent(own.url)}`]) {
    expect(await ask(route)).toMatchObject({ status: 200, body: known })
  }
})

// The same clock serves the whole test, so the steps depend on their order: the price list is
// remembered for an hour.
it('tells in dollars what the main model would have cost by its list, or why it can not', async () => {
  const costs = async (rate?: number) => {
    const main = { provider: 'custom', model: 'm1', account: { address: own.url, key: secret } }
    const used = { input: 2_000_000, output: 500_000, asked: 10, kept: 5 }
    return costsOf({ ...main, temperature: 0, isStandby: false }, used, rate, house.clock.now)
  }
  own.behaviour = { data: [{ id: 'm1', price: { input_price_range: [1, 2] } }] }
  expect((await costs()).cost_projection.reason).toContain('CNY_PER_USD')
  // The list has an input price only, which isn't enough to reckon with.
  expect((await costs(8)).cost_projection.reason).toContain('没有 m1 的价格')
  own.behaviour = { data: [{ id: 'm1', price: { input_price_range: [1, 2], output_price_range: [8, 8] } }] }
  // The provider now has both prices, but the remembered list without them still counts.
  expect((await costs(8)).cost_projection.status, 'asks once an hour').toBe('not_available')
  // One millisecond more than an hour, after which the list is asked for again.
  house.later(3_600_001)
  // Half a million output tokens at 8 yuan a million are 4 yuan, which at 8 yuan to the dollar
  // make 0.5 dollars. Two million input tokens at 2 yuan, the upper end of the range, add the
  // same, which gives the 1 dollar.
  expect(await costs(8)).toMatchObject({
    cost_projection: { status: 'available', model: 'm1' },
    cost_savings: { net_cost_usd: 1, total_output_cost_usd: 0.5, total_savings_usd: 0.5 },
  })
  // Puts the shared clock back for the tests that follow.
  house.later(-3_600_001)
})

it('sends the books to a new address only on the word of a super-administrator, of which the others hear', async () => {
  // The manager may read and change the AI settings but isn't a super-administrator; the second
  // operator is there to receive the mails.
  const manager = await house.operator('ai:manage', 'ai:read')
  const other = await house.operator()
  // Hides the outer list of the same name: this one sends as the manager and returns the status
  // alone.
  const said = async (route: string, body: object) =>
    (await house.request(route.replace(' ', ' /api/admin/ai-config'), manager, { ...connection, ...body })).status
  const mails = async () =>
    (await house.superuser.query('select recipient, text from outbox where text like $1', [`%${stranger.url}%`])).rows
  const emailOf = async ({ id }: { id: string }) =>
    (await house.superuser.query('select email from users where id = $1', [id])).rows[0].email
  const keyMails = async () =>
    (
      await house.superuser.query(
        "select recipient from outbox where text like '%新的 API Key，用于 https://api.deepseek.com%'",
      )
    ).rows
  const preset = { provider: 'deepseek', base_url: undefined, api_key_encrypted: 'sk-my-own-account' }
  const hostile = { base_url: stranger.url, api_key_encrypted: 'k' }
  const { id } = (await save({ api_key_encrypted: secret })).body

  // Each of these would send the books somewhere new: by the main address, by a preset provider
  // with a changed address, by the embedding address, through the chain or through a change.
  // Another path at a known origin counts as new here, since it may belong to another account.
  for (const [route, body] of [
    ['POST /global', hostile],
    ['POST /global', { ...preset, base_url: stranger.url }],
    ['POST /global', { ...preset, embedding_base_url: stranger.url }],
    ['POST /failover-chain', hostile],
    [`PATCH /${id}`, hostile],
    [`PATCH /${id}`, { embedding_base_url: `${own.url}/another-account` }],
  ] as const) {
    expect(await said(route, body), JSON.stringify(body)).toBe(403)
  }
  // The address stays as it was, so the manager may change the model without a
  // super-administrator.
  expect(await said('POST /global', { model: 'm2' })).toBe(200)
  // A preset provider at its own address is allowed too, even with the manager's own key, but the
  // others are told of it. The same entry is added twice to see that the key is announced once.
  expect(await said('POST /failover-chain', preset)).toBe(200)
  expect(await said('POST /failover-chain', preset)).toBe(200)
  expect(await keyMails()).toContainEqual({ recipient: await emailOf(other) })
  // As many mails as different recipients: nobody got a second one for the same key.
  expect(await keyMails()).toHaveLength(new Set((await keyMails()).map(({ recipient }) => recipient)).size)
  // The refused attempts sent no mail about the other address.
  expect(await mails()).toEqual([])

  // The super-administrator may enter the address. The second save brings no new one, so a single
  // mail goes out, to the other operator and not to the one who saved.
  await save(hostile)
  await save({ ...hostile, model: 'm2' })
  expect(await mails()).toEqual([
    { recipient: await emailOf(other), text: expect.stringContaining('/admin/ai-config') },
  ])
  // Once the address is in place, the manager may save with it as well.
  expect(await said('POST /global', { ...hostile, model: 'm3' })).toBe(200)
})
