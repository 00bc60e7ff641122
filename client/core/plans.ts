import { actionPlansApi, agentToolsApi } from '#domain/agent/api.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { isRefusal } from '#domain/failures.ts'
import { queryClient } from './cache/client.ts'
import { currentWorkspaceId } from './company/current-id.ts'
import { notPossible } from './request/api-error.ts'
import { call } from './request/call.ts'

/** Has a tool check a change and lay it out. Nothing is written before the plan is confirmed. */
export async function proposePlan(
  tool: string,
  args: Record<string, unknown>,
  idempotencyKey: string = crypto.randomUUID(),
  otherwise = '未能生成操作方案，请稍后重试',
): Promise<ActionPlan> {
  const body = { arguments: args, idempotency_key: idempotencyKey }
  const { action_plan: plan, error } = await call(agentToolsApi.invoke, { params: { tool }, body })
  if (!plan) throw notPossible(error || otherwise)
  return plan
}

export async function confirmPlan(id: string): Promise<ActionPlan> {
  const { action_plan: plan } = await call(actionPlansApi.confirm, { params: { id } })
  // Tools of all areas write, so everything on the screen is read anew.
  if (plan.status === 'completed') void queryClient.invalidateQueries()
  return plan
}

export const cancelPlan = async (id: string): Promise<ActionPlan> =>
  (await call(actionPlansApi.cancel, { params: { id } })).action_plan

export function requireCompleted(plan: ActionPlan): ActionPlan {
  if (plan.status !== 'completed') throw notPossible(plan.error_message || '操作未完成，请稍后重试')
  return plan
}

/** Changes whose end is unknown, by what they were to do: tried again, they are made once. */
const unsure = new Map<string, string>()

/**
 * Saves through a tool, for screens on which pressing the button is the confirmation: rejects unless the change has been
 * made. Where people look at the plan first, take `proposePlan` and `confirmPlan` with an `ActionPlanCard` between them.
 */
export async function runPlan(tool: string, args: Record<string, unknown>): Promise<ActionPlan> {
  const change = JSON.stringify([currentWorkspaceId(), tool, args])
  const key = unsure.get(change) ?? crypto.randomUUID()
  unsure.set(change, key)
  try {
    const plan = await proposePlan(tool, args, key)
    const done = requireCompleted(plan.status === 'pending' ? await confirmPlan(plan.id) : plan)
    unsure.delete(change)
    return done
  } catch (error) {
    if (isRefusal(error)) unsure.delete(change)
    throw error
  }
}
