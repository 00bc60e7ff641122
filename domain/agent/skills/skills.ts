import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import type { SkillContext, SkillManifest } from './skill-manifest.ts'

export type SkillState = 'available' | 'needs_context' | 'needs_authorization' | 'catalog_only' | 'disabled'

export interface SkillPreference {
  pinned: boolean
  disabled: boolean
}

/** A skill as it stands for a member of a company, in the situation that they asked in. */
export interface SkillRuntimeEntry {
  skill: SkillManifest
  preference?: SkillPreference
  availability: { state: SkillState; missingContext: SkillContext[]; missingCapabilities: string[] }
}

export interface SkillRecommendation extends SkillRuntimeEntry {
  /** Why it fits. */
  reasons: string[]
}

const SkillRecommendationRequest = z.object({
  goal: z.string().max(20_000),
  page_context: z.object({ routeKey: z.string().max(100), selection: z.array(z.unknown()).optional() }).optional(),
})
export type SkillRecommendationRequest = z.input<typeof SkillRecommendationRequest>

export const agentSkillsApi = {
  list: endpoint('GET /api/agent/skills', 'ai:view', { reply: reply<{ skills: SkillRuntimeEntry[] }>() }),
  /** Asked while somebody types. */
  resolve: endpoint('POST /api/agent/skills/resolve', 'ai:use', {
    body: SkillRecommendationRequest,
    reply: reply<{ recommendations: SkillRecommendation[] }>(),
    isLogged: false,
  }),
  prefer: endpoint('PUT /api/agent/skills/:skill/preference', 'ai:use', {
    act: ['update', 'agent_preference'],
    body: z.object({ pinned: z.boolean(), disabled: z.boolean() }),
    reply: reply<{ preference: SkillPreference }>(),
  }),
  /** The answer under way goes on without its instructions. */
  stop: endpoint('POST /api/agent/runs/:id/skills/:skill/stop', 'ai:use', {
    act: ['update', 'agent_run'],
    reply: reply<{ success: true }>(),
  }),
}
