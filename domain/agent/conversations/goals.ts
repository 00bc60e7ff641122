const GoalStatuses = ['active', 'paused', 'blocked', 'usage_limited', 'budget_limited', 'complete'] as const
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
  /** How often it has gone on by itself. */
  timesContinued: number
}

export const ChatGoalStatusLabels = {
  active: '进行中的目标',
  paused: '已暂停的目标',
  blocked: '受阻的目标',
  usage_limited: '额度受限的目标',
  budget_limited: '预算受限的目标',
  complete: '已完成的目标',
} as const satisfies Record<GoalStatus, string>

const formatCompactTokens = (count: number): string => {
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`
  return count >= 1000 ? `${(count / 1000).toFixed(1)}K` : String(count)
}

function formatElapsedSeconds(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  if (whole < 60) return `${whole}s`
  const minutes = Math.floor(whole / 60)
  if (minutes < 60) return `${minutes}m`
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  if (hours >= 24) return `${Math.floor(hours / 24)}d ${hours % 24}h ${rest}m`
  return rest === 0 ? `${hours}h` : `${hours}h ${rest}m`
}

/** What a goal has taken: of its budget, or else in time. */
export const formatGoalUsage = ({ tokenBudget, tokensUsed, timeUsedSeconds }: ChatGoal): string =>
  tokenBudget === null
    ? formatElapsedSeconds(timeUsedSeconds)
    : `${formatCompactTokens(tokensUsed)} / ${formatCompactTokens(tokenBudget)}`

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
