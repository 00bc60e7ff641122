import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { draftVouchersOf } from '#domain/agent/drafts/draft-replies.ts'
import { type AgentState, useAgentState } from '../state/state.ts'

/** How a question can end without an answer: the answer before it still holds. */
export const unanswered: readonly string[] = ['streaming', 'local-opencode', 'cancelled', 'interrupted', 'timed-out']

const newestAnswer = ({ messages }: AgentState) =>
  messages.findLast(({ role, module }) => role === 'assistant' && !unanswered.includes(module))

const isClosed = ({ chats, chatId }: AgentState) => chats.some(({ id, status }) => id === chatId && status !== 'active')

/**
 * Whether the conversation can be gone on with at this answer: only the newest one's form counts, or a question that
 * was settled long ago would be answered once more.
 */
export const useIsNewest = ({ run_id: runId }: AgentMessage): boolean =>
  useAgentState((state) => newestAnswer(state)?.run_id === runId && !isClosed(state))

/** The draft of this answer, unless a later one goes on with it. */
export const useDraftOf = ({ run_id: runId, draft_session_id: draftId }: AgentMessage) =>
  useAgentState((state) => {
    const { activeDraftId, bookkeepingDrafts, messages } = state
    if (!draftId || draftId !== activeDraftId || isClosed(state)) return undefined
    const newest = messages.findLast((message) => message.draft_session_id === draftId)
    return newest?.run_id === runId ? bookkeepingDrafts.find(({ id }) => id === draftId) : undefined
  })

/** A later answer has the same voucher as it stands now. */
export const useIsReplaced = (message: AgentMessage): boolean =>
  useAgentState(({ messages }) => {
    const own = draftVouchersOf(message).map((voucher) => voucher.draft_entry_id)
    const isSame = (later: AgentMessage) => draftVouchersOf(later).some(({ draft_entry_id: id }) => own.includes(id))
    return own.length > 0 && messages.findLast(isSame)?.run_id !== message.run_id
  })
