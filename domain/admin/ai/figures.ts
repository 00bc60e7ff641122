import type { AITaskType } from '../../ai/api.ts'
import { endpoint, reply } from '../../endpoint.ts'

/** Who has answered which task, of the last 30 days. */
export interface AnsweredBy {
  task_type: AITaskType
  provider: string
  model: string
  /** Took over from somebody else. */
  is_standby: boolean
  requests: number
  failures: number
  average_ms: number
  total_tokens: number
}

/** All of the last 30 days, but for `realtime`, which is of the last hour. */
export interface AICacheStats {
  realtime: { avg_hit_rate_pct: number; cache_hits: number; total_requests: number; last_updated: string }
  prompt_cache: { hit_rate: string; total_requests: number; avg_cache_read_tokens: number; avg_input_tokens: number }
  redis_cache: { hit_rate: string; total_requests: number; hits: number; misses: number }
  token_usage: {
    total_tokens: number
    total_input_tokens: number
    total_output_tokens: number
    total_cache_read_tokens: number
  }
  /** Without a price or a rate for it, costs have a reason in place of a figure. */
  cost_projection: { status: 'available' | 'not_available'; provider: string; model: string; reason: string }
  cost_savings: Record<
    | 'total_savings_usd'
    | 'net_cost_usd'
    | 'prompt_cache_savings_usd'
    | 'redis_cache_savings_usd'
    | 'total_output_cost_usd',
    number
  >
  answered_by: AnsweredBy[]
}

export const aiFiguresApi = {
  read: endpoint('GET /api/admin/ai-cache-stats', 'ai:read', { isBackground: true, reply: reply<AICacheStats>() }),
  reset: endpoint('POST /api/admin/ai-cache-stats/reset', 'ai:manage', {
    act: ['delete', 'ai_figures'],
    reply: reply<{ success: true }>(),
  }),
  clear: endpoint('POST /api/admin/ai-cache-stats/clear', 'ai:manage', {
    act: ['delete', 'ai_reply'],
    reply: reply<{ cleared_count: number }>(),
  }),
}
