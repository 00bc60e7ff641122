import { create } from 'zustand'
import { subscribeWorkspaceScope } from '#client/core/workspace/scope.ts'
import { showUnsavedWork, watchUnsavedWork } from '#client/shell/unsaved-work.ts'
import { defaultModeForSurface } from '#domain/agent/conversations/modes.ts'
import type { AgentChat, AgentMessage, AgentMode, AgentRun, AgentSurface } from '#domain/agent/conversations/records.ts'
import type { BookkeepingDraftSession } from '#domain/agent/drafts/drafts.ts'
import {
  type AgentContextProfile,
  type AgentSkillRef,
  DefaultContextProfile,
} from '#domain/agent/page/context-profile.ts'
import { buildPageContextSet, type PageContextSet, type PageDescriptor } from '#domain/agent/page/page-context.ts'
import { type ActionPlan, mergeActionPlan } from '#domain/agent/plans/plans.ts'
import type { StoredFile } from '#domain/files.ts'
import type { AgentRuntimeScope } from '../runtime-provider.tsx'

interface Conversation {
  messages: AgentMessage[]
  sessionId: string | null
  chatId: string | null
  chats: AgentChat[]
  /** Takes no question while the service is being told. */
  closingChatId: string | null
  forkOrigin: { sessionId: string; chatId: string } | null
  /** The history of a conversation is on its way, could not be read, or is there. */
  history: 'loading' | 'failed' | 'ready'
  /** A question is under way; `isStreaming` says that its answer comes word by word. */
  isLoading: boolean
  isStreaming: boolean
  activeRunId: string | null
  /** By whose instructions the present question is answered. */
  activeSkill: AgentSkillRef | null
  lastRunId: string | null
  /** What may need attention: still under way, or ended without an answer. */
  pendingRuns: AgentRun[]
  pendingActionPlanId: string | null
  /** Of the vouchers in the making, those that belong to this conversation. */
  activeDraftId: string | null
  error: Error | null
}

/** A file on its way to the service, or one that didn't get there. */
export interface Upload {
  id: string
  file: File
  error: string | null
}

/** What was put together and not sent. */
export interface ComposerDraft {
  text: string
  attachments: readonly StoredFile[]
  uploads: readonly Upload[]
  /** What the review of an attached contract should look at besides. */
  reviewFocus: string
  /** A goal as it is being put into words. */
  goal: { objective: string; budget: string }
}

export interface AgentState extends Conversation {
  /** Whose all this is; null until somebody has opened it. */
  scope: AgentRuntimeScope | null
  /** From where the last question came. */
  surface: AgentSurface
  modes: Record<AgentSurface, AgentMode>
  pageContext: PageDescriptor | null
  pageContexts: PageContextSet
  contextProfile: AgentContextProfile
  legalContext: object | null
  /** By conversation. */
  drafts: Readonly<Record<string, ComposerDraft>>
  /** Vouchers in the making, of all conversations that were open. */
  bookkeepingDrafts: readonly BookkeepingDraftSession[]
}

const noConversation = (): Conversation => ({
  messages: [],
  sessionId: null,
  chatId: null,
  chats: [],
  closingChatId: null,
  forkOrigin: null,
  history: 'ready',
  isLoading: false,
  isStreaming: false,
  activeRunId: null,
  activeSkill: null,
  lastRunId: null,
  pendingRuns: [],
  pendingActionPlanId: null,
  activeDraftId: null,
  error: null,
})

const nothing = (): AgentState => ({
  ...noConversation(),
  scope: null,
  surface: 'workspace',
  modes: { copilot: defaultModeForSurface('copilot'), workspace: defaultModeForSurface('workspace') },
  pageContext: null,
  pageContexts: buildPageContextSet(),
  contextProfile: DefaultContextProfile,
  legalContext: null,
  drafts: {},
  bookkeepingDrafts: [],
})

/** Outside of all components: neither a hidden page nor a closed panel ends an answer or begins a second one. */
export const useAgentState = create<AgentState>()(nothing)

watchUnsavedWork(() => Object.keys(useAgentState.getState().drafts).length > 0, 'AI 助手')
useAgentState.subscribe(showUnsavedWork)

export const { getState: agentState, setState: setAgentState } = useAgentState

let open = new AbortController()
/** Aborted when the conversation is left: whatever comes later belongs to one that is no longer open. */
export const openConversation = (): AbortSignal => open.signal

export function leaveConversation(next: Partial<AgentState> = {}): void {
  open.abort()
  open = new AbortController()
  setAgentState({ ...noConversation(), ...next })
}

/** Of one person in one company nothing stays for another. */
export const openFor = (scope: AgentRuntimeScope | null): void => leaveConversation({ ...nothing(), scope })
subscribeWorkspaceScope(() => openFor(null))

/** Gives the answer to a run other content. */
export function changeMessage(runId: string, change: (message: AgentMessage) => Partial<AgentMessage>): void {
  setAgentState(({ messages }) => ({
    messages: messages.map((message) =>
      message.role === 'assistant' && message.run_id === runId ? { ...message, ...change(message) } : message,
    ),
  }))
}

/** The plan that a message shows after another copy of it, or a newer plan, has come. */
export function withPlan({ actionPlan }: Pick<AgentMessage, 'actionPlan'>, incoming: ActionPlan | undefined) {
  const plan = mergeActionPlan(actionPlan, incoming)
  return plan && { actionPlan: plan, action_plan: plan }
}

export function showPlan(plan: ActionPlan): void {
  setAgentState(({ messages }) => ({
    messages: messages.map((message) =>
      message.actionPlan?.id === plan.id ? { ...message, ...withPlan(message, plan) } : message,
    ),
  }))
}

export function upsertRun(run: AgentRun): void {
  setAgentState(({ pendingRuns }) => ({
    lastRunId: run.id,
    pendingRuns: pendingRuns.some(({ id }) => id === run.id)
      ? pendingRuns.map((other) => (other.id === run.id ? run : other))
      : [run, ...pendingRuns],
  }))
}

/** Questions of the open chat that have no answer yet. */
export const runsToRecover = ({ pendingRuns }: Pick<AgentState, 'pendingRuns'>): AgentRun[] =>
  pendingRuns.filter(({ status }) => status !== 'completed')

export type Place = Pick<AgentState, 'sessionId' | 'chatId'>

/** The key by which a conversation's drafts, files and the like are kept. */
export const keyOfPlace = ({ sessionId, chatId }: Place): string => JSON.stringify([sessionId, chatId])

export const noGoal: ComposerDraft['goal'] = { objective: '', budget: '' }
const emptyDraft: ComposerDraft = { text: '', attachments: [], uploads: [], reviewFocus: '', goal: noGoal }
export const draftIn = (state: Place & Pick<AgentState, 'drafts'>): ComposerDraft =>
  state.drafts[keyOfPlace(state)] ?? emptyDraft

export function changeDraft(change: Partial<ComposerDraft>, place: Place = agentState()): void {
  const key = keyOfPlace(place)
  setAgentState(({ drafts: { [key]: before = emptyDraft, ...others } }) => {
    const draft = { ...before, ...change }
    const texts = [draft.text, draft.reviewFocus, ...Object.values(draft.goal)]
    const isEmpty = !texts.some(Boolean) && draft.attachments.length + draft.uploads.length === 0
    return { drafts: isEmpty ? others : { ...others, [key]: draft } }
  })
}

/** Puts what was written before what stands there by now; neither of them goes. */
export function putBack(draft: ComposerDraft, place: Place): void {
  const now = draftIn({ ...place, drafts: agentState().drafts })
  const lines = (one: string, other: string) => [one, other].filter(Boolean).join('\n')
  changeDraft(
    {
      text: lines(draft.text, now.text),
      attachments: [...draft.attachments, ...now.attachments],
      uploads: [...draft.uploads, ...now.uploads],
      reviewFocus: lines(draft.reviewFocus, now.reviewFocus),
      goal: now.goal.objective ? now.goal : draft.goal,
    },
    place,
  )
}

/** Of deleted conversations nobody would find them again. */
export const dropDrafts = (sessionIds: readonly string[]): void =>
  setAgentState(({ drafts }) => ({
    drafts: Object.fromEntries(Object.entries(drafts).filter(([key]) => !sessionIds.includes(JSON.parse(key)[0]))),
  }))

export function moveDraft(from: Place, to: Place): void {
  const draft = draftIn({ ...from, drafts: agentState().drafts })
  if (draft === emptyDraft || keyOfPlace(from) === keyOfPlace(to)) return
  changeDraft(emptyDraft, from)
  putBack(draft, to)
}

/** Ids come with the first answer; what is being typed meanwhile goes along. */
export function adopt(place: { sessionId: string; chatId: string }): void {
  moveDraft(agentState(), place)
  setAgentState(({ chats }) => ({
    ...place,
    chats: chats.some(({ id }) => id === place.chatId)
      ? chats
      : [...chats, { id: place.chatId, title: null, status: 'active' }],
  }))
}

/** A closed chat can be read only. */
export const isReadOnly = ({ chats, chatId }: Pick<AgentState, 'chats' | 'chatId'>): boolean =>
  chats.some(({ id, status }) => id === chatId && status !== 'active')
