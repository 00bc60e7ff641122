import { and, eq, gt, inArray, isNotNull, isNull, lt, ne, or, sql } from 'drizzle-orm'
import { z } from 'zod'
import {
  GOAL_AUTO_CONTINUE_LIMIT,
  goalAtRest,
  isAsking,
  objectiveIn,
} from '#domain/agent/conversations/goal-continuation.ts'
import type { ChatGoal, GoalStatus } from '#domain/agent/conversations/goals.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { actionPlans, agentChats, agentMessages, agentRuns, chatGoals } from '../tables.ts'
import { tool } from '../tool.ts'
import { newestMessages, type Person } from './conversations.ts'

type GoalRow = typeof chatGoals.$inferSelect

export const toGoal = ({ id, tokenBudget, tokensUsed, millisecondsUsed, ...goal }: GoalRow): ChatGoal => ({
  goalId: id,
  objective: goal.objective,
  status: goal.status,
  tokenBudget,
  tokensUsed,
  remainingTokens: tokenBudget === null ? null : Math.max(0, tokenBudget - tokensUsed),
  timeUsedSeconds: Math.round(millisecondsUsed / 1000),
  timesContinued: goal.timesContinued,
})

export async function goalOf(db: Db, chatId: string): Promise<GoalRow | undefined> {
  const [goal] = await db.select().from(chatGoals).where(eq(chatGoals.chatId, chatId))
  return goal
}

/** The chat whose goal somebody asks for; of others there is none. */
export async function ownChat(db: Db, { userId }: Person, id: string): Promise<string> {
  const [chat] = await db
    .select({ id: agentChats.id })
    .from(agentChats)
    .where(and(eq(agentChats.id, existingId(id, '聊天')), eq(agentChats.userId, userId)))
  if (!chat) throw notFound('聊天')
  return chat.id
}

interface Wanted {
  objective: string
  token_budget?: number | null | undefined
}

/** A new goal takes the place of the old one, and is counted from nothing. */
export async function setGoal(
  db: Db,
  person: Person,
  chatId: string,
  { objective, token_budget: tokenBudget = null }: Wanted,
  now: Date,
): Promise<ChatGoal> {
  const status: GoalStatus = 'active'
  const counts = { tokensUsed: 0, millisecondsUsed: 0, timesContinued: 0 }
  const fresh = { id: newId(now.getTime()), objective, status, tokenBudget, ...counts }
  const [goal] = await db
    .insert(chatGoals)
    .values({ ...person, ...fresh, chatId, createdAt: now })
    .onConflictDoUpdate({ target: [chatGoals.workspaceId, chatGoals.chatId], set: { ...fresh, createdAt: now } })
    .returning()
  return toGoal(goal as GoalRow)
}

export async function changeGoal(
  db: Db,
  chatId: string,
  change: { objective?: string | undefined; status?: 'active' | 'paused' | undefined },
): Promise<ChatGoal> {
  const [goal] = await db.select().from(chatGoals).where(eq(chatGoals.chatId, chatId)).for('update')
  if (!goal) throw notFound('目标')
  if (change.status === 'active' && toGoal(goal).remainingTokens === 0) {
    throw refuse(409, 'GOAL_BUDGET_SPENT', 'Token 预算已用完，请清除目标后重新设置预算')
  }
  if (Object.keys(change).length === 0) return toGoal(goal)
  const [changed] = await db.update(chatGoals).set(change).where(eq(chatGoals.chatId, chatId)).returning()
  return toGoal(changed as GoalRow)
}

export async function clearGoal(db: Db, chatId: string): Promise<boolean> {
  const { rowCount } = await db.delete(chatGoals).where(eq(chatGoals.chatId, chatId))
  return rowCount === 1
}

const isActive = (chatId: string) => and(eq(chatGoals.chatId, chatId), eq(chatGoals.status, 'active'))

/** What a step took; a goal that has spent its budget is pursued no further. */
export async function countForGoal(db: Db, chatId: string, took: { tokens: number; milliseconds: number }) {
  const tokensUsed = sql`${chatGoals.tokensUsed} + ${took.tokens}::bigint`
  await db
    .update(chatGoals)
    .set({ tokensUsed, millisecondsUsed: sql`${chatGoals.millisecondsUsed} + ${took.milliseconds}::bigint` })
    .where(isActive(chatId))
  await db
    .update(chatGoals)
    .set({ status: 'budget_limited' })
    .where(and(isActive(chatId), isNotNull(chatGoals.tokenBudget), sql`tokens_used >= token_budget`))
}

/** The provider takes no more questions for now. */
export const limitGoal = (db: Db, chatId: string) =>
  db.update(chatGoals).set({ status: 'usage_limited' }).where(isActive(chatId))

const names = { complete: '已完成', blocked: '受阻' }

/** Says only how the conversation's own goal stands, so nobody has to confirm it. */
export const updateGoal = tool({
  name: 'update_goal',
  title: '更新目标状态',
  description:
    '标记当前聊天的长期目标：只有确认目标已真正达成才用 complete；只有同一障碍连续出现且没有用户或外部变化就无法继续时才用 blocked',
  permission: 'ai:use',
  isBasic: true,
  risk: 'read',
  input: z.object({ status: z.enum(['complete', 'blocked']) }),
  read: async ({ db, run, input: { status } }) => {
    const changed = run && (await db.update(chatGoals).set({ status }).where(isActive(run.chatId)))
    if (!changed?.rowCount) throw refuse(409, 'NO_ACTIVE_GOAL', '当前聊天没有进行中的目标')
    return { data: { status }, text: `目标已标记为${names[status]}。` }
  },
})

/** Prepared by an answer of this chat, or by its person from a draft of one. */
const isPlanOf = (db: Db, chatId: string) => {
  const runs = db.select({ id: agentRuns.id }).from(agentRuns).where(eq(agentRuns.chatId, chatId))
  const draft = sql<string>`${agentMessages.fields} ->> 'draft_session_id'`
  const drafts = db.select({ draft }).from(agentMessages).where(eq(agentMessages.chatId, chatId))
  return or(inArray(actionPlans.runId, runs), inArray(sql`${actionPlans.input} ->> 'draft_session_id'`, drafts))
}

/**
 * Takes the next turn of a goal that goes on by itself. Screens know when that is due; here no two of them take the same
 * turn, and none goes on over a word of its person. The caller holds the chat's lock.
 */
export async function continueGoal(db: Db, { userId }: Person, chatId: string, now: Date): Promise<void> {
  const [last] = await newestMessages(db, chatId, 1)
  const isOpen = and(eq(actionPlans.userId, userId), eq(actionPlans.status, 'pending'), gt(actionPlans.expiresAt, now))
  const isAnswered = !last || (last.role === 'assistant' && last.module !== 'cancelled' && !isAsking(last.fields))
  const isFree = isAnswered && (await db.$count(actionPlans, and(isOpen, isPlanOf(db, chatId)))) === 0
  const hasTurn = and(isActive(chatId), lt(chatGoals.timesContinued, GOAL_AUTO_CONTINUE_LIMIT))
  const timesContinued = sql`${chatGoals.timesContinued} + 1`
  const taken = isFree ? await db.update(chatGoals).set({ timesContinued }).where(hasTurn) : undefined
  if (!taken?.rowCount) throw refuse(409, goalAtRest, '目标没有自动继续：它已停止，或有内容等待您处理')
}

/** What this chat has proposed before, where its goal goes on by itself: the same once more would be no progress. */
export async function proposedForGoal(db: Db, userId: string, run: { id: string; chatId: string }): Promise<unknown[]> {
  const [asked] = await db.select({ question: agentRuns.question }).from(agentRuns).where(eq(agentRuns.id, run.id))
  if (!asked || objectiveIn(asked.question.question) === undefined) return []
  const isEarlier = or(isNull(actionPlans.runId), ne(actionPlans.runId, run.id))
  const earlier = await db
    .select({ input: actionPlans.input })
    .from(actionPlans)
    .where(and(eq(actionPlans.userId, userId), isPlanOf(db, run.chatId), isEarlier))
  return earlier.map(({ input }) => input)
}
