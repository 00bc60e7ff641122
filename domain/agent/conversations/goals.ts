export const GoalStatuses = ['active', 'paused', 'blocked', 'usage_limited', 'budget_limited', 'complete'] as const
export type GoalStatus = (typeof GoalStatuses)[number]

/** What a chat works towards over many questions. */
export interface ChatGoal {
  goalId: string
  objective: string
  status: GoalStatus
  /** Null where the goal may take what it needs. */
  tokenBudget: number | null
  tokensUsed: number
  remainingTokens: number | null
  timeUsedSeconds: number
}

/** How much of what a model can read at once a conversation takes up. */
export interface SessionStats {
  session_name: string | null
  message_count: number
  total_turns: number
  estimated_tokens: number
  context_limit: number
  remaining_tokens: number
  token_utilization_percent: number
  /** `active`: the oldest messages are summed up for the model. */
  compact_strategy: 'safe' | 'warning' | 'active'
}
