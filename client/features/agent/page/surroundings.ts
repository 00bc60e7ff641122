import type { AgentMode, AgentSurface } from '#domain/agent/conversations/records.ts'
import {
  type AgentContextProfile,
  type AgentSkillRef,
  type AgentSource,
  buildContextEnvelope,
  type ContextSlot,
  type ContextSlotValue,
  normalizeContextProfile,
  withAgentSource,
  withContextSlot,
} from '#domain/agent/page/context-profile.ts'
import { buildRuntimeContext } from '#domain/agent/page/context-runtime.ts'
import {
  type PageContextSet,
  type PageDescriptor,
  pageContextsActiveFirst,
  withPageContext,
} from '#domain/agent/page/page-context.ts'
import { type Question, send } from '../conversations/send.ts'
import { type AgentState, agentState, setAgentState } from '../state/state.ts'

export const setSurface = (surface: AgentSurface): void => setAgentState({ surface })

export const setModeForSurface = (surface: AgentSurface, mode: AgentMode): void =>
  setAgentState(({ modes }) => (modes[surface] === mode ? {} : { modes: { ...modes, [surface]: mode } }))

export function setPageContext(page: PageDescriptor | null): void {
  setAgentState(({ pageContext, pageContexts }) => {
    if (page === pageContext) return {}
    return { pageContext: page, ...(page && { pageContexts: withPageContext(pageContexts, page) }) }
  })
}

export const setPageContexts = (pageContexts: PageContextSet): void =>
  setAgentState({ pageContexts, pageContext: pageContextsActiveFirst(pageContexts)[0] ?? null })

const changeProfile = (change: (profile: AgentContextProfile) => AgentContextProfile): void =>
  setAgentState(({ contextProfile }) => ({ contextProfile: change(contextProfile) }))

export const setContextProfile = (profile: AgentContextProfile): void =>
  changeProfile(() => normalizeContextProfile(profile))
export const setContextSlot = (slot: ContextSlot, value: ContextSlotValue): void =>
  changeProfile((profile) => withContextSlot(profile, slot, value))
export const setAgentSource = (source: AgentSource): void =>
  changeProfile((profile) => withAgentSource(profile, source))

export function setLegalContext(legalContext?: object | null): void {
  setAgentState({ legalContext: legalContext ?? null })
  setContextSlot('legal_case', legalContext ? 'on_demand' : 'off')
}

export function selectSkillForNextRun(skill?: Omit<AgentSkillRef, 'source'> | null): void {
  const skills: AgentSkillRef[] = skill ? [{ ...skill, source: 'cloud' }] : []
  changeProfile((profile) => withContextSlot({ ...profile, skills }, 'skill_metadata', skill ? 'on_demand' : 'off'))
}

/** What would go along if somebody asked now. */
export const runtimeContextOf = (
  state: AgentState,
  { surface = state.surface, ...rest }: Partial<Parameters<typeof buildRuntimeContext>[0]> = {},
) =>
  buildRuntimeContext({
    ...state,
    surface,
    mode: state.modes[surface],
    workspaceId: state.scope?.workspaceId ?? null,
    siteKey: state.scope?.siteKey ?? 'cn',
    ...rest,
  })

/** Answers whether the service has taken the question; if not, whoever asked keeps what was put together. */
export async function sendMessageForSurface(surface: AgentSurface, asked: Question): Promise<boolean> {
  const state = agentState()
  const { contextProfile: profile } = state
  const pageContext = asked.pageContext ?? state.pageContext
  const legalContext = asked.legalContext ?? state.legalContext
  const wanted: ContextSlot[] = [
    ...(pageContext ? ['page' as const] : []),
    ...(legalContext ? ['legal_case' as const] : []),
  ]
  const envelope = buildContextEnvelope(
    profile,
    wanted.filter((slot) => profile.slots[slot] !== 'off'),
  )
  const context = runtimeContextOf(state, { surface, pageContext, envelope })
  const isEnabled = (slot: ContextSlot) => envelope.enabled_slots.includes(slot)
  setSurface(surface)
  // A skill is chosen for one question; while that is answered, one may be chosen for the next.
  const hadSkill = profile.skills.length > 0
  if (hadSkill) selectSkillForNextRun(null)
  const isTaken = await send(
    {
      ...asked,
      legalContext: isEnabled('legal_case') ? legalContext : null,
      pageContext: isEnabled('page') ? pageContext : null,
    },
    context,
  )
  const now = agentState()
  if (!isTaken && hadSkill && now.scope === state.scope && now.contextProfile.skills.length === 0) {
    selectSkillForNextRun(profile.skills[0])
  }
  return isTaken
}
