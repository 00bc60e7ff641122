/*
 * Drives appeals through their HTTP routes, from filing to the decision and the notice of it, in
 * one house that all tests share. Time moves only when a test moves it. Appeals and notices of
 * earlier tests remain, so tests that count exactly use a company of their own or rely on what
 * came before. The queue test looks only at medium priority, which no other test files.
 */
import { beforeAll, expect, it } from 'vitest'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()

const filed = {
  appeal_type: 'ai_chat_inappropriate',
  subject: '劳务报酬的个税算错了',
  description: 'AI 说要扣 2,160 元个税，税务局说是 960 元。',
}
/**
 * Whatever is in `more` replaces the valid defaults, so a test names only what matters to it.
 */
const file = async (caller: Caller, more: object = {}) =>
  house.request('POST /api/algorithm-appeals', caller, { ...filed, ...more })
/**
 * Keeps the order of the answer, so that tests can check sorting as well as visibility.
 */
const listed = async (caller: Caller, query = ''): Promise<string[]> =>
  (await house.request(`GET /api/algorithm-appeals${query}`, caller)).body.appeals.map(({ id }: { id: string }) => id)

let owner: Required<Caller>
let employee: Required<Caller>
let operator: Caller
beforeAll(async () => {
  owner = await house.owner()
  employee = await house.memberOf(owner.workspaceId, 'finance_specialist')
  operator = await house.operator('appeals:manage')
})

// With its spaces, the short subject has exactly the five characters that would do; its refusal
// shows that they don't count.
it.each([
  [{ subject: '  短  ' }, '问题标题需为 5 至 200 个字符'],
  [{ description: '太短' }, '详细描述需为 10 至 2000 个字符'],
  [{ appeal_type: 'price' }, '请选择问题类型'],
])('refuses an appeal with %o', async (wrong, message) => {
  expect(await file(employee, wrong)).toMatchObject({ status: 422, body: { message } })
})

it('shows members their own appeals, those who may decide all of the company, and nobody the notes', async () => {
  const { body: mine } = await file(employee)
  // Ids are made from the time and the list sorts by them, so without a step of the clock the
  // order of the two would be left to chance.
  later()
  const { body: theirs } = await file(owner, { appeal_type: 'other' })
  // Nobody sends a priority; it follows from the type of appeal.
  expect([mine.priority, theirs.priority]).toEqual(['high', 'low'])
  expect(await listed(employee)).toEqual([mine.id])
  expect(await listed(owner)).toEqual([theirs.id, mine.id])
  // The owner of another company may decide appeals too, yet sees none of these.
  expect(await listed(await house.owner())).toEqual([])

  const decision = { status: 'rejected', resolution: '算法没有错。', admin_notes: '内部' }
  const { body: decided } = await house.request(`PATCH /api/algorithm-appeals/${mine.id}/resolve`, operator, decision)
  expect(decided).toMatchObject({ admin_notes: '内部', workspace_name: '测试公司', user_name: '测试' })
  const { body } = await house.request('GET /api/algorithm-appeals?status=rejected', employee)
  expect(body).toMatchObject({ total: 1, appeals: [{ id: mine.id, resolution: '算法没有错。' }] })
  const { body: taken } = await house.request('GET /api/auth/profile/data-export', owner)
  expect(JSON.stringify(taken)).toContain('算法没有错。')
  // The resolution must reach the company by list and by export, the notes by neither.
  expect(JSON.stringify([body, taken])).not.toContain('内部')
  const news = await house.request('GET /api/notifications', employee)
  expect(news.body.notifications[0]).toMatchObject({
    type: 'appeal_decided',
    title: '申诉“劳务报酬的个税算错了”已驳回',
    content: '算法没有错。',
  })
})

it("takes along only what the member may open: one's own conversations, and vouchers with the right to read them", async () => {
  // Inserts the row directly as superuser, since the test needs a conversation but not the
  // assistant.
  const conversation = async ({ id, workspaceId }: Required<Caller>): Promise<string> => {
    const { rows } = await house.superuser.query(
      'insert into agent_sessions (workspace_id, id, user_id) values ($1, gen_random_uuid(), $2) returning id',
      [workspaceId, id],
    )
    return rows[0].id
  }
  const [own, others] = [await conversation(employee), await conversation(owner)]
  expect((await file(employee, { related_conversation_id: own })).body.related_conversation_id).toBe(own)
  // Both people are in the same company, so it is the person and not the workspace that decides
  // here.
  expect((await file(employee, { related_conversation_id: others })).status).toBe(404)
  // The id is that of a conversation, so no voucher has it.
  expect((await file(employee, { related_entry_id: own })).status).toBe(404)
})

it('lets one of two operators decide, and refuses the other with the state that stands', async () => {
  const { body: appeal } = await file(employee)
  const colleague = await house.operator('appeals:manage')
  const decision = { status: 'resolved', resolution: '已更正，请重新计算。' }
  const decide = (by: Caller) => house.request(`PATCH /api/algorithm-appeals/${appeal.id}/resolve`, by, decision)
  // Either operator may come first, so the statuses are compared sorted and the winner is worked
  // out afterwards.
  const answers = await Promise.all([decide(operator), decide(colleague)])
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409])
  expect(answers.find(({ status }) => status === 409)?.body.message).toContain('已解决')

  const winner = answers[0].status === 200 ? operator : colleague
  // The winner sends the same decision again, as after a lost answer, and is not refused.
  expect((await decide(winner)).status).toBe(200)
  const begin = { status: 'investigating' }
  // Winning gives no right to reopen: once resolved, the appeal takes no other status, even from
  // the same operator.
  expect((await house.request(`PATCH /api/algorithm-appeals/${appeal.id}/status`, winner, begin)).status).toBe(409)
  const { body } = await house.request('GET /api/notifications', employee)
  // A notification may bundle several under details; one without them counts as a single notice.
  const told = body.notifications.flatMap(({ details = [{}] }: { details?: object[] }) => details)
  // One is from the rejection in the earlier test and one from this decision. The winner's repeat
  // must not add a third.
  expect(told).toHaveLength(2)
})

it('puts what waits before what is decided, the oldest first', async () => {
  const company = await house.owner()
  const ids: string[] = []
  for (const subject of ['第一个申诉标题', '第二个申诉标题', '第三个申诉标题', '第四个申诉标题']) {
    later()
    ids.push((await file(company, { subject, appeal_type: 'ocr_error' })).body.id)
  }
  const [first, second, third, fourth] = ids
  const status = { status: 'investigating' }
  // The second turn sets the status it already has, which is fine as long as the appeal is open.
  for (const _ of [1, 2]) {
    expect((await house.request(`PATCH /api/algorithm-appeals/${third}/status`, operator, status)).status).toBe(200)
  }
  for (const id of [first, fourth]) {
    const decision = { status: 'resolved', resolution: '已处理。' }
    await house.request(`PATCH /api/algorithm-appeals/${id}/resolve`, operator, decision)
  }
  const queue = async (query: string) =>
    (await house.request(`GET /api/algorithm-appeals/admin/all?priority=medium&${query}`, operator)).body
  // Second and third are open and wait longest in that order; of the decided ones, the fourth is
  // newer, which leaves the first for page two.
  const { appeals, ...rest } = await queue('limit=3')
  expect(appeals.map(({ id }: { id: string }) => id)).toEqual([second, third, fourth])
  expect(rest).toEqual({
    counts: { pending: 1, investigating: 1, resolved: 2, rejected: 0 },
    total: 4,
    page: 1,
    limit: 3,
  })
  expect((await queue('limit=3&page=2')).appeals).toMatchObject([{ id: first }])
  expect(await queue('status=resolved')).toMatchObject({ total: 2, appeals: [{ id: fourth }, { id: first }] })
})

it('takes only so many appeals a day from one person', async () => {
  const company = await house.owner()
  // The twentieth appeal still passes and the next one is refused.
  for (let turn = 0; turn < 20; turn++) expect((await file(company)).status).toBe(200)
  expect(await file(company)).toMatchObject({ status: 429, body: { message: expect.stringContaining('24 小时后') } })
  // A colleague in the same company can still file, so the limit counts people and not companies.
  expect((await file(await house.memberOf(company.workspaceId, 'finance_specialist'))).status).toBe(200)
  house.later(24 * 60 * 60_000)
  // A day later the count starts anew; the request carries a token made after the clock moved.
  expect((await file({ ...company, token: await house.tokenFor(company.id) })).status).toBe(200)
})

function later(): void {
  house.later(1000)
}
