/*
 * Wraps the agent's chat, goal and session endpoints in plain functions. Each passes its arguments
 * to `call` with the matching endpoint, and the goal functions unwrap the answer so that screens
 * get `null` or `false` instead of a missing field.
 */
import type { z } from 'zod'
import { call } from '#client/core/request/call.ts'
import { type AgentChatReply, agentChatApi, agentSessionsApi, chatGoalsApi } from '#domain/agent/api.ts'
import type { ChatGoal, SessionStats } from '#domain/agent/conversations/goals.ts'

/* What screens ask of the agent without a conversation of their own on the page. */

export const fetchChatGoal = async (chatId: string): Promise<ChatGoal | null> =>
  (await call(chatGoalsApi.read, { params: { id: chatId } })).goal ?? null

export interface NewGoal {
  objective: string
  tokenBudget?: number | undefined
}

export const createChatGoal = async (chatId: string, { objective, tokenBudget }: NewGoal): Promise<ChatGoal | null> => {
  // Spreading `undefined` or 0 adds nothing, so a budget of 0 is left out, while 5000 gives
  // `token_budget: 5000`.
  const body = { objective, ...(tokenBudget && { token_budget: tokenBudget }) }
  return (await call(chatGoalsApi.create, { params: { id: chatId }, body })).goal ?? null
}

/**
 * The shape before the schema parses it, so fields that have defaults there may be left out.
 */
export type GoalChange = z.input<NonNullable<typeof chatGoalsApi.change.body>>

export const updateChatGoal = async (chatId: string, change: GoalChange): Promise<ChatGoal | null> =>
  (await call(chatGoalsApi.change, { params: { id: chatId }, body: change })).goal ?? null

export const clearChatGoal = async (chatId: string): Promise<boolean> =>
  !!(await call(chatGoalsApi.clear, { params: { id: chatId } })).cleared

/**
 * `null`, `undefined` and an empty id all send no `chat`, which asks for the whole session.
 */
export const fetchSessionStats = (sessionId: string, chatId?: string | null): Promise<SessionStats> =>
  call(agentSessionsApi.stats, { params: { id: sessionId }, query: chatId ? { chat: chatId } : {} })

type OneQuestion = z.input<NonNullable<typeof agentChatApi.send.body>>

/** A single question of a screen, answered whole. */
export const sendAgentChat = (request: OneQuestion): Promise<AgentChatReply> =>
  call(agentChatApi.send, { body: request })
