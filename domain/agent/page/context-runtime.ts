/*
 * Puts the surroundings of a question into the record that is sent with it. The profile is
 * normalized first, and the envelope and the source are then taken from that result, so the three
 * agree unless the caller brings an envelope of its own. Optional values that are missing become
 * null or an empty list, so every key is present.
 */
import type { AgentMode, AgentSurface } from '../conversations/records.ts'
import {
  type AgentContextEnvelope,
  type AgentContextProfile,
  type AgentSource,
  buildContextEnvelope,
  normalizeContextProfile,
} from './context-profile.ts'
import { type PageContextSet, type PageDescriptor, pageContextsActiveFirst } from './page-context.ts'

/** From where, about what and how somebody asks. It goes along with every question. */
export interface AgentRuntimeContext {
  version: 'agent-runtime.v1'
  surface: AgentSurface
  mode: AgentMode
  session_id: string | null
  chat_id: string | null
  workspace_id: string | null
  site_key: string
  active_run_id: string | null
  page_context: PageDescriptor | null
  page_contexts: PageDescriptor[]
  context_profile: AgentContextProfile
  context_envelope: AgentContextEnvelope
  agent_source: AgentSource
}

interface Surroundings {
  surface: AgentSurface
  mode: AgentMode
  sessionId: string | null
  chatId?: string | null
  workspaceId: string | null
  siteKey: string
  pageContext?: PageDescriptor | null
  pageContexts?: PageContextSet
  activeRunId?: string | null
  contextProfile?: AgentContextProfile
  /**
   * Taken as it is, without being compared with the profile. A caller passes one when slots are
   * required, since the envelope built here has no required slots.
   */
  envelope?: AgentContextEnvelope
}

export function buildRuntimeContext(given: Surroundings): AgentRuntimeContext {
  // Without a profile this gives the default one, and so the source 'cloud'.
  const profile = normalizeContextProfile(given.contextProfile)
  return {
    version: 'agent-runtime.v1',
    surface: given.surface,
    mode: given.mode,
    session_id: given.sessionId,
    chat_id: given.chatId ?? null,
    workspace_id: given.workspaceId,
    site_key: given.siteKey,
    active_run_id: given.activeRunId ?? null,
    page_context: given.pageContext ?? null,
    page_contexts: given.pageContexts ? pageContextsActiveFirst(given.pageContexts) : [],
    context_profile: profile,
    context_envelope: given.envelope ?? buildContextEnvelope(profile),
    agent_source: profile.source,
  }
}
