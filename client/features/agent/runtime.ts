/*
 * Joins the parts of the assistant into one hook for screens. `useOpenRuntime` opens the
 * conversation for the scope given by the provider, `openRuntime` restores the last session from
 * storage, and a subscription on the shared state writes the session back whenever it changes.
 * `useAgentRuntime` then puts together that state, the values derived from it and a fixed set of
 * actions.
 */
import { useEffect } from 'react'
import { readStored, writeStored } from '#client/core/storage.ts'
import { dockPreferencesKey } from '#client/shell/assistant/dock-store.ts'
import type { AgentMode } from '#domain/agent/conversations/records.ts'
import type { StoredFile } from '#domain/files.ts'
import {
  createChat,
  forkConversation,
  retryRun,
  startNewConversation,
  switchToSession,
  updateChat,
} from './conversations/chats.ts'
import { cancelRun, resumeRun } from './conversations/runs.ts'
import { cancelActiveRun, type Question } from './conversations/send.ts'
import { isAwaitingSync } from './local/run-registry.ts'
import { useLocalRuns } from './local/runs.ts'
import {
  runtimeContextOf,
  selectSkillForNextRun,
  sendMessageForSurface,
  setAgentSource,
  setContextProfile,
  setContextSlot,
  setLegalContext,
  setModeForSurface,
  setPageContext,
  setPageContexts,
  setSurface,
} from './page/surroundings.ts'
import { cancelActionPlan, confirmActionPlan } from './plans/decide-plan.ts'
import { confirmBookkeepingDraftSession, validateBookkeepingDraftSession } from './plans/validate-drafts.ts'
import { useAgentPreferences } from './preferences.ts'
import { type AgentRuntimeScope, useAgentRuntimeScope } from './runtime-provider.tsx'
import { updateBookkeepingDraftSession } from './state/drafts.ts'
import { agentState, changeDraft, draftIn, isReadOnly, openFor, useAgentState } from './state/state.ts'

/**
 * Leaves `workspaceId` out, so a change in that alone opens nothing anew. With `null` the
 * comparison is false, as `undefined` never equals a string.
 */
const isSame = (one: AgentRuntimeScope | null, other: AgentRuntimeScope): boolean =>
  one?.person === other.person && one.siteKey === other.siteKey

/**
 * Person and site are both in the key, so each pair keeps its own last conversation.
 */
const lastKey = ({ person, siteKey }: AgentRuntimeScope): string => `${dockPreferencesKey(person, siteKey)}:session`

/** Opens the conversation of this person in this company where they left it. */
function openRuntime(scope: AgentRuntimeScope): void {
  // Several screens may use the hook at once; only the first opens the conversation, and the
  // others leave it as it stands.
  if (isSame(agentState().scope, scope)) return
  // Sets the new scope before a session is restored. The subscription below skips this change of
  // scope, so the stored session isn't overwritten before it is read.
  openFor(scope)
  // `s c` gives session `s` and chat `c`. With nothing stored, splitting the empty text gives one
  // empty part, and no session is switched to.
  const [sessionId, chatId] = (readStored(lastKey(scope)) ?? '').split(' ')
  if (sessionId) void switchToSession(sessionId, chatId)
}

useAgentState.subscribe(({ scope, sessionId, chatId }, before) => {
  // Writes only when session or chat changed within the same scope. Without the scope check, a
  // change of person could store one person's session under the other's key.
  if (!scope || scope !== before.scope || (sessionId === before.sessionId && chatId === before.chatId)) return
  // `join` turns a missing id into empty text, so a conversation with no session yet is stored
  // with an empty first part and nothing is reopened for it.
  writeStored(lastKey(scope), [sessionId, chatId].join(' '))
})

/**
 * A function gets the draft as it is at the time of the call, not as it was last rendered.
 */
function setComposerDraft(next: string | ((text: string) => string)): void {
  changeDraft({ text: typeof next === 'function' ? next(draftIn(agentState()).text) : next })
}

/**
 * Built once outside the hook, so these functions stay the same between renders and can be used as
 * effect dependencies.
 */
const actions = {
  startNewConversation,
  switchToSession,
  cancelActiveRun,
  cancelRun,
  resumeRun,
  retryRun,
  confirmActionPlan,
  cancelActionPlan,
  updateBookkeepingDraftSession,
  validateBookkeepingDraftSession,
  confirmBookkeepingDraftSession,
  createChat,
  updateChat,
  forkConversation,
  setComposerDraft,
  setComposerAttachments: (attachments: readonly StoredFile[]) => changeDraft({ attachments }),
  /** From the page of the assistant; `sendMessageForSurface` from elsewhere. */
  sendMessage: (asked: Question) => sendMessageForSurface('workspace', asked),
  sendMessageForSurface,
  setMode: (mode: AgentMode) => setModeForSurface('workspace', mode),
  setModeForSurface,
  setPageContext,
  setPageContexts,
  setSurface,
  setLegalContext,
  setContextProfile,
  setContextSlot,
  setAgentSource,
  selectSkillForNextRun,
}

/** For what shows the conversation: true once it is that of the present person and company. */
export function useOpenRuntime(): boolean {
  const scope = useAgentRuntimeScope()
  // Runs after the render, so the first render for a new scope still returns false and shows must
  // wait for true.
  useEffect(() => openRuntime(scope), [scope])
  // Called for its read, not its result: it brings the preferences into the cache, where
  // `prefersStreaming` looks them up.
  useAgentPreferences()
  return useAgentState((state) => isSame(state.scope, scope))
}

/**
 * The conversation with the assistant as it stands, what goes along with the next question, and all that can be done:
 * the same for every screen that shows it. `history` tells one that is loading from one that failed and from an empty
 * one.
 */
export function useAgentRuntime() {
  const isReady = useOpenRuntime()
  // Takes the whole state, so a component using this hook renders again on any change in it.
  const state = useAgentState()
  // Takes out what is returned under another name or shape; whatever stays in `rest` goes to
  // screens as it is. A new field of the state is therefore exposed unless it is named here.
  const { surface, modes, sessionId, chatId, chats, pageContext, pageContexts, contextProfile, ...others } = state
  const { bookkeepingDrafts, activeDraftId, ...rest } = others
  const draft = draftIn(state)
  const localRuns = useLocalRuns()
  return {
    ...rest,
    activeBookkeepingDraftSession: bookkeepingDrafts.find(({ id }) => id === activeDraftId) ?? null,
    ...actions,
    isReady,
    sessionId,
    chatId,
    chats,
    isChatReadOnly: isReadOnly(state),
    composerDraft: draft.text,
    composerAttachments: draft.attachments,
    mode: modes.workspace,
    modeForSurface: (of: keyof typeof modes) => modes[of],
    runtime: {
      surface,
      sessionId,
      pageContext,
      pageContexts,
      contextProfile,
      mode: modes.workspace,
      lastChangedBy: surface,
    },
    metadata: runtimeContextOf(state),
    localRuns,
    pendingLocalSyncCount: localRuns.filter(isAwaitingSync).length,
  }
}
