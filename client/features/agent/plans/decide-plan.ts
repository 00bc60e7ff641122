import { cancelPlan, confirmPlan } from '#client/core/plans.ts'
import { actionPlanFromToolResult } from '#domain/agent/conversations/records.ts'
import { type ActionPlan, supersededPlan } from '#domain/agent/plans/plans.ts'
import { openAgain } from '../conversations/chats.ts'
import { settleDraftOf } from '../state/drafts.ts'
import { agentState, setAgentState, showPlan } from '../state/state.ts'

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

export async function confirmActionPlan(id: string): Promise<void> {
  try {
    await decidePlan(id, confirmPlan)
  } catch (error) {
    // The plan that counts was made in another window.
    if (actionPlanFromToolResult(error)?.error_code === supersededPlan) void openAgain()
    throw error
  }
}
export const cancelActionPlan = async (id: string): Promise<void> => void (await decidePlan(id, cancelPlan))
