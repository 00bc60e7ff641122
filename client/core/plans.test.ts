/*
 * Checks that `runPlan` turns one press of a button into a proposed and confirmed plan, rejects
 * with a message when that fails, and uses its idempotency key again while the outcome is unknown.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { storeWorkspaceId } from './company/current-id.ts'
import { runPlan } from './plans.ts'
import { json, pathsOf, type SentRequest, serve } from './testing/service.ts'

const plan = (status: ActionPlan['status'], error_message: string | null = null) => ({
  action_plan: { id: 'p', status, error_message },
})
const invoke = 'POST /api/agent/tools/apply_contract_upsert/invoke'
const confirm = 'POST /api/agent/action-plans/p/confirm'
const save = () => runPlan('apply_contract_upsert', { title: '租赁合同' })
/**
 * Confirmations carry no key and drop out here, which leaves one key for each proposal.
 */
const keysIn = (sent: SentRequest[]) =>
  sent.flatMap(({ body }) => (body as { idempotency_key?: string } | undefined)?.idempotency_key ?? [])

beforeEach(() => {
  storeWorkspaceId('w')
  vi.spyOn(console, 'error').mockReturnValue()
})

it('saves by having a plan made and carried out', async () => {
  const sent = serve({ [invoke]: () => json(plan('pending')), [confirm]: () => json(plan('completed')) })
  expect(await save()).toMatchObject({ status: 'completed' })
  await save()
  expect(pathsOf(sent)).toEqual([invoke, confirm, invoke, confirm])
  // Success forgets the key, so saving the same content again counts as a new change.
  expect(new Set(keysIn(sent)).size).toBe(2)
})

// The columns are the answer to the proposal, the answer to the confirmation, and the message
// expected. The first two cases end before confirming.
it.each([
  ['the tool says why it can not', { error: '合同编号已存在' }, {}, '合同编号已存在'],
  ['there is no plan', {}, {}, '未能生成操作方案，请稍后重试'],
  ['the plan failed', plan('pending'), plan('failed', '期间已关闭'), '期间已关闭'],
  ['the plan is not done', plan('pending'), plan('executing'), '操作未完成，请稍后重试'],
])('rejects when %s', async (_, proposed, confirmed, message) => {
  serve({ [invoke]: () => json(proposed), [confirm]: () => json(confirmed) })
  await expect(save()).rejects.toThrow(message)
})

it('saves once when the answer was lost and the button is pressed again', async () => {
  const answers = [() => Promise.reject(new TypeError('Failed to fetch')), () => json(plan('completed'))]
  const sent = serve({
    // Two answers are left until the first confirmation takes one. After that the service reports
    // the plan as completed: it was carried out, though the answer got lost.
    [invoke]: () => json(plan(answers.length === 2 ? 'pending' : 'completed')),
    [confirm]: () => (answers.shift() as () => Response)(),
  })
  await expect(save()).rejects.toThrow()
  expect(await save()).toMatchObject({ status: 'completed' })
  // The second press finds a completed plan and doesn't confirm it again.
  expect(pathsOf(sent)).toEqual([invoke, confirm, invoke])
  expect(new Set(keysIn(sent)).size).toBe(1)
})
