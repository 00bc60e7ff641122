/*
 * Drives the knowledge routes over HTTP and checks what a company is then told in the chat. The
 * tests share one house with its database, an editor who may manage knowledge and an asker who
 * owns a workspace. Several therefore delete the entry they made, since a leftover one could be
 * found by the next question. Index jobs run only when a test calls for them, which lets it look
 * at the state before and after.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { openHouse } from '../../testing/house.ts'
import { indexKnowledge, indexPublished } from '../questions/indexing.ts'

const house = await openHouse()
const editor = await house.operator('knowledge:read', 'knowledge:manage')
const asker = await house.owner()
const base = '/api/admin/compliance-kb'

/**
 * Complete enough to be used in answers once published, so each test changes just the field that
 * it is about.
 */
const entry = {
  category: 'license',
  question: '烟花爆竹零售许可证的有效期多长？',
  answer: '最长两年，由发证机关写明。',
  legal_basis: '《烟花爆竹安全管理条例》第十九条',
  authority_reference: 'https://www.gov.cn/fireworks.htm',
  effective_date: '2006-01-21',
  jurisdiction: '中国大陆',
}
const create = async (change: object = {}) =>
  (await house.request(`POST ${base}`, editor, { ...entry, ...change })).body
const change = (id: string, body: object) => house.request(`PUT ${base}/${id}`, editor, body)
const step = (id: string, name: string, body?: object) => house.request(`POST ${base}/${id}/${name}`, editor, body)
const indexAll = () => runJobsDue(house.service, [indexKnowledge, indexPublished])
/**
 * The body comes from the publish call, before the jobs run, which is why callers see the index
 * status as queued and not as completed.
 */
const publish = async (id: string) => {
  await step(id, 'review')
  const { body } = await step(id, 'publish')
  await indexAll()
  return body
}
const ask = async (question: string, who = asker) =>
  (await house.request('POST /api/agent/chat', who, { question, module: 'compliance_qa', new_conversation: true })).body
const listed = async (query: string) =>
  (await house.request(`GET ${base}?page_size=100&${query}`, editor)).body.items.map((item: { id: string }) => item.id)

it('cites an entry only once a person has reviewed and another step has published it, and not after an edit', async () => {
  const question = '烟花爆竹许可证有效期'
  const { id, ...draft } = await create()
  expect(draft).toMatchObject({ review_status: 'draft', is_published: false, sort_order: 100, version: 1 })
  // A draft cannot skip the review: the refusal names the present status, here the label for a
  // draft.
  expect((await step(id, 'publish')).body).toMatchObject({ message: expect.stringContaining('草稿') })
  expect((await ask(question)).sources).toEqual([])

  expect(await publish(id)).toMatchObject({
    retrieval_exclusion_reason: null,
    vectorization_status: 'queued',
    last_reviewed_at: '2026-12-23',
    published_by_actor: `user:${editor.id}`,
  })
  expect(await ask(question)).toMatchObject({ sources: [{ id }], answer: expect.stringContaining('最长两年') })
  expect((await house.request(`GET ${base}?q=烟花`, editor)).body).toMatchObject({
    items: [{ id, is_vectorized: true, vectorization_status: 'completed' }],
    pagination: { page: 1, page_size: 20, total: 1, total_pages: 1 },
  })

  // The general update can take an entry back but not publish it; that has a step of its own.
  expect((await change(id, { is_published: true })).status).toBe(422)
  // Withdrawing keeps the review, so the reason is that the entry is unpublished and not that it
  // is a draft.
  expect((await change(id, { is_published: false })).body).toMatchObject({
    review_status: 'reviewed',
    retrieval_exclusion_reason: 'not_published',
  })
  expect((await ask(question)).sources).toEqual([])
  await publish(id)
  // The version goes from 1 straight to 2, because neither reviewing, publishing nor withdrawing
  // has raised it. A changed answer costs the entry its review and its publication together.
  expect((await change(id, { answer: '最长三年。' })).body).toMatchObject({
    question: entry.question,
    review_status: 'draft',
    is_published: false,
    version: 2,
  })
  expect((await ask(question)).sources).toEqual([])
})

// The house's day is 2026-12-23. An entry that takes effect on that very day is used, and one that
// starts a day later is not. A source under http is accepted on saving but does not count as an
// authority for answers.
it.each([
  [{}, null],
  [{ legal_basis: '' }, 'missing_legal_basis'],
  [{ authority_reference: '' }, 'missing_authority_reference'],
  [{ authority_reference: 'http://www.gov.cn/text.htm' }, 'missing_authority_reference'],
  [{ effective_date: '' }, 'missing_effective_date'],
  [{ effective_date: '2026-12-23' }, null],
  [{ effective_date: '2026-12-24' }, 'not_yet_effective'],
  [{ jurisdiction: ' ' }, 'missing_jurisdiction'],
  [{ jurisdiction: ' 浙江 ' }, null],
])('a published entry with %j is kept from answers by %s', async (more, reason) => {
  const { id } = await create(more)
  // Publishing succeeds in every case; the reason alone says whether answers may use the entry.
  expect(await publish(id)).toMatchObject({ is_published: true, retrieval_exclusion_reason: reason })
  await house.request(`DELETE ${base}/${id}`, editor)
})

// A review holds for a year with its last day included: 2025-12-23 still counts on 2026-12-23, and
// 2025-12-22 is overdue.
it.each([
  ['2025-12-23', null],
  ['2025-12-22', 'review_overdue'],
  ['2026-12-24', 'review_date_in_future'],
  [null, 'missing_review_date'],
])('an entry that was reviewed on %s is kept from answers by %s', async (day, reason) => {
  const { id } = await create()
  await publish(id)
  // No route sets a review day freely, so the row is changed directly in the database.
  await house.superuser.query('update knowledge_items set last_reviewed_at = $2 where id = $1', [id, day])
  const { body } = await house.request(`GET ${base}?q=烟花`, editor)
  expect(body.items.find((item: { id: string }) => item.id === id).retrieval_exclusion_reason).toBe(reason)
  // The queue and the reason on the record have to agree, so only the overdue case may appear in
  // the list.
  expect((await listed('queue=overdue_review')).includes(id)).toBe(reason === 'review_overdue')
  await house.request(`DELETE ${base}/${id}`, editor)
})

it('tells a company only what holds at its place and for its kind', async () => {
  const question = '盆栽苗木检疫证要多少天'
  const { id } = await create({
    question: '盆栽苗木检疫证要多少天？',
    jurisdiction: '浙江省',
    applicability: { taxpayer_type: ['general'] },
  })
  await publish(id)
  // Moves the asker's company to another place and taxpayer kind, so that the same question can be
  // asked from each.
  const set = (place: string, kind: string) =>
    house.superuser.query(
      `update workspaces set taxpayer_type = $2, tax_location = jsonb_build_object('policy_jurisdiction_code', $3::text) where id = $1`,
      [asker.workspaceId, kind, place],
    )
  const isTold = async () => (await ask(question)).sources.length === 1
  // The entry for Zhejiang reaches a general taxpayer in a city of that province. Changing the
  // kind alone, or the place alone, is enough to lose it.
  await set('CN-ZJ-HZ', 'general')
  expect(await isTold()).toBe(true)
  await set('CN-ZJ-HZ', 'small_scale')
  expect(await isTold()).toBe(false)
  await set('CN-SC-CD', 'general')
  expect(await isTold()).toBe(false)
  // Whoever asks for another place or kind hears of that.
  expect((await ask(`浙江一般纳税人的${question}`)).sources).toHaveLength(1)
  const { rows } = await house.superuser.query(
    `select outcome, count(*)::int as times from answer_records where excerpt like '%…要多少…' group by outcome order by outcome`,
  )
  // Four questions were asked. The two that found the entry count as degraded, and the two that
  // the place or the kind ruled out as not applicable.
  expect(rows).toEqual([
    { outcome: 'degraded', times: 2 },
    { outcome: 'not_applicable', times: 2 },
  ])
})

// An entry for a city holds for a company in one of its districts, but an entry for another
// district of the same city does not.
it.each([
  ['青岛', '370202', true],
  ['山东省青岛市', '370202', true],
  ['山东省青岛市市北区', '370202', false],
  ['江苏省苏州市昆山市', '320583', true],
  ['大连市', '370202', false],
])('an entry for %s is told to a company in the division %s: %s', async (jurisdiction, division, isTold) => {
  const { id } = await create({ question: '码头泊位预约要提前几天？', answer: '提前三日。', jurisdiction })
  await publish(id)
  // The policy code says no more than the country here, so the match has to come from the division
  // code.
  await house.superuser.query(
    `update workspaces set tax_location = jsonb_build_object('policy_jurisdiction_code', 'CN', 'tax_location_administrative_division_code', $2::text) where id = $1`,
    [asker.workspaceId, division],
  )
  expect((await ask('码头泊位预约要提前几天')).sources).toHaveLength(isTold ? 1 : 0)
  // All cases ask the same question, so an entry left behind would answer for the next one.
  await house.request(`DELETE ${base}/${id}`, editor)
})

it('lets nobody decide on a text that he has not read, and one of two who decide at once', async () => {
  const { id } = await create()
  await change(id, { answer: '另一种说法。', version: 1 })
  // The first edit made version 2, so a page that still shows version 1 can neither edit nor
  // review.
  expect((await change(id, { answer: '旧页面上的修改。', version: 1 })).status).toBe(409)
  expect((await step(id, 'review', { version: 1 })).body.message).toContain('已被其他人修改')
  // All ten succeed, since reviewing what is already reviewed changes nothing, yet only one of
  // them may be logged as an approval.
  const reviews = await Promise.all(Array.from({ length: 10 }, () => step(id, 'review', { version: 2 })))
  expect(new Set(reviews.map(({ status }) => status))).toEqual(new Set([200]))
  const log = await house.superuser.query(
    `select 1 from audit_logs where entity_id = $1 and action = 'approve' and old_values is not null`,
    [id],
  )
  expect(log.rowCount).toBe(1)
  // Either order ends the same. If the edit wins, publishing is refused for its old version; if
  // publishing wins, the edit passes, as the version is still 2, and withdraws the entry again.
  const [edit, published] = await Promise.all([
    change(id, { answer: '同时修改。', version: 2 }),
    step(id, 'publish', { version: 2 }),
  ])
  const { rows } = await house.superuser.query('select answer, is_published from knowledge_items where id = $1', [id])
  expect(edit.status).toBe(200)
  expect([200, 409]).toContain(published.status)
  expect(rows).toEqual([{ answer: '同时修改。', is_published: false }])
})

it('never lets an old text be found that was changed while its index was made', async () => {
  const { id } = await create()
  await step(id, 'review')
  await step(id, 'publish')
  // The edit runs against the index jobs on purpose. Whichever finishes first, no index row of the
  // old question may remain.
  await Promise.all([indexAll(), change(id, { question: '换了问题？' })])
  const { rowCount } = await house.superuser.query('select 1 from knowledge_index where item_id = $1', [id])
  expect(rowCount).toBe(0)
})

it.each([
  [{ authority_reference: 'javascript:alert(1)' }, '权威来源链接应为 http 或 https 开头的完整网址'],
  [{ question: '  ' }, '请填写问题'],
  [{ jurisdiction: '某地' }, '“某地”不是可识别的地区，请从“适用地区”的建议中选择'],
  [{ applicability: { taxpayer_type: ['foreign'] } }, '请选择有效的纳税人类型'],
])('refuses an entry with %j', async (more, message) => expect(await create(more)).toMatchObject({ message }))
