/*
 * Checks what the model is told of a conversation so far, by reading the messages that the
 * scripted model was sent. One test lets the history outgrow the context, one lets a question wait
 * behind another, and one counts the queries it takes to open a long conversation. The small
 * context of 4000 tokens is there so that a few long answers are enough to overflow it.
 */
import pg from 'pg'
import { expect, it, vi } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { says, scriptedModel } from '../../testing/scripted-model.ts'

/**
 * No answer is given for unscripted questions here, so each test pushes all that the model will
 * say, summaries included.
 */
const { script, asked, settings } = await scriptedModel()
const house = await openHouse({ ...settings, AI_CONTEXT_TOKENS: '4000' })
const owner = await house.owner()
const ask = async (question: string, more: object = {}) =>
  (await house.request('POST /api/agent/chat', owner, { question, ...more })).body
/**
 * The tests cut off the first two messages of this and compare only what follows them.
 */
const lastAsked = () => (asked.at(-1)?.messages ?? []).map(({ role, content }) => `${role}: ${content}`)

it('sums up the oldest messages for the model once they no longer fit, and keeps all of them', async () => {
  script.push(says('账'.repeat(900)))
  const { session_id, chat_id, context_mode } = await ask('第一问')
  expect(context_mode).toBeUndefined()
  const place = { session_id, chat_id }
  for (const question of ['第二问', '第三问']) {
    script.push(says('簿'.repeat(900)))
    expect((await ask(question, place)).context_mode).toBeUndefined()
  }

  asked.length = 0
  // Two calls are expected for one question: the first answer serves as the summary, the second
  // goes to the person.
  script.push(says('要点：客户偏好月底付款。'), says('好的'))
  const answer = await ask('第四问', place)
  // The four are the first two questions with their answers; the third turn still fits and is
  // passed on word for word.
  expect(answer).toMatchObject({ answer: '好的', context_mode: 'derived', context_metadata: { source_count: 4 } })
  expect(asked).toHaveLength(2)
  expect(asked[0]?.messages[1]?.content).toMatch(/^用户：第一问\n助手：账+\n用户：第二问/)
  // A question stays with its answer, and the newest is told as it was.
  expect(lastAsked().slice(2)).toEqual([
    expect.stringContaining('客户偏好月底付款'),
    'user: 第三问',
    expect.stringMatching(/^assistant: 簿+$/),
    'user: 第四问',
  ])

  script.push(says('还是好的'))
  await ask('第五问', place)
  // One call more and not two, so the summary made before is used again.
  expect(asked).toHaveLength(3)
  const { session } = (await house.request(`GET /api/agent/sessions/${session_id}`, owner)).body
  // Five questions and five answers: the summary neither replaces a message nor counts as one.
  expect(session.messagesHistory).toHaveLength(10)
})

it('tells a question nothing of those that wait behind it, and each answer behind its question', async () => {
  script.push(says('好的'))
  const { session_id, chat_id } = await ask('你好')
  let speak = () => {}
  asked.length = 0
  // A promise runs its function at once, so `speak` is already the real one when the question is
  // asked.
  script.push(new Promise((done) => (speak = () => done(says('第一个回答')))), says('第二个回答'))
  const first = ask('慢慢想', { session_id, chat_id })
  await expect.poll(() => asked.length).toBe(1)
  const second = ask('然后呢', { session_id, chat_id })
  const queued = async () => (await house.superuser.query(`select 1 from agent_runs where status = 'queued'`)).rowCount
  // The second question has to be waiting before the first is answered, or nothing would be
  // tested.
  await expect.poll(queued).toBe(1)
  speak()
  expect([(await first).answer, (await second).answer]).toEqual(['第一个回答', '第二个回答'])
  const told = ['user: 你好', 'assistant: 好的', 'user: 慢慢想', 'assistant: 第一个回答', 'user: 然后呢']
  // The second question was asked before the first answer existed, yet the model is told that
  // answer ahead of it.
  expect(lastAsked().slice(2)).toEqual(told)
  script.push(says('再见'))
  await ask('谢谢', { session_id, chat_id })
  expect(lastAsked().slice(2)).toEqual([...told, 'assistant: 第二个回答', 'user: 谢谢'])
})

it('opens a conversation of 500 messages, each answer with its plan, by as few queries as one of four', async () => {
  script.push(says('好的'))
  const { session_id, chat_id } = await ask('你好')
  // Writes turns straight into the tables. Turn n takes the positions 2n+1 and 2n+2, so turn 1 has
  // 3 and 4 and turn 249 ends at 500; only the answer carries the plan.
  const addTurns = (first: number, last: number) =>
    house.superuser.query(
      `with plans as (
         insert into action_plans (workspace_id, id, user_id, idempotency_key, tool, tool_name, risk_level, input, preview, status, expires_at)
         select $1, gen_random_uuid(), $3, 'plan ' || n, 'x', 'x', 'write', '{}', '{"summary": "支付办公费"}', 'completed', now()
         from generate_series($4::int, $5::int) n returning id, idempotency_key)
       insert into agent_messages (workspace_id, chat_id, position, user_id, run_id, role, content, module, plan_id)
       select $1, $2, 2 * substr(idempotency_key, 6)::int + side, $3, id, case side when 1 then 'user' else 'assistant' end,
         repeat('借方和贷方相等。', 50), 'general', case side when 2 then id end
       from plans, generate_series(1, 2) side`,
      [owner.workspaceId, chat_id, owner.id, first, last],
    )
  // Spying on the prototype counts the queries of every client in this process, and they still
  // run.
  const queries = vi.spyOn(pg.Client.prototype, 'query')
  const queriesFor = async (messages: number) => {
    queries.mockClear()
    const { body } = await house.request(`GET /api/agent/sessions/${session_id}`, owner)
    expect(body.session.messagesHistory).toHaveLength(messages)
    expect(body.session.messagesHistory.at(-1).actionPlan.status).toBe('completed')
    return queries.mock.calls.length
  }
  await addTurns(1, 1)
  const few = await queriesFor(4)
  await addTurns(2, 249)
  // If the spy saw nothing, zero would equal zero and the comparison below would prove nothing.
  expect(few).toBeGreaterThan(0)
  expect(await queriesFor(500)).toBe(few)
})
