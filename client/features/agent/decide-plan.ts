import { cancelPlan, confirmPlan } from '#client/core/plans.ts'
import type { ActionPlan } from '#domain/agent/plans.ts'
import { actionPlanFromToolResult } from '#domain/agent/records.ts'
import { settleDraftOf } from './drafts.ts'
import { agentState, setAgentState, showPlan } from './state.ts'

/** Answers with the plan as it stands afterwards; every message that shows it follows. */
export async function decidePlan(id: string, decide: (id: string) => Promise<ActionPlan>): Promise<ActionPlan> {
  setAgentState({ pendingActionPlanId: id })
  try {
    const plan = await decide(id)
    showPlan(plan)
    settleDraftOf(plan)
    return plan
  } catch (error) {
    const plan = actionPlanFromToolResult(error)
    if (plan?.id === id) showPlan(plan)
    throw error
  } finally {
    if (agentState().pendingActionPlanId === id) setAgentState({ pendingActionPlanId: null })
  }
}

export const confirmActionPlan = async (id: string): Promise<void> => void (await decidePlan(id, confirmPlan))
export const cancelActionPlan = async (id: string): Promise<void> => void (await decidePlan(id, cancelPlan))
