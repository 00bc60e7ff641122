/*
 * Drives the agent's chat over its HTTP routes in a house without a model, so rules give the
 * answers. A question may yield an action plan, which a separate request confirms or cancels; the
 * tests follow plans, conversations and vouchers through these steps. They share one house and one
 * owner, so what one test writes is still there for the next. The first test expects an empty
 * journal and therefore has to stay ahead of those that confirm plans.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../testing/house.ts'
import { removeOldConversations } from './conversations/retention.ts'

const house = await openHouse()
const owner = await house.owner()

/**
 * Returns the body alone, so a refusal shows up only as missing fields; tests that care about the
 * status call `house.request` themselves. `more` is spread last and can replace `runtime_context`.
 */
const ask = async (caller: Caller, question: string, more: object = {}, mode = 'agent') =>
  (
    await house.request('POST /api/agent/chat', caller, {
      question,
      runtime_context: { surface: 'copilot', mode },
      ...more,
    })
  ).body
/**
 * Sending both ids back continues a conversation; without them `ask` begins a new one.
 */
const goOn = ({ session_id, chat_id }: { session_id: string; chat_id: string }) => ({ session_id, chat_id })
const confirm = (caller: Caller, id: string) => house.request(`POST /api/agent/action-plans/${id}/confirm`, caller)
const vouchers = async (caller: Caller) => (await house.request('GET /api/journal-entries', caller)).body.entries

it('asks for what is missing, shows the whole voucher, and writes it once when it is confirmed', async () => {
  const first = await ask(owner, '支付办公费 300 元')
  expect(first.answer).toMatch(/尚未配置 AI 模型.*\s+请补充：凭证日期.*原始凭证张数/)
  // Supplies both missing things at once. The house's clock stands at 2026-12-23, which is what 今天
  // becomes in the summary.
  const second = await ask(owner, '今天，1 张', goOn(first))
  const { action_plan: plan } = second
  expect(plan).toMatchObject({ status: 'pending', tool_name: 'apply_journal_entry' })
  expect(plan.preview_payload.summary).toBe(
    '2026-12-23 支付办公费\n借：¥300.00 5602 管理费用\n贷：¥300.00 1002 银行存款\n附件：1 张',
  )
  // A plan alone writes nothing; the journal stays empty until it is confirmed.
  expect(await vouchers(owner)).toEqual([])
  // Two confirmations race for one plan. Both must report it as completed, as after a double
  // click, yet the journal may hold just one voucher.
  const answers = await Promise.all([confirm(owner, plan.id), confirm(owner, plan.id)])
  expect(answers.map(({ status, body }) => [status, body.action_plan.status])).toEqual(
    Array(2).fill([200, 'completed']),
  )
  expect(await vouchers(owner)).toMatchObject([
    {
      description: '支付办公费',
      source_type: 'ai_sentence',
      status: 'draft',
      total_debit: '300.00',
      attachment_count: 1,
    },
  ])
  const { body } = await house.request(`GET /api/agent/sessions/${first.session_id}`, owner)
  // Two questions and two answers make four messages. Confirming adds none, but changes the plan's
  // status inside the last one.
  expect(body.session.messagesHistory).toHaveLength(4)
  expect(body.session.messagesHistory.at(-1).actionPlan.status).toBe('completed')
  expect(body.session.last_run_id).toBe(second.run_id)
})

it('loses no payment that still lacks something, and keeps none that was dropped', async () => {
  // The first question opens a conversation and the others follow in it, each continuing from the
  // ids of the answer before. The result is the summary of the last plan, so the last question has
  // to complete one.
  const summaryOf = async (...questions: string[]) => {
    let told = await ask(owner, questions.shift() ?? '')
    for (const question of questions) told = await ask(owner, question, goOn(told))
    return told.action_plan.preview_payload.summary
  }
  // Neither payment has a date or a number of papers until the third message, which must complete
  // both of them.
  const both = await summaryOf('支付办公费 300 元', '支付房租 3000 元', '今天，没有')
  expect(both).toMatch(/支付办公费.*支付房租/s)
  // 算了 drops the first payment, so the plan made afterwards may speak of the rent alone.
  expect(await summaryOf('支付办公费', '算了', '今天支付房租 3000 元，无附件')).not.toContain('办公费')
})

it('answers a question that was cut in the middle of an emoji', async () => {
  const { answer } = await ask(owner, '银行存款余额 \ud83d', { page_context: { text: '\ud83d' } })
  expect(answer).toBeTruthy()
})

it('keeps conversations and plans from everybody else, the owner included', async () => {
  // This member shares the owner's workspace, so the refusals below can't come from the workspace
  // boundary. They are 404 and not 403, which leaves open whether such a conversation exists.
  const finance = await house.memberOf(owner.workspaceId, 'finance_specialist')
  const told = await ask(finance, '今天支付办公费 20 元，无附件')
  const refused = [
    await house.request(`GET /api/agent/sessions/${told.session_id}`, owner),
    await house.request(`GET /api/agent/runs/${told.run_id}`, owner),
    await confirm(owner, told.action_plan.id),
    await house.request('POST /api/agent/chat', owner, { question: '余额', ...goOn(told) }),
  ]
  expect(refused.map(({ status }) => status)).toEqual([404, 404, 404, 404])
})

// Relative times count from the house's clock, 2026-12-23: 本季度 is the fourth quarter, and details
// without a period reach back one month to 2026-11-23. In mode `ask`, a request to write something
// gets a hint to switch modes. Words that no rule understands are quoted back and not passed over.
it.each([
  ['支付办公费 300 元', 'ask', /切换到“规划”后，我会准备好方案/],
  ['先看看银行存款还有多少钱', 'ask', /1002 银行存款：(借 ¥|没有余额)/],
  ['看看银行存款的明细', 'ask', /1002 银行存款，2026-11-23 至 2026-12-23/],
  ['本季度的财务比率怎么样', 'ask', /2026年第4季度的利润与财务比率/],
  ['本月经营情况怎么样', 'ask', /经营概览：\n- 营收 ¥/],
  ['今年赚了多少', 'ask', /2026年度的利润.*\n- 收入/],
  ['12月有哪些凭证待审核', 'ask', /凭证/],
  ['查一下12月5日的凭证', 'ask', /没有符合条件的凭证/],
  ['看一下11月管理费用的明细', 'ask', /5602 管理费用，2026-11-01 至 2026-11-30/],
  ['今年的会计期间', 'ask', /至 2026-12-31：开放中/],
  ['还有几笔银行流水没匹配', 'ask', /没有符合条件的银行流水/],
  ['有哪些发票还没入账', 'ask', /没有符合条件的发票/],
  ['有哪些发票还没对账', 'ask', /没有看懂“对账”/],
  ['帮我开一张发票', 'agent', /没有看懂“开一张”/],
  ['这个月增值税要交多少', 'ask', /没有符合条件的申报表/],
  ['我的报销单到哪一步了', 'ask', /没有符合条件的报销单/],
  ['12月工资发了多少', 'ask', /在“薪酬个税”中查看/],
  ['星河贸易欠我们多少钱', 'ask', /没有找到名为“星河贸易”的往来单位/],
  ['本月还有哪些税要报', 'ask', /在“日历待办”中查看/],
  ['帮我结账', 'ask', /切换到“规划”后，我会准备好方案/],
  ['支付房租 3000 元，其中押金 200 元，今天，无附件', 'agent', /请补充：一个明确的金额/],
  ['帮我看看这份合同', 'agent', /需要配置 AI 模型/],
])('without a model answers “%s” in mode %s by rules', async (question, mode, answer) => {
  expect((await ask(owner, question, {}, mode)).answer).toMatch(answer)
})

it('says that a chosen skill needs a model', async () => {
  // The rules could answer this question without the skill, so the events have to say that it was
  // not used.
  const skills = [{ id: 'tax-filing-generic', source: 'cloud' }]
  const { structured_events: events } = await ask(owner, '今年的会计期间', { context_envelope: { skills } })
  expect(JSON.stringify(events)).toContain('没有使用“税务申报更正”：需要 AI 模型')
})

it('tells a plan that can no longer be carried out, with the plan as it stands', async () => {
  const { action_plan: late } = await ask(owner, '昨天支付快递费 15 元，1 张')
  // Puts the expiry before the house's present day, so the plan is overdue without moving the
  // clock for other tests.
  await house.superuser.query(`update action_plans set expires_at = '2026-12-22' where id = $1`, [late.id])
  expect(await confirm(owner, late.id)).toMatchObject({ status: 410, body: { action_plan: { status: 'expired' } } })
  const { action_plan: dropped } = await ask(owner, '今天支付快递费 15 元，1 张')
  expect((await house.request(`POST /api/agent/action-plans/${dropped.id}/cancel`, owner)).status).toBe(200)
  expect(await confirm(owner, dropped.id)).toMatchObject({
    status: 409,
    body: { action_plan: { status: 'cancelled' } },
  })
})

it('forgets conversations that their people keep no longer, but not what was written', async () => {
  const told = await ask(owner, '今天支付快递费 5 元，1 张')
  await confirm(owner, told.action_plan.id)
  // Counts back from the house's clock and not from the database's `now()`, because the cleaning
  // is given that same clock.
  const age = (days: number) =>
    house.superuser.query(
      `update agent_sessions set last_activity_at = $2::timestamptz - $3 * interval '1 day' where id = $1`,
      [told.session_id, house.clock.now, days],
    )
  const session = async () => (await house.request(`GET /api/agent/sessions/${told.session_id}`, owner)).status
  const clean = () => removeOldConversations({ service: house.service, now: house.clock.now })
  // No retention has been chosen yet, and 100 days without activity are not enough to lose the
  // conversation.
  await age(100)
  await clean()
  expect(await session()).toBe(200)
  const expiring = async (days: number) =>
    (await house.request(`GET /api/agent/preferences/expiring-conversations?history_retention_days=${days}`, owner))
      .body
  // The limit is inclusive: at an age of 100 days the conversation counts for a retention of 30 or
  // 100 days, but not for 101.
  expect([await expiring(30), await expiring(100), await expiring(101)]).toEqual([
    { count: 1 },
    { count: 1 },
    { count: 0 },
  ])
  // With 30 days to keep, a conversation 100 days old is due, so from here the pin alone decides
  // whether it stays.
  await house.request('PATCH /api/agent/preferences', owner, { history_retention_days: 30 })
  const pin = (pinned: boolean) =>
    house.superuser.query('update agent_sessions set pinned = $2 where id = $1', [told.session_id, pinned])
  await pin(true)
  await clean()
  expect([await session(), await expiring(30)]).toEqual([200, { count: 0 }])
  await pin(false)
  await clean()
  expect(await session()).toBe(404)
  // The plan's row must outlive its conversation, as the record of what was confirmed.
  const { rows } = await house.superuser.query('select status from action_plans where id = $1', [told.action_plan.id])
  expect(rows).toEqual([{ status: 'completed' }])

  // However many have grown old in one day.
  await house.superuser.query(
    `insert into agent_sessions (workspace_id, id, user_id, last_activity_at, created_at)
     select $1, gen_random_uuid(), $2, '2020-01-01', '2020-01-01' from generate_series(1, 2500)`,
    [owner.workspaceId, owner.id],
  )
  await clean()
  const old = await house.superuser.query(`select 1 from agent_sessions where last_activity_at < '2021-01-01'`)
  expect(old.rowCount).toBe(0)
})

it('branches a conversation once, with what was said so far and without what is still open there', async () => {
  const told = await ask(owner, '支付办公费 300 元，今天，无附件')
  const next = await ask(owner, '银行存款还有多少？', goOn(told))
  const fork = async (more: object) =>
    house.request(`POST /api/agent/sessions/${told.session_id}/fork`, owner, {
      version: 1,
      chat_id: told.chat_id,
      ...more,
    })
  // Both requests carry the same `request_id` at the same time and must end in one branch.
  // `retry_run_id` names the second question, which comes back as a draft to send again.
  const again = { request_id: crypto.randomUUID(), retry_run_id: next.run_id }
  const [branch, same] = (await Promise.all([fork(again), fork(again)])).map(({ body }) => body)
  expect(branch.retry_draft).toMatchObject({ run_id: next.run_id, question: '银行存款还有多少？', attachments: [] })
  expect(same.session.id).toBe(branch.session.id)

  const { session } = (await house.request(`GET /api/agent/sessions/${branch.session.id}`, owner)).body
  expect(session.forkOrigin).toEqual({ sessionId: told.session_id, chatId: told.chat_id })
  // The history ends before the retried question, so two of the four messages are copied. The
  // copied plan is invalidated; otherwise one payment could be confirmed in both conversations.
  expect(session.messagesHistory).toMatchObject([
    { role: 'user', content: '支付办公费 300 元，今天，无附件' },
    { role: 'assistant', actionPlan: { status: 'invalidated', error_code: 'ACTION_PLAN_COPIED' } },
  ])
  // Branching leaves the original plan open, so it can still be confirmed where it was made.
  expect((await confirm(owner, told.action_plan.id)).status).toBe(200)
})
