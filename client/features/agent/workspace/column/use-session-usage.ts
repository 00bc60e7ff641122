/*
 * Reads the open session's statistics and reduces them to a name and a usage figure with its
 * explaining text. The session and chat ids come from the agent state, and the read repeats every
 * 30 seconds.
 */
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { agentSessionsApi } from '#domain/agent/api.ts'
import type { SessionStats } from '#domain/agent/conversations/goals.ts'
import { formatCount } from '#domain/money.ts'
import { isLocalSession } from '../../conversations/chats.ts'
import { sessionFamily } from '../../conversations/list.ts'
import { useAgentState } from '../../state/state.ts'

const strategies = { safe: '安全', warning: '警告', active: '压缩中' }

/** "3,500 / 8,000 (44%)" and what else is known of it, a line each. */
const textOf = ({ estimated_tokens: used, context_limit: limit, ...stats }: SessionStats): string =>
  [
    `${formatCount(used)} / ${formatCount(limit)} (${Math.round((used / limit) * 100)}%)`,
    `总消息数: ${stats.message_count}`,
    `对话轮数: ${stats.total_turns}`,
    `剩余 Token：${formatCount(stats.remaining_tokens)}`,
    `压缩策略: ${strategies[stats.compact_strategy] ?? '未知'}`,
  ].join('\n')

/** Of the open conversation: its name, and how full it is. */
export function useSessionUsage() {
  const sessionId = useAgentState((state) => state.sessionId)
  const chatId = useAgentState((state) => state.chatId)
  // Runs only for a session the service knows: no session or a local one disables it, and the
  // blank id merely satisfies the parameter's type.
  const { data } = useRead(
    sessionFamily,
    agentSessionsApi.stats,
    { params: { id: sessionId ?? '' }, query: chatId ? { chat: chatId } : {} },
    { enabled: sessionId !== null && !isLocalSession(sessionId), refetchInterval: 30_000, ...forgetPrevious },
  )
  // `percent` is the service's own figure, while the text works out its share from tokens and
  // limit: 3,500 of 8,000 is 43.75, shown as 44%.
  return {
    name: data?.session_name ?? null,
    usage: data && { percent: data.token_utilization_percent, text: textOf(data) },
  }
}
