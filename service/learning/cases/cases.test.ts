/*
 * Tests learning cases from the posting of a voucher to the storing of its vector. Requests go
 * through the service's API, while a small local server plays the embedding model, noting each
 * question and failing as often as a test demands. Cases are read straight from the database after
 * the learning job has run. House, server and counters are shared by the tests, so each one starts
 * with a company of its own and with the counters reset.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import { text } from 'node:stream/consumers'
import { afterAll, beforeEach, describe, expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'
import { learnFromBooks } from '../job.ts'

/** What the model was asked, and how many questions it will still fail to answer. */
const asked: { model: string; input: string[] }[] = []
/**
 * Falls by one with each embedding question and may go below zero, which also counts as no failure
 * left.
 */
let failures = 0
const model = createServer(async (request, response) => {
  const question = JSON.parse(await text(request))
  // Noted before the answer is decided, so failed questions are in the list too.
  asked.push(question)
  if (request.url !== '/v1/embeddings' || failures-- > 0) return response.writeHead(500).end()
  // The vectors come back in reverse, so a caller that trusted their order instead of their index
  // would give them to the wrong cases.
  const data = question.input.map((_: string, index: number) => ({ index, embedding: [index, 0.5] })).reverse()
  response.setHeader('content-type', 'application/json').end(JSON.stringify({ data }))
}).listen(0, '127.0.0.1')
// The port is chosen by the system and known only once the server listens; the house needs it in
// its settings.
await once(model, 'listening')
afterAll(() => model.close())
const { port } = model.address() as { port: number }

const house = await openHouse({ AI_URL: `http://127.0.0.1:${port}/v1`, AI_EMBEDDING_MODEL: 'embed-1' })

const change = (company: Required<Caller>, wanted: object) =>
  house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, wanted)
/**
 * Cases are kept without this wish as well, but the sync is refused unless it is set.
 */
const learner = async () => {
  const company = await house.owner()
  expect((await change(company, { embedding_enabled: true })).status).toBe(200)
  return company
}
const step = async (company: Caller, id: string, name: string) =>
  expect((await house.request(`POST /api/journal-entries/${id}/${name}`, company)).status, name).toBe(200)
/**
 * The order matters: a voucher is submitted, then approved, then posted, and each step must answer
 * 200 before the next.
 */
const post = async (company: Caller, id: string) => {
  for (const name of ['submit-review', 'approve', 'post']) await step(company, id, name)
}
/**
 * Debits 1122 and credits 5001 with the same 1130.00, so the voucher balances. The account names
 * turn up in the summary, the amount doesn't.
 */
async function posted(company: Caller, description = '销售商品'): Promise<string> {
  const voucher = await voucherOf(house, company, [
    ['1122', '1130.00', ''],
    ['5001', '', '1130.00'],
  ])
  const { body } = await house.request('POST /api/journal-entries', company, { ...voucher, description })
  await post(company, body.id)
  return body.id
}
/** Once the minute is over in which the service has learnt. */
const casesOf = async ({ workspaceId }: Caller) => {
  // The job runs only when it is due, so the time is moved on before each look at the cases.
  house.later(60_000)
  await runJobsDue(house.service, [learnFromBooks])
  return (
    await house.superuser.query('select * from learning_cases where workspace_id = $1 order by id', [workspaceId])
  ).rows
}
const sync = (company: Caller) =>
  house.request('POST /api/rpc/generate_embeddings', company, {
    action: 'batch_embed',
    workspace_id: company.workspaceId,
  })

// The list is emptied in place because the server keeps writing to the same array.
beforeEach(() => {
  asked.length = 0
  failures = 0
})

describe('a learning case', () => {
  it('arises with the posting, without names and amounts, and rests while the voucher is not posted', async () => {
    const company = await learner()
    // The partner has to exist before the job runs, since a name is hidden only if it is known by
    // then.
    await house.superuser.query(
      `insert into partners (workspace_id, id, code, name, partner_type) values ($1, gen_random_uuid(), 'K1', '老王', 'customer')`,
      [company.workspaceId],
    )
    const id = await posted(company, '向老王销售 20 件商品')
    const [kept] = await casesOf(company)
    expect(kept).toMatchObject({ entry_id: id, lifecycle_state: 'active', source_action: 'journal_posted' })
    // The partner's name and the 20 each become an ellipsis; the account names stay, debit before
    // credit.
    expect(kept.summary).toBe('向…销售 … 件商品；借：应收账款；贷：主营业务收入')
    await step(company, id, 'unpost')
    expect(await casesOf(company)).toMatchObject([{ lifecycle_state: 'disabled' }])
    await post(company, id)
    // Posting again revives the same row under its old id instead of adding a second one.
    expect(await casesOf(company)).toMatchObject([{ id: kept.id, lifecycle_state: 'active' }])
    await step(company, id, 'unpost')
    expect((await house.request(`DELETE /api/journal-entries/${id}`, company)).status).toBe(200)
    // Taking back leaves the case disabled, while deleting the voucher removes it altogether.
    expect(await casesOf(company)).toEqual([])
  })

  // The reversing voucher is posted too but gets no case of its own: the list holds exactly one,
  // that of the voucher reversed.
  it('ends when the voucher is reversed', async () => {
    const company = await learner()
    const id = await posted(company)
    const { body } = await house.request(`POST /api/journal-entries/${id}/reverse`, company)
    await post(company, body.id)
    expect(await casesOf(company)).toMatchObject([{ entry_id: id, lifecycle_state: 'disabled' }])
  })

  // Two switches with the same effect: one for learning alone, one for all AI features. With
  // either off no case is kept, the sync is refused and the model is never asked.
  it.each([{ settings: { workspace_learning: { enabled: false } } }, { ai_features_enabled: false }])(
    'is not kept with %o',
    async (off) => {
      const company = await learner()
      await change(company, off)
      await posted(company)
      expect(await casesOf(company)).toEqual([])
      expect(await sync(company)).toMatchObject({ status: 409 })
      expect(asked).toEqual([])
    },
  )
})

describe('the sync', () => {
  it('is refused without the wish for vectors, while cases are still kept', async () => {
    const company = await learner()
    await change(company, { embedding_enabled: false })
    await posted(company)
    expect(await casesOf(company)).toMatchObject([{ lifecycle_state: 'active' }])
    expect(await sync(company)).toMatchObject({ status: 409 })
  })

  // Two cases fit into one question. The second sync finds nothing waiting, so the model has still
  // been asked just once.
  it('embeds each case once, only those of the company, and forgets the vectors when learning ends', async () => {
    const [company, neighbour] = [await learner(), await learner()]
    await posted(company)
    await posted(company)
    await posted(neighbour)
    expect(await sync(company)).toMatchObject({
      status: 200,
      body: { success: true, data: { processed: 2, total: 2, failed: 0, model: 'embed-1', errors: [] } },
    })
    expect((await sync(company)).body).toMatchObject({ success: true, data: { processed: 0, total: 0 } })
    expect(asked).toMatchObject([
      { model: 'embed-1', input: [expect.stringMatching(/^销售商品/), expect.stringMatching(/^销售商品/)] },
    ])
    // The first number is the place in the question, which shows that each case got its own vector
    // despite the reversed answer.
    expect((await casesOf(company)).map(({ embedding }) => embedding)).toEqual([
      [0, 0.5],
      [1, 0.5],
    ])
    expect(await casesOf(neighbour)).toMatchObject([{ embedding: null }])
    await change(company, { embedding_enabled: false })
    expect(await casesOf(company)).toMatchObject([{ embedding: null }, { embedding: null }])
  })

  it('does a hundred at a time, reports what failed and takes it up again', async () => {
    const company = await learner()
    const id = await posted(company)
    // Makes 109 copies of the posted entry, each with its own id and number, and a case for each.
    // With the first one that is 110, more than a single call takes.
    await house.superuser.query(
      `with copies as (
         insert into journal_entries select (jsonb_populate_record(entry, jsonb_build_object(
           'id', gen_random_uuid(), 'entry_number', 'copy-' || n))).*
         from journal_entries entry, generate_series(1, 109) n where entry.id = $1 returning workspace_id, id)
       insert into learning_cases (workspace_id, id, entry_id, summary, source_action, lifecycle_state)
       select workspace_id, gen_random_uuid(), id, 'copy', 'journal_posted', 'active' from copies`,
      [id],
    )
    // A hundred cases make five questions of twenty. All five fail, so nothing is processed and
    // the sync counts as failed.
    failures = 5
    expect(await sync(company)).toMatchObject({
      status: 200,
      body: { success: false, error: expect.stringMatching(/AI 服务/), data: { processed: 0, failed: 100 } },
    })
    // Only the first question fails: 80 of the 110 are done and 20 reported. That still counts as
    // success, as something was stored.
    failures = 1
    expect((await sync(company)).body).toMatchObject({
      success: true,
      data: { processed: 80, total: 110, failed: 20, errors: Array(20).fill(expect.stringMatching(/AI 服务/)) },
    })
    // The 20 that failed and the 10 not reached before are left, which takes two questions.
    expect((await sync(company)).body).toMatchObject({ data: { processed: 30, total: 30, failed: 0 } })
    expect(Math.max(...asked.map(({ input }) => input.length))).toBe(20)
  })

  it('needs a model for it, which the list of configurations then names', async () => {
    const company = await learner()
    const list = async () => (await house.request('GET /api/ai-configurations', company)).body
    expect(await list()).toMatchObject([{ task_type: 'embedding', model: 'embed-1', is_active: true }])
    const { settings } = house.service
    // A changed copy is put in place, so the untouched settings can be put back for the shared
    // house at the end.
    house.service.settings = { ...settings, AI_EMBEDDING_MODEL: undefined }
    expect(await list()).toEqual([])
    expect(await sync(company)).toMatchObject({ status: 409, body: { message: '请先配置并启用 Embedding 模型' } })
    house.service.settings = settings
  })
})
