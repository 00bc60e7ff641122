import {
  cancelActionPlan,
  cancelActiveRun,
  cancelRun,
  confirmActionPlan,
  createChat,
  forkConversation,
  resumeRun,
  retryRun,
  sendMessage,
  startNewConversation,
  switchToSession,
  updateChat,
} from './conversation.ts'
import { draftKey, setComposerDraft, useAgentState } from './state.ts'

const actions = {
  sendMessage,
  startNewConversation,
  switchToSession,
  cancelActiveRun,
  cancelRun,
  resumeRun,
  retryRun,
  confirmActionPlan,
  cancelActionPlan,
  createChat,
  updateChat,
  forkConversation,
  setComposerDraft,
}

/** The conversation with the assistant as it stands, and all that can be done in it, for whichever screen shows it. */
export function useAgentRuntime() {
  const state = useAgentState()
  const { sessionId, chatId, chats, drafts, isStreaming } = state
  return {
    ...state,
    ...actions,
    composerDraft: drafts[draftKey({ sessionId, chatId })] ?? '',
    isLoading: isStreaming,
    isChatReadOnly: chats.some(({ id, status }) => id === chatId && status !== 'active'),
  }
}
