import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { draftFromHistory, replacesPlan, settleDraft } from '#domain/agent/drafts/draft-plans.ts'
import { draftProposalOf, draftSessionFrom, mergeDraftProposal } from '#domain/agent/drafts/draft-replies.ts'
import type { BookkeepingDraftSession } from '#domain/agent/drafts/drafts.ts'
import { type ActionPlan, supersededPlan } from '#domain/agent/plans/plans.ts'
import { isRecord } from '#domain/records.ts'
import { agentState, setAgentState } from './state.ts'

const keyOf = (id: string) => `zelm_bookkeeping_draft:${id}`

const isDraftSession = (value: unknown): value is BookkeepingDraftSession =>
  isRecord(value) &&
  [value.id, value.conversationId, value.status].every((text) => typeof text === 'string') &&
  Array.isArray(value.entries)

export function loadDraftSession(id: string, storage: Storage): BookkeepingDraftSession | undefined {
  const text = storage.getItem(keyOf(id))
  if (text === null) return undefined
  try {
    const stored: unknown = JSON.parse(text)
    if (isDraftSession(stored)) return stored
  } catch {
    // No JSON: no draft either.
  }
  storage.removeItem(keyOf(id))
  return undefined
}

/** A full store loses nothing while the page is open. */
export function saveDraftSession(session: BookkeepingDraftSession, storage: Storage): void {
  try {
    storage.setItem(keyOf(session.id), JSON.stringify(session))
  } catch (error) {
    console.warn('[Bookkeeping Draft] Not stored:', error)
  }
}

/** Some browsers refuse even to name their storage. */
function inThisTab<T>(work: (storage: Storage) => T): T | undefined {
  try {
    return work(sessionStorage)
  } catch {
    return undefined
  }
}

export const draftWith = (wanted: string): BookkeepingDraftSession | undefined =>
  agentState().bookkeepingDrafts.find(({ id }) => id === wanted)

export function updateBookkeepingDraftSession(session: BookkeepingDraftSession): void {
  keep(session)
  setAgentState({ activeDraftId: session.id })
}

function keep(session: BookkeepingDraftSession): void {
  inThisTab((storage) => saveDraftSession(session, storage))
  setAgentState(({ bookkeepingDrafts: drafts }) => ({
    bookkeepingDrafts: [...drafts.filter(({ id }) => id !== session.id), session],
  }))
}

/** Every complete answer comes by here: what it drafts joins the draft that it names, and its plan replaces older ones. */
export function applyDraftFromReply(runId: string): void {
  const now = new Date()
  const reply = agentState().messages.findLast(({ role, run_id }) => role === 'assistant' && run_id === runId)
  if (!reply) return
  if (reply.actionPlan) voidPlansBefore(reply.actionPlan)
  const proposal = draftProposalOf(reply, now)
  if (!proposal) return
  const id = proposal.draftSessionId
  const existing = draftWith(id) ?? inThisTab((storage) => loadDraftSession(id, storage))
  updateBookkeepingDraftSession(
    existing
      ? mergeDraftProposal(existing, proposal, now)
      : draftSessionFrom(proposal, agentState().sessionId ?? 'pending', now),
  )
}

/** The service has done so already; messages that show such a plan learn of it here. */
export function voidPlansBefore(newer: ActionPlan): void {
  setAgentState(({ messages }) => ({
    messages: messages.map((message) => {
      const { actionPlan: older } = message
      if (older?.status !== 'pending' || !replacesPlan(newer, older)) return message
      const plan: ActionPlan = { ...older, status: 'invalidated', error_code: supersededPlan }
      return { ...message, actionPlan: plan, action_plan: plan }
    }),
  }))
}

/** Also a plan that was confirmed in the conversation closes the draft's entries. */
export function settleDraftOf(plan: ActionPlan): void {
  const session = draftWith(String(plan.input_payload.draft_session_id))
  if (session && plan.status === 'completed') keep(settleDraft(session, plan, new Date()))
}

/** Brings back the draft on which the newest message of an opened conversation works. */
export function reopenDraft(messages: readonly AgentMessage[]): void {
  const id = messages.findLast((message) => message.draft_session_id)?.draft_session_id
  const conversation = agentState().sessionId ?? 'pending'
  const stored =
    id &&
    (inThisTab((storage) => loadDraftSession(id, storage)) ?? draftFromHistory(messages, id, conversation, new Date()))
  if (!stored) return
  keep(stored)
  setAgentState({ activeDraftId: stored.id })
}
