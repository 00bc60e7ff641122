import { and, eq, sql } from 'drizzle-orm'
import type { SessionStats } from '#domain/agent/conversations/goals.ts'
import type { Db } from '../../core/database/database.ts'
import { agentChats, agentMessages } from '../tables.ts'

/** A Chinese character is about one token, and so are four letters: of UTF-8 the former takes three bytes. */
const estimate = (characters: number, bytes: number): number => {
  const wide = (bytes - characters) / 2
  return Math.ceil(wide + (characters - wide) / 4)
}
export const tokensIn = (text: string): number => estimate(text.length, Buffer.byteLength(text))

/** From this share on the oldest messages are summed up; a little before it the page says so. */
export const fullAt = 0.5
const warnAt = 0.4

export async function statisticsOf(
  db: Db,
  sessionId: string,
  chatId: string | undefined,
  limit: number,
): Promise<Omit<SessionStats, 'session_name'>> {
  const [{ messages, answers, characters, bytes } = { messages: 0, answers: 0, characters: 0, bytes: 0 }] = await db
    .select({
      messages: sql<number>`count(*)::int`,
      answers: sql<number>`(count(*) filter (where ${agentMessages.role} = 'assistant'))::int`,
      characters: sql<number>`coalesce(sum(char_length(${agentMessages.content})), 0)::int`,
      bytes: sql<number>`coalesce(sum(octet_length(${agentMessages.content})), 0)::int`,
    })
    .from(agentMessages)
    .innerJoin(agentChats, eq(agentChats.id, agentMessages.chatId))
    .where(and(eq(agentChats.sessionId, sessionId), chatId ? eq(agentChats.id, chatId) : undefined))
  const tokens = estimate(characters, bytes)
  const share = tokens / limit
  return {
    message_count: messages,
    total_turns: answers,
    estimated_tokens: tokens,
    context_limit: limit,
    remaining_tokens: Math.max(0, limit - tokens),
    token_utilization_percent: Math.min(100, Math.round(share * 1000) / 10),
    compact_strategy: share >= fullAt ? 'active' : share >= warnAt ? 'warning' : 'safe',
  }
}
