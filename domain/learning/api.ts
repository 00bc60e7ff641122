import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

/** To which account a kind of expense usually goes. */
export interface LearningHabit {
  id: string
  habit_key: string
  occurrence_count: number
  conflict_count: number
  lifecycle_state: string
}

export interface LearningCase {
  id: string
  summary: string
  source_action: string
  lifecycle_state: string
}

export interface WorkspaceLearningState {
  enabled: boolean
  embedding_enabled: boolean
  response_cache_enabled: boolean
  can_manage: boolean
  /** From 0 to 1, or null while there is nothing to tell it by. */
  metrics: { acceptance_rate: number | null; retrieval_coverage: number | null; stale_rate: number | null }
  habits: LearningHabit[]
  cases: LearningCase[]
}

export type LearningKind = 'habits' | 'cases'

const stateReply = reply<WorkspaceLearningState>()

export const workspaceLearningApi = {
  read: endpoint('GET /api/workspace-learning', 'ai:view', { reply: stateReply }),
  changeSettings: endpoint('PATCH /api/workspace-learning/settings', 'workspace:editsettings', {
    act: ['update', 'setting'],
    body: z
      .object({ enabled: z.boolean(), embedding_enabled: z.boolean(), response_cache_enabled: z.boolean() })
      .partial()
      .refine((change) => Object.keys(change).length > 0, '请选择要修改的设置'),
    reply: stateReply,
  }),
  disable: endpoint('PATCH /api/workspace-learning/:kind/:id', 'workspace:editsettings', {
    act: ['update', 'learning_case'],
    body: z.object({ action: z.literal('disable') }),
    reply: stateReply,
  }),
  /** Wipes what was learnt; that there was something stays for the figures. */
  redact: endpoint('DELETE /api/workspace-learning/:kind/:id', 'workspace:editsettings', {
    act: ['delete', 'learning_case'],
    reply: stateReply,
  }),
}
