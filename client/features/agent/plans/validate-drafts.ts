/*
 * Turns a voucher draft into a plan and later has that plan confirmed. Validation stores the
 * draft, has a plan proposed for its vouchers, links the two and puts the plan into the newest
 * message of the draft. Confirmation sends the linked plan through `decidePlan`. Failures on
 * either path go back into the draft through `record` and are thrown on, so the caller hears of
 * them too.
 */
import { confirmPlan, proposePlan } from '#client/core/plans.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { buildDraftBatch, type DraftBatch, IncompleteDraft } from '#domain/agent/drafts/draft-batch.ts'
import {
  applyDraftEvent,
  type BookkeepingDraftSession,
  type DraftEvent,
  type DraftValidationIssue,
} from '#domain/agent/drafts/drafts.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { describeFailure } from '#domain/failures.ts'
import { draftWith, updateBookkeepingDraftSession, voidPlansBefore } from '../state/drafts.ts'
import { agentState, setAgentState } from '../state/state.ts'
import { decidePlan } from './decide-plan.ts'

/** Stores what has become of a draft, unless its person has changed it or gone elsewhere meanwhile. */
function record(session: BookkeepingDraftSession, ...events: DraftEvent[]): BookkeepingDraftSession | undefined {
  // Compared by object, not by id: a draft that was replaced while the service was answering isn't
  // overwritten with the outcome for its former state.
  if (!agentState().bookkeepingDrafts.includes(session)) return undefined
  const now = new Date()
  // The events are folded with one shared time and stored once, so nobody sees a new plan beside
  // the issues of the old one.
  const next = events.reduce((draft, event) => applyDraftEvent(draft, event, now), session)
  updateBookkeepingDraftSession(next)
  return next
}

const failed = (message: string, entryId = '', fieldId = ''): DraftEvent => {
  const issue: DraftValidationIssue = { id: `${entryId}:${fieldId}`, entryId, fieldId, message }
  return { type: 'validation_updated', issues: [issue] }
}

/** Has the service check the vouchers and lay them out as a plan. What stands in the way is told in the draft as well. */
export async function validateBookkeepingDraftSession(
  session: BookkeepingDraftSession,
): Promise<BookkeepingDraftSession> {
  updateBookkeepingDraftSession(session)
  try {
    const plan = await planFor(buildDraftBatch(session))
    const ready = record(
      session,
      { type: 'action_plan_linked', actionPlanId: plan.id },
      { type: 'validation_updated', issues: [] },
    )
    if (ready) showDraftPlan(session.id, plan)
    // Without `ready` the plan isn't shown, and the answer is the draft as it stands now, or the
    // one handed in if it is gone.
    return ready ?? draftWith(session.id) ?? session
  } catch (error) {
    if (error instanceof IncompleteDraft) {
      const { message, entryId, fieldId } = error
      // `needs_input` is applied after the issue, so it has the last word on the status.
      record(session, failed(message, entryId, fieldId), { type: 'status_changed', status: 'needs_input' })
      throw notPossible(message)
    }
    record(session, failed(describeFailure(error).text))
    throw error
  }
}

function planFor({ items, ...batch }: DraftBatch): Promise<ActionPlan> {
  const [item] = items
  // Thrown inside the `try` of the validation, so this message ends up in the draft as well.
  if (!item) throw notPossible('凭证均已记账，没有需要校验的内容')
  if (items.length > 1) {
    return proposePlan('propose_journal_entry_batch', { ...batch, items }, undefined, '批量凭证草稿校验失败')
  }
  const { sourceEntryIds, input } = item
  const { draftSessionId } = batch
  return proposePlan(
    'propose_journal_entry',
    { draftSessionId, sourceEntryIds, ...input },
    undefined,
    '凭证草稿校验失败',
  )
}

/** In the newest message of the draft; the older ones show what it replaces. */
function showDraftPlan(draftId: string, plan: ActionPlan): void {
  voidPlansBefore(plan)
  const { messages } = agentState()
  const newest = messages.findLastIndex((message) => message.draft_session_id === draftId)
  const message = messages[newest]
  // Without a message of this draft the index is -1 and `message` is undefined. The check matters,
  // for `with(-1, …)` would replace the last message.
  if (message) setAgentState({ messages: messages.with(newest, { ...message, actionPlan: plan, action_plan: plan }) })
}

export async function confirmBookkeepingDraftSession(session: BookkeepingDraftSession): Promise<void> {
  const { status, actionPlanId, validationIssues } = session
  if (status !== 'ready_for_confirmation' || !actionPlanId || validationIssues.length > 0) {
    throw notPossible('当前草稿尚未通过最新校验')
  }
  updateBookkeepingDraftSession(session)
  try {
    await decidePlan(actionPlanId, confirmPlan)
  } catch (error) {
    record(session, failed(describeFailure(error).text))
    throw error
  }
}
