import { create } from 'zustand'
import { defaultModeForSurface } from '#domain/agent/modes.ts'
import { type ActionPlan, mergeActionPlan } from '#domain/agent/plans.ts'
import type { AgentChat, AgentMessage, AgentMode, AgentRun, AgentSurface } from '#domain/agent/records.ts'

export interface AgentState {
  messages: AgentMessage[]
  sessionId: string | null
  chatId: string | null
  chats: AgentChat[]
  forkOrigin: { sessionId: string; chatId: string } | null
  isStreaming: boolean
  /** The history of a conversation is on its way, could not be read, or is there. */
  history: 'loading' | 'failed' | 'ready'
  activeRunId: string | null
  lastRunId: string | null
  /** What may need attention: still under way, or ended without an answer. */
  pendingRuns: AgentRun[]
  pendingActionPlanId: string | null
  error: string | null
  modes: Record<AgentSurface, AgentMode>
  /** What was typed and not sent, by conversation. */
  drafts: Readonly<Record<string, string>>
}

const empty = (): AgentState => ({
  messages: [],
  sessionId: null,
  chatId: null,
  chats: [],
  forkOrigin: null,
  isStreaming: false,
  history: 'ready',
  activeRunId: null,
  lastRunId: null,
  pendingRuns: [],
  pendingActionPlanId: null,
  error: null,
  modes: { copilot: defaultModeForSurface('copilot'), workspace: defaultModeForSurface('workspace') },
  drafts: {},
})

/** Outside of all components: neither a hidden page nor a closed panel ends an answer or begins a second one. */
export const useAgentState = create<AgentState>()(empty)

export const { getState: agentState, setState: setAgentState } = useAgentState

/** Everything that is late belongs to a conversation that is no longer open. */
let version = 0
export const agentVersion = (): number => version

export function leaveConversation(next: Partial<AgentState> = {}): void {
  version += 1
  const { modes, drafts } = agentState()
  setAgentState({ ...empty(), modes, drafts, ...next })
}

export function forgetEverything(): void {
  version += 1
  setAgentState(empty())
}

/** Gives the messages that belong to a run other content. */
export function changeMessage(runId: string, change: (message: AgentMessage) => Partial<AgentMessage>): void {
  setAgentState(({ messages }) => ({
    messages: messages.map((message) =>
      message.role === 'assistant' && message.run_id === runId ? { ...message, ...change(message) } : message,
    ),
  }))
}

export function showPlan(plan: ActionPlan): void {
  setAgentState(({ messages }) => ({
    messages: messages.map((message) => {
      if (message.actionPlan?.id !== plan.id) return message
      const merged = mergeActionPlan(message.actionPlan, plan) ?? plan
      return { ...message, actionPlan: merged, action_plan: merged }
    }),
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

export const draftKey = ({ sessionId, chatId }: Pick<AgentState, 'sessionId' | 'chatId'>): string =>
  JSON.stringify([sessionId, chatId])

export function setComposerDraft(text: string, key = draftKey(agentState())): void {
  setAgentState(({ drafts: { [key]: _, ...others } }) => ({ drafts: text ? { ...others, [key]: text } : others }))
}

/** Ids come with the first answer; what is being typed meanwhile goes along. */
export function adopt({ sessionId, chatId }: { sessionId: string; chatId: string }): void {
  const before = draftKey(agentState())
  const after = draftKey({ sessionId, chatId })
  const { drafts } = agentState()
  const typed = drafts[before]
  setAgentState(({ chats }) => ({
    sessionId,
    chatId,
    chats: chats.some(({ id }) => id === chatId) ? chats : [...chats, { id: chatId, title: null, status: 'active' }],
  }))
  if (before === after || !typed) return
  setComposerDraft('', before)
  if (!drafts[after]) setComposerDraft(typed, after)
}
