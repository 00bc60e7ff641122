/*
 * Settles what a question may draw on, from a profile of unknown shape down to the envelope for
 * one question. `normalizeContextProfile` is the gate: both setters and `buildContextEnvelope`
 * pass through it, so unknown values fall back to defaults and skills of the other source fall
 * away. No function here changes its argument; each returns a new object.
 */
import { isRecord, recordOf } from '../../records.ts'

/** What a question may draw on. */
export const ContextSlots = [
  'page',
  'legal_case',
  'documents',
  'workspace_business',
  'conversation_summary',
  'skill_metadata',
] as const
export type ContextSlot = (typeof ContextSlots)[number]

const SlotValues = ['off', 'on_demand', 'always'] as const
export type ContextSlotValue = (typeof SlotValues)[number]

/** What people switch by themselves. */
export const ContextSlotLabels = {
  page: '当前页面',
  legal_case: '当前案件',
  documents: '相关文档',
  conversation_summary: '会话摘要',
} as const satisfies Partial<Record<ContextSlot, string>>
export type OfferedContextSlot = keyof typeof ContextSlotLabels

/** Where the agent works: in the service, or on the user's own machine. */
export const AgentSourceLabels = { cloud: '云端 Skill', local: '本地 Skill' } as const
export type AgentSource = keyof typeof AgentSourceLabels

export interface AgentSkillRef {
  id: string
  source: AgentSource
  version?: string
}

const version = 'agent-context-profile.v1'

export interface AgentContextProfile {
  version: typeof version
  source: AgentSource
  slots: Record<ContextSlot, ContextSlotValue>
  /** For the next question only. */
  skills: AgentSkillRef[]
  maxTokens?: number
}

/** What is in fact enabled for one question. */
export interface AgentContextEnvelope {
  version: typeof version
  source: AgentSource
  enabled_slots: ContextSlot[]
  skills: AgentSkillRef[]
  reason: 'action_required' | 'user_selected'
}

/**
 * No slot is 'always' here, so an envelope built from it enables nothing until an action requires
 * a slot.
 */
export const DefaultContextProfile: Readonly<AgentContextProfile> = {
  version,
  source: 'cloud',
  slots: {
    page: 'on_demand',
    legal_case: 'off',
    documents: 'on_demand',
    workspace_business: 'off',
    conversation_summary: 'on_demand',
    skill_metadata: 'on_demand',
  },
  skills: [],
}

/** Those that run where the agent works, each once. */
export function normalizeSkillRefs(skills: unknown, source: AgentSource): AgentSkillRef[] {
  const kept = new Map<string, AgentSkillRef>()
  for (const { id, source: from, version } of Array.isArray(skills) ? skills.map(recordOf) : []) {
    // The first mention of an id wins: 'a' followed by 'a' with version '2' keeps 'a' without a
    // version.
    if (typeof id !== 'string' || !id || from !== source || kept.has(id)) continue
    kept.set(id, { id, source, ...(typeof version === 'string' && version && { version }) })
  }
  return [...kept.values()]
}

export function normalizeContextProfile(value?: unknown): AgentContextProfile {
  const given = recordOf(value)
  const source: AgentSource = given.source === 'local' ? 'local' : 'cloud'
  // A copy, because the loop below writes into it and would otherwise change the shared default.
  const slots = { ...DefaultContextProfile.slots }
  for (const slot of ContextSlots) {
    const wanted = isRecord(given.slots) ? given.slots[slot] : undefined
    // A value outside the known three leaves the default: 'sometimes' for `page` gives
    // 'on_demand'. Slots of unknown names are never looked at.
    slots[slot] = SlotValues.find((known) => known === wanted) ?? slots[slot]
  }
  // 1500.7 becomes 1500, while 0.5 becomes 0 and leaves `maxTokens` out. Infinity is above 0 too,
  // hence the check for finiteness below.
  const budget = typeof given.maxTokens === 'number' ? Math.floor(given.maxTokens) : 0
  const skills = normalizeSkillRefs(given.skills, source)
  return { version, source, slots, skills, ...(budget > 0 && Number.isFinite(budget) && { maxTokens: budget }) }
}

export const withContextSlot = (
  profile: AgentContextProfile,
  slot: ContextSlot,
  value: ContextSlotValue,
): AgentContextProfile => normalizeContextProfile({ ...profile, slots: { ...profile.slots, [slot]: value } })

/**
 * Normalizing after the switch drops the skills chosen for the former source. Switching back
 * doesn't restore them.
 */
export const withAgentSource = (profile: AgentContextProfile, source: AgentSource): AgentContextProfile =>
  normalizeContextProfile({ ...profile, source })

export function buildContextEnvelope(
  profile: AgentContextProfile,
  required: readonly ContextSlot[] = [],
): AgentContextEnvelope {
  const { source, slots, skills } = normalizeContextProfile(profile)
  const always = ContextSlots.filter((slot) => slots[slot] === 'always')
  // This is where 'on_demand' takes effect. 'off' is stronger than any need of an action.
  const wanted = required.filter((slot) => ContextSlots.includes(slot) && slots[slot] !== 'off')
  // `reason` tells whether slots were required, not whether they were enabled: a required slot
  // that is off still gives 'action_required'.
  return {
    version,
    source,
    enabled_slots: [...new Set([...always, ...wanted])],
    skills: slots.skill_metadata === 'off' ? [] : skills,
    reason: required.length > 0 ? 'action_required' : 'user_selected',
  }
}
