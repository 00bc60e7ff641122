/*
 * Checks the requests that the functions in `requests.ts` send and how they read sparse answers.
 * `serve` stands in for the service and records what was sent, and `told` reduces each record to a
 * route and a body for comparison.
 */
import { beforeEach, expect, it } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { json, serve } from '#client/core/testing/service.ts'
import { clearChatGoal, createChatGoal, fetchChatGoal, fetchSessionStats, sendAgentChat } from './requests.ts'

beforeEach(() => storeWorkspaceId('w1'))

const told = (sent: ReturnType<typeof serve>) => sent.map(({ method, path, body }) => [`${method} ${path}`, body])

it('sends a budget only where there is one, and reads an answer without a goal as none', async () => {
  const answer = () => json({})
  const goal = '/api/agent/chats/c1/goal'
  const sent = serve({ [`PUT ${goal}`]: answer, [`GET ${goal}`]: answer, [`DELETE ${goal}`]: answer })
  // A budget of 0 is treated like a missing one, so the first expected body below has no
  // `token_budget`.
  await createChatGoal('c1', { objective: '对账', tokenBudget: 0 })
  await createChatGoal('c1', { objective: '对账', tokenBudget: 5000 })
  // The stub answers `{}`, so a missing `goal` must become `null` and a missing `cleared` must
  // become `false`.
  expect(await fetchChatGoal('c1')).toBeNull()
  expect(await clearChatGoal('c1')).toBe(false)
  expect(told(sent).slice(0, 2)).toEqual([
    [`PUT ${goal}`, { objective: '对账' }],
    [`PUT ${goal}`, { objective: '对账', token_budget: 5000 }],
  ])
})

it('asks for a whole conversation where no chat is named, and sends a question as it is, once', async () => {
  const failed = () => json({ code: 'AI_UNAVAILABLE', message: 'AI 服务暂时不可用' }, 503)
  const sent = serve({ 'GET /api/agent/sessions/s1/stats': () => json({}), 'POST /api/agent/chat': failed })
  await fetchSessionStats('s1')
  await fetchSessionStats('s1', 'c1')
  const question = { question: '试用期多长', module: 'compliance_qa', new_conversation: true }
  await expect(sendAgentChat(question)).rejects.toThrow('AI 服务暂时不可用')
  // Compares the whole list: a repeated question after the 503 would show up as a fourth entry.
  expect(told(sent)).toEqual([
    ['GET /api/agent/sessions/s1/stats', undefined],
    ['GET /api/agent/sessions/s1/stats?chat=c1', undefined],
    ['POST /api/agent/chat', question],
  ])
})
