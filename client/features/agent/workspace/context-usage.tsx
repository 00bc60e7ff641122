/*
 * Reads a session's statistics and shows them as a button with a coloured icon, the token share on
 * it and further facts in a tooltip. `useSessionStats` fetches and `ContextUsage` draws, so the
 * caller can use the same statistics elsewhere and decides what to show before they arrive.
 */
import { ChartPieSliceIcon } from '@phosphor-icons/react/ChartPieSlice'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Tooltip, TooltipContent, TooltipTrigger } from '#client/ui/tooltip.tsx'
import { agentSessionsApi } from '#domain/agent/api.ts'
import type { SessionStats } from '#domain/agent/conversations/goals.ts'
import { isLocalSession } from '../conversations/chats.ts'
import { sessionFamily } from '../conversations/list.ts'

/**
 * In milliseconds, so every half minute while the read is enabled.
 */
const refetchInterval = 30_000

/** Nothing is known of a conversation that stands on this machine alone. */
export function useSessionStats(sessionId: string | null, isWanted: boolean, chatId: string | null) {
  // All three must hold; the blank id in the request below is therefore never sent.
  const enabled = isWanted && sessionId !== null && !isLocalSession(sessionId)
  const asked = { params: { id: sessionId ?? '' }, query: chatId ? { chat: chatId } : {} }
  return useRead(sessionFamily, agentSessionsApi.stats, asked, { enabled, refetchInterval, ...forgetPrevious })
}

/**
 * Typed by plain strings, so a strategy without a label is allowed and falls back to “未知” in the
 * tooltip.
 */
const CompactStrategyLabels: Readonly<Record<string, string>> = { safe: '安全', warning: '警告', active: '压缩中' }

/**
 * The bounds belong to the higher step: 69.9 is still `success`, 70 is `warning` and 85 is
 * `destructive`.
 */
const contextUsageTone = (percent: number): string => {
  if (percent < 70) return 'text-success'
  return percent < 85 ? 'text-warning' : 'text-destructive'
}

/**
 * Worked out from the tokens, while the icon's colour follows the service's
 * `token_utilization_percent`.
 */
const formatContextPercent = ({ estimated_tokens: used, context_limit: limit }: SessionStats): string =>
  `${Math.round((used / limit) * 100)}%`

const formatContextUsage = (stats: SessionStats): string =>
  `${stats.estimated_tokens.toLocaleString()} / ${stats.context_limit.toLocaleString()} (${formatContextPercent(stats)})`

/** How much of what a model reads at once this conversation takes up. */
export function ContextUsage({ stats, isShort }: { stats: SessionStats; isShort: boolean }) {
  // Each line starts with its own label, so the texts differ and can serve as keys.
  const facts = [
    `总消息数: ${stats.message_count}`,
    `对话轮数: ${stats.total_turns}`,
    `剩余 Token：${stats.remaining_tokens.toLocaleString()}`,
    `压缩策略: ${CompactStrategyLabels[stats.compact_strategy] ?? '未知'}`,
  ]
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          className="font-normal text-muted-foreground text-xs tabular-nums"
        >
          <ChartPieSliceIcon aria-hidden className={cn(contextUsageTone(stats.token_utilization_percent))} />
          <span className="sr-only">上下文用量</span>
          {isShort ? formatContextPercent(stats) : formatContextUsage(stats)}
        </Button>
      </TooltipTrigger>
      <TooltipContent>
        {facts.map((fact) => (
          <p key={fact}>{fact}</p>
        ))}
      </TooltipContent>
    </Tooltip>
  )
}
