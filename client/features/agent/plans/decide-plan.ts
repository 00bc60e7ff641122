import { cancelPlan, confirmPlan } from '#client/core/plans.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { actionPlanFromToolResult } from '#domain/agent/conversations/records.ts'
import { isOutdated } from '#domain/agent/drafts/draft-plans.ts'
import type { BookkeepingDraftSession } from '#domain/agent/drafts/drafts.ts'
import { type ActionPlan, supersededPlan } from '#domain/agent/plans/plans.ts'
import { openAgain } from '../conversations/chats.ts'
import { settleDraftOf, updateBookkeepingDraftSession } from '../state/drafts.ts'
import { agentState, setAgentState, showPlan } from '../state/state.ts'

/** The button that was pressed goes with the decision, so whoever was there goes on writing. */
async function thenWrite(decide: () => Promise<unknown>): Promise<void> {
  const wasInside = document.activeElement?.closest('[data-action-plan-id]')
  await decide()
  if (wasInside) usePageAssistantDockStore.getState().summon()
}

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

const outdatedPlans = (drafts: readonly BookkeepingDraftSession[]): string[] =>
  agentState().messages.flatMap(({ actionPlan: plan }) =>
    plan && drafts.some((draft) => isOutdated(plan, draft)) ? [plan.id] : [],
  )

/** What was changed is kept in any case; a plan that says otherwise is taken back. */
export async function saveDraftEdits(session: BookkeepingDraftSession): Promise<void> {
  updateBookkeepingDraftSession(session)
  for (const id of outdatedPlans([session])) await cancelActionPlan(id)
}

export async function confirmActionPlan(id: string): Promise<void> {
  if (outdatedPlans(agentState().bookkeepingDrafts).includes(id)) {
    throw notPossible('草稿在此方案之后有修改，请展开填写并重新校验')
  }
  try {
    await thenWrite(() => decidePlan(id, confirmPlan))
  } catch (error) {
    // The plan that counts was made in another window.
    if (actionPlanFromToolResult(error)?.error_code === supersededPlan) void openAgain()
    throw error
  }
}
export const cancelActionPlan = (id: string): Promise<void> => thenWrite(() => decidePlan(id, cancelPlan))
