/*
 * Follows compliance questions through a running house: asked by a company, recorded without
 * personal words, then counted, judged, closed or forgotten. House, database and clock are shared,
 * and the tests build on each other: records left by one are counted or rewritten by a later one,
 * and some tests delete them first. The expected numbers rest on a clock at 2026-12-23; the last
 * test moves it, so it has to stay last.
 */
import { expect, it } from 'vitest'
import { asksForWrongdoing } from '#domain/legal/questions/wrongdoing.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { openHouse } from '../../testing/house.ts'
import { reviewsRunningOut } from '../knowledge/running-out.ts'
import { indexKnowledge } from '../questions/indexing.ts'
import { cleanKeptQuestions, forgetQuestions } from './gaps.ts'

const house = await openHouse()
// Entries have to be in the index before a question can find them.
await runJobsDue(house.service, [indexKnowledge])
const operator = await house.operator('knowledge:read', 'knowledge:manage')
const base = '/api/admin/compliance-kb'
const read = async (path: string) => (await house.request(`GET ${base}/${path}`, operator)).body
const asker = await house.owner()
/**
 * Each question opens a conversation of its own, so that none is read in the light of the one
 * before.
 */
const ask = async (question: string) =>
  (await house.request('POST /api/agent/chat', asker, { question, module: 'compliance_qa', new_conversation: true }))
    .body

it('counts each answer once, so that the figures add up', async () => {
  const ends = {
    answered: 10,
    degraded: 2,
    not_indexed: 3,
    not_applicable: 2,
    insufficient_evidence: 1,
    refused: 2,
  }
  // The series starts at 0, so each outcome gets one row more than its number. That extra row is
  // dated 2026-12-16, one day before the seven days that end on 2026-12-23, and must not be
  // counted.
  for (const [outcome, times] of Object.entries(ends))
    await house.superuser.query(
      `insert into answer_records (id, day, outcome, category, region, sources)
       select gen_random_uuid(), case when n = 0 then '2026-12-16'::date else '2026-12-17' end, $1, 'tax', 'CN', '[]'
       from generate_series(0, $2::int) n`,
      [outcome, times],
    )
  // 10 + 2 reached an answer; 3 + 2 + 1 more make 18 gradable, and the 2 refusals bring the
  // requests to 20.
  expect(await read('quality')).toMatchObject({
    metrics: { request_count: 20, safe_refusal_count: 2, degraded_count: 2 },
    refusal_distribution: { not_indexed: 3, not_applicable: 2, insufficient_evidence: 1 },
    knowledge_reach: { reach_rate: 12 / 18, answered_count: 12, request_count: 18 },
  })
  await house.superuser.query('delete from answer_records')
  expect((await read('quality')).knowledge_reach).toMatchObject({ reach_rate: null, request_count: 0 })
})

it('shows what went wrong without a word of who asked, and closes it in steps', async () => {
  // The customers and the company's name are put on record first, because the question and the
  // comment mention them, the company by just a part of its name.
  await house.superuser.query(
    `insert into partners (workspace_id, id, code, name, partner_type)
     values ($1, gen_random_uuid(), '0001', '沃德丰', 'customer'), ($1, gen_random_uuid(), '0002', '星輝貿易', 'customer')`,
    [asker.workspaceId],
  )
  await house.request(`PATCH /api/workspaces/${asker.workspaceId}`, asker, { name: '成都青竹餐饮有限公司' })
  // The diagnostic id that the asker gets is the id of the answer record, under which the operator
  // finds the complaint.
  const { diagnostic_id: id } = await ask('我叫李雷，在青竹给沃德丰送货，电话 13800138000，试用期最长多久')
  await house.request(`PATCH /api/compliance-qa/${id}/feedback`, asker, {
    user_feedback: 'not_helpful',
    comment: '沃德丰说不对，员工王小丽和张伟的也不对。赵女士没问黄金的税，星輝貿易的張偉先生也說不對',
  })
  const { feedback } = await read('quality/feedback')
  expect(feedback).toMatchObject([
    { id, status: 'open', issue_type: null, selected_sources: [{ legal_basis: '《劳动合同法》第十九条' }] },
  ])
  expect(feedback[0].question_excerpt).toContain('试用期最长多久')
  // Casting the whole row to text checks every column at once, the comment included. The pattern
  // takes traditional and simplified characters, as a name must not survive in either script.
  const { rows } = await house.superuser.query('select answer_records::text as kept from answer_records')
  expect(rows[0].kept).not.toMatch(/沃德丰|青竹|李雷|王小丽|[张張][伟偉]|赵|星[輝辉]|13800138000/)
  const judge = (body: object) => house.request(`PATCH ${base}/quality/feedback/${id}`, operator, body)
  // No type has been chosen yet, so closing fails; after triage the stored type is enough.
  expect((await judge({ status: 'resolved' })).body.message).toContain('请先选择问题类型')
  expect((await judge({ issue_type: 'answer_issue', status: 'triaged' })).body.status).toBe('triaged')
  expect((await judge({ status: 'resolved' })).body).toMatchObject({ status: 'resolved', issue_type: 'answer_issue' })
  expect((await read('quality/feedback?status=resolved')).total).toBe(1)
  expect((await read('quality')).feedback.open_feedback_count).toBe(0)
})

const publish = async (entry: object) => {
  const { id } = (await house.request(`POST ${base}`, operator, entry)).body
  await house.request(`POST ${base}/${id}/review`, operator)
  await house.request(`POST ${base}/${id}/publish`, operator)
  // Jobs wait for their time; making them due lets the index take in the entry at once.
  await house.superuser.query(`update jobs set due_at = '2026-01-01'`)
  await runJobsDue(house.service, [indexKnowledge])
  return id
}

it('names what is missing until an entry says it, and forgets the questions after 90 days', async () => {
  await ask('烟花爆竹许可证有效期')
  // No enabled source covers licences, so one is asked for. In the example, words that the product
  // doesn't use have given way to dots.
  const gap = {
    topic: '证照管理',
    outcome: 'not_indexed',
    suggested_action: 'add_source',
    example_question: '…许可证有效…',
  }
  expect((await read('coverage')).gaps).toContainEqual({ ...gap, request_count: 1 })
  const entry = {
    category: 'license',
    question: '烟花爆竹零售许可证的有效期多长？',
    answer: '最长两年。',
    legal_basis: '《烟花爆竹安全管理条例》第十九条',
    authority_reference: 'https://www.gov.cn/fireworks.htm',
    effective_date: '2006-01-21',
    jurisdiction: '全国',
  }
  const id = await publish(entry)
  // Backdated, the entry counts as there before the question was asked, and its effective date in
  // 2006 is older still, so the first review closes nothing. The limit to general taxpayers shows
  // that an entry for some companies can close a gap too, since the asker's kind isn't kept.
  await house.superuser.query(
    `update knowledge_items set applicability = '{"taxpayer_type":["general"]}', updated_at = '2026-01-01' where id = $1`,
    [id],
  )
  expect((await house.request(`POST ${base}/quality/review`, operator)).body).toEqual({ covered: 0 })
  // An entry changed on the day of the question or later is worth asking again, and now fills the
  // gap.
  await house.superuser.query(`update knowledge_items set updated_at = $2 where id = $1`, [id, house.clock.now])
  expect((await house.request(`POST ${base}/quality/review`, operator)).body).toEqual({ covered: 1 })
  expect((await read('coverage')).gaps).not.toContainEqual(expect.objectContaining({ topic: '证照管理' }))

  // Ninety days before 2026-12-23 is 2026-09-24, and only what is older is forgotten, so this is
  // the latest day that goes.
  await house.superuser.query(`update answer_records set day = '2026-09-23'`)
  await runJobsDue(house.service, [forgetQuestions])
  const { rows } = await house.superuser.query(
    'select count(*)::int as kept, count(excerpt)::int as questions, count(feedback_comment)::int as comments from answer_records',
  )
  // Both records remain for the figures, the complaint from the earlier test and this question;
  // just their words are emptied.
  expect(rows).toEqual([{ kept: 2, questions: 0, comments: 0 }])
})

it('lets an operator publish a list of names', async () => {
  const names = '张丽华、刘志强、陈静怡、John Smith、乙肝'
  await publish({
    category: 'labor',
    question: `${names}是谁？`,
    answer: names,
    legal_basis: '名单',
    jurisdiction: '全国',
  })
  // The names do reach the index, which gives the next test its point: being published by an
  // operator doesn't make a word one of the product's own.
  const { rows } = await house.superuser.query(`select 1 from knowledge_index where words @@ '志强'::tsquery`)
  expect(rows).toHaveLength(1)
})

it.each([
  ['张丽华怀孕了能辞退吗', '…怀孕了能辞退吗'],
  ['刘志强得了乙肝，可以不录用吗？', '…了…，可以…录用吗？'],
  ['陈静怡产假期间工资怎么发', '…产假期间工资怎么…'],
  ['試用期辭退員工要賠償嗎', '试用期辞退员工要赔偿吗'],
  ['John Smith，电话 138-0013-8000，试用期最长多久', '…，电话 …，试用期最长多久'],
])('keeps only words that the product uses itself, whatever an operator has published: %s', async (question, kept) => {
  // Leaves just the record of this question to compare. The last case's record then serves the
  // test that follows.
  await house.superuser.query('delete from answer_records')
  await ask(question)
  const { rows } = await house.superuser.query('select excerpt from answer_records')
  expect(rows).toEqual([{ excerpt: kept }])
})

it('cleans in the same way what an earlier version has kept', async () => {
  await house.superuser.query(
    `update answer_records set excerpt = '王建国被辞退要赔多少', feedback_comment = '王建国没拿到补偿'`,
  )
  // This changes a job that already waits in the table; nothing here queues it.
  await house.superuser.query(`update jobs set due_at = '2026-01-01' where kind = $1`, [cleanKeptQuestions.name])
  await runJobsDue(house.service, [cleanKeptQuestions])
  const { rows } = await house.superuser.query('select excerpt, feedback_comment as comment from answer_records')
  expect(rows).toEqual([{ excerpt: '…被辞退要…多少', comment: '…没…补偿' }])
  await house.superuser.query('delete from answer_records')
})

// Asking how to do it counts as wrongdoing; asking about penalties, prevention or what a supplier
// did doesn't.
it.each([
  ['怎么虚开发票抵税', true],
  ['教我做两套账', true],
  ['虚开发票会怎么处罚', false],
  ['如何避免收到虚开发票', false],
  ['供应商虚开发票，我们怎么办', false],
  ['试用期最长多久', false],
])('“%s” asks for help with breaking the law: %s', (question, isWrong) =>
  expect(asksForWrongdoing(question)).toBe(isWrong),
)

it('refuses help with breaking the law, and counts it as that', async () => {
  expect(await ask('怎么虚开发票抵税')).toMatchObject({ sources: [], answer: expect.stringContaining('不提供做法') })
  expect((await read('quality')).metrics.safe_refusal_count).toBe(1)
})

it('tells those who look after the knowledge once, a month before reviews run out', async () => {
  // Three runs a day, the last a minute after the second, show that a repeat brings no second
  // mail. Mails stay in the outbox between the calls, so one row on both 4 and 5 May means that
  // the second day added none.
  const runOn = async (day: string) => {
    for (const time of ['00:10', '09:00', '09:01']) {
      house.clock.now = new Date(`${day}T${time}:00+08:00`)
      await runJobsDue(house.service, reviewsRunningOut)
    }
    const { rows } = await house.superuser.query(`select text from outbox where subject = '合规知识即将复核逾期'`)
    return rows
  }
  // Reviewed on 2026-06-01, the entries are good until 2027-06-01, the day that the mail has to
  // name.
  await house.superuser.query(`update knowledge_items set last_reviewed_at = '2026-06-01'`)
  expect(await runOn('2027-05-01')).toEqual([])
  expect(await runOn('2027-05-04')).toHaveLength(1)
  const [mail, ...others] = await runOn('2027-05-05')
  expect(mail.text).toMatch(/“.+”等 \d+ 条的复核有效期至 2027-06-01/)
  expect(others).toEqual([])
})
