import { z } from 'zod'
import { BuiltInRules } from '../../ai/labels.ts'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { AgentQuestion } from '../api.ts'
import type { LocalRunAdmission } from './desktop.ts'

/** What an agent learns before the question: its instructions, and what was said so far. */
export interface AgentOpening {
  role: 'system' | 'user' | 'assistant'
  content: string
}

/** One that the service runs for the agent, by POST /api/agent/tools/{tool}/invoke. */
export interface AgentToolDescription {
  name: string
  description: string
  /** As a JSON schema. */
  parameters: object
}

export interface LocalRunPermit {
  run_id: string
  session_id: string
  chat_id: string
  jurisdiction: LocalRunAdmission['jurisdiction']
  /** Until then the outcome is taken. */
  lease_expires_at: string
  /** Opens nothing but the place for the outcome; the person's own token may have died by then. */
  secret: string
  messages: AgentOpening[]
  tools: AgentToolDescription[]
}

/** Shows which run somebody speaks for, without the person's token. */
const LocalRunKey = z.object({ workspace_id: z.uuid(), secret: z.string().max(100) })
export type LocalRunKey = z.output<typeof LocalRunKey>

const LocalOutcome = LocalRunKey.extend({
  status: z.enum(['completed', 'failed', 'cancelled']),
  answer: z.string().max(200_000, '回答过长，无法保存').optional(),
  intent: z.literal(BuiltInRules).optional(),
  /** What the answer proposes, if the run has led to a plan. */
  action_plan_id: z.uuid().optional(),
  error: z.string().max(1000).optional(),
})
export type LocalOutcome = z.output<typeof LocalOutcome>

/** In milliseconds. */
export const LocalRunRenewal = 30_000

/** For agents on people's own machines: the service knows the question from the start and keeps how it ended. */
export const localRunsApi = {
  admit: endpoint('POST /api/local-agent/runs', 'ai:use', {
    act: ['create', 'agent_run'],
    largestBody: longBody,
    body: AgentQuestion.extend({ idempotency_key: z.uuid() }),
    reply: reply<LocalRunPermit>(),
  }),
  /** Said every `LocalRunRenewal` while the agent works, or the next question needn't wait for it any longer. */
  renew: endpoint('POST /api/local-agent/runs/:id/lease', 'anyone', {
    body: LocalRunKey,
    reply: reply<{ ok: true }>(),
    isBackground: true,
    isLogged: false,
  }),
  outcome: endpoint('POST /api/local-agent/runs/:id/outcome', 'anyone', {
    act: ['update', 'agent_run'],
    largestBody: longBody,
    body: LocalOutcome,
    // As it is kept, which is the first outcome that came.
    reply: reply<{ status: LocalOutcome['status']; answer: string | null; error: string | null }>(),
    isBackground: true,
  }),
}
