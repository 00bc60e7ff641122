import { showWarning } from '#client/core/errors/report.ts'
import type { AgentSurface } from '#domain/agent/conversations/records.ts'
import { leaveMissing } from '../conversations/chats.ts'
import type { Question } from '../conversations/send.ts'
import { sendMessageForSurface } from '../page/surroundings.ts'
import {
  type AgentState,
  agentState,
  type ComposerDraft,
  changeDraft,
  draftIn,
  isReadOnly,
  noGoal,
  putBack,
  setAgentState,
} from '../state/state.ts'

export const isUploading = (state: AgentState): boolean => draftIn(state).uploads.some(({ error }) => !error)

export function canSendDraft(state: AgentState): boolean {
  const { text, attachments } = draftIn(state)
  const isFilled = text.trim() !== '' || attachments.length > 0
  return isFilled && state.history === 'ready' && !state.isLoading && !isUploading(state) && !isReadOnly(state)
}

/**
 * Asks what was put together here. What isn't taken comes back to where it was written, whichever conversation is open
 * by then; answers whether it was.
 */
export async function sendDraft(
  surface: AgentSurface,
  questionOf: (draft: ComposerDraft) => Question,
): Promise<boolean> {
  const { scope, sessionId, chatId, ...state } = agentState()
  const { reviewFocus, ...written } = draftIn({ ...state, sessionId, chatId })
  // What a review should look at waits for the contract.
  const focus = written.attachments.length > 0 && { reviewFocus }
  const draft: ComposerDraft = { ...written, uploads: [], reviewFocus: '', goal: noGoal, ...focus }
  changeDraft({ text: '', attachments: [], ...(focus && { reviewFocus: '' }) })
  const isTaken = await sendMessageForSurface(surface, questionOf(draft)).catch((error: Error) => {
    setAgentState({ error })
    return false
  })
  const now = agentState()
  // Of another company or person nobody finds it in this one.
  if (isTaken || now.scope !== scope) return isTaken
  putBack(draft, { sessionId, chatId })
  if (now.sessionId !== sessionId || now.chatId !== chatId) {
    showWarning('消息没有发送', { description: '内容已放回原会话的输入框。' })
  } else if (sessionId) leaveMissing(now.error)
  return false
}
