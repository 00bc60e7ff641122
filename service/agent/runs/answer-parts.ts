import type { ReplyFields } from '#domain/agent/conversations/records.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import type { ToolCall } from '../../ai/index.ts'

/** What a model has said at once, and which tools it then wants to use. */
export interface Turn {
  text: string
  reasoning: string
  calls: ToolCall[]
  tokens: number
}

/** What a tool or a module has said: to the model, and to the person. */
export interface ToolResult {
  content: string
  text: string
  plan?: ActionPlan
  reply?: ReplyFields
}

/** All that is shown beside the answer's text; of equal cards and sources the last one. */
export function replyOf(results: readonly ToolResult[]): ReplyFields {
  const replies = results.flatMap(({ reply }) => reply ?? [])
  const cards = new Map(replies.flatMap((one) => one.result_cards ?? []).map((card) => [card.id, card]))
  const sources = new Map(replies.flatMap((one) => one.sources ?? []).map((source) => [source.title, source]))
  return Object.assign(
    {},
    ...replies,
    cards.size > 0 && { result_cards: [...cards.values()] },
    sources.size > 0 && { sources: [...sources.values()] },
  )
}
