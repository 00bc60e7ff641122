/*
 * Tests goals and context figures through the HTTP routes, with a model that answers from a
 * script. The three tests share one house and one script, but each opens its own conversation. A
 * reply has to be pushed before the question that uses it up.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { calls, says, scriptedModel } from '../../testing/scripted-model.ts'

const { script, asked, settings } = await scriptedModel()
/**
 * The limit that the last test reckons with: 10,000 less 14 leaves 9,986.
 */
const house = await openHouse({ ...settings, AI_CONTEXT_TOKENS: '10000' })
const owner = await house.owner()
/**
 * Belongs to the same workspace, so the refusals below come from the person and not from the
 * workspace.
 */
const colleague = await house.memberOf(owner.workspaceId, 'finance_specialist')

const ask = async (question: string, more: object = {}) =>
  (await house.request('POST /api/agent/chat', owner, { question, ...more })).body

it('counts what a goal takes until its budget is spent, and lets only its person see it', async () => {
  script.push(says('好的'))
  const { session_id, chat_id } = await ask('你好')
  const path = `/api/agent/chats/${chat_id}/goal`
  const goal = async (method = 'GET', body?: object) => (await house.request(`${method} ${path}`, owner, body)).body
  expect(await goal()).toEqual({ goal: null })
  expect(await goal('PUT', { objective: '完成十二月对账', token_budget: 200 })).toMatchObject({
    goal: { objective: '完成十二月对账', status: 'active', tokensUsed: 0, remainingTokens: 200 },
  })

  // Each turn of this model takes 120 tokens.
  script.push(says('已核对一半'))
  await ask('继续', { session_id, chat_id })
  // The goal reaches the model in the first message of its input, though the question doesn't
  // mention it.
  expect(asked.at(-1)?.messages[0]?.content).toContain('完成十二月对账')
  expect(await goal()).toMatchObject({ goal: { status: 'active', tokensUsed: 120, remainingTokens: 80 } })
  script.push(says('又核对了一些'))
  await ask('继续', { session_id, chat_id })
  // Two turns make 240 of 200. The second was still let through with 80 left, as the budget is
  // compared after a step; what remains stops at 0 instead of going to -40.
  expect(await goal()).toMatchObject({ goal: { status: 'budget_limited', tokensUsed: 240, remainingTokens: 0 } })
  expect(await goal('PATCH', { status: 'active' })).toMatchObject({ code: 'GOAL_BUDGET_SPENT' })

  for (const method of ['GET', 'PATCH', 'DELETE']) {
    const body = method === 'PATCH' ? { status: 'paused' } : undefined
    expect((await house.request(`${method} ${path}`, colleague, body)).status).toBe(404)
  }
  // `true` also shows that the colleague's DELETE has removed nothing.
  expect(await goal('DELETE')).toEqual({ cleared: true })
  expect(await goal('DELETE')).toEqual({ cleared: false })
})

it('lets the model say that a goal is reached, only where there is one', async () => {
  script.push(says('好的'))
  const { session_id, chat_id } = await ask('你好')
  // A function, so that it looks at the latest call to the model each time.
  const offered = () => asked.at(-1)?.tools?.map((tool) => tool.function.name)
  expect(offered()).not.toContain('update_goal')
  await house.request(`PUT /api/agent/chats/${chat_id}/goal`, owner, { objective: '完成对账' })
  // Two replies for one question: the tool call, then the words that follow its result.
  script.push(calls('update_goal', { status: 'complete' }), says('目标已达成。'))
  await ask('对账已经完成', { session_id, chat_id })
  expect(offered()).toContain('update_goal')
  const { goal } = (await house.request(`GET /api/agent/chats/${chat_id}/goal`, owner)).body
  expect(goal).toMatchObject({ status: 'complete', tokenBudget: null, remainingTokens: null })
})

it('tells how much of the context a conversation takes up', async () => {
  script.push(says('这是一个有十二个字的答复'))
  const { session_id, chat_id } = await ask('abcdefgh')
  const stats = async (query = '') =>
    (await house.request(`GET /api/agent/sessions/${session_id}/stats${query}`, owner)).body
  // Twelve characters of Chinese and eight letters.
  const told = { message_count: 2, total_turns: 1, estimated_tokens: 14, context_limit: 10_000, remaining_tokens: 9986 }
  // 14 of 10,000 is 0.14 percent, told as 0.1.
  const rest = { session_name: 'abcdefgh', token_utilization_percent: 0.1, compact_strategy: 'safe' }
  expect(await stats()).toEqual({ ...told, ...rest })
  expect(await stats(`?chat=${chat_id}`)).toMatchObject(told)
  // An unknown chat is counted as empty, not refused.
  expect(await stats(`?chat=${crypto.randomUUID()}`)).toMatchObject({ message_count: 0, estimated_tokens: 0 })
  expect((await house.request(`GET /api/agent/sessions/${session_id}/stats`, colleague)).status).toBe(404)
})
