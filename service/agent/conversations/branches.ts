/*
 * Forks a conversation: `branch` makes a new session with one chat and fills it with the messages
 * of a chosen chat, up to the question of a retried run where one is named. A row in
 * `agentBranches` ties the request id to the new session, so asking twice leads back to the first
 * result. Plans have to be copied before messages, because the message copy finds the new plan ids
 * through the keys that the plan copy has written.
 */
import { and, asc, eq, getTableColumns, inArray, lt, type SQL, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { z } from 'zod'
import type { agentSessionsApi } from '#domain/agent/api.ts'
import { inOwnWords } from '#domain/agent/conversations/goal-continuation.ts'
import type { AgentSession, RetriedQuestion } from '#domain/agent/conversations/records.ts'
import { copiedPlan } from '#domain/agent/plans/plans.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { hold } from '../../core/hold.ts'
import { newId } from '../../core/ids.ts'
import { notFound } from '../../core/refusal.ts'
import { actionPlans, agentBranches, agentChats, agentMessages } from '../tables.ts'
import { addConversation, conversationOf, type Person, type RunRow, runOf } from './conversations.ts'
import { listedConversation } from './list.ts'

type Wanted = z.output<NonNullable<typeof agentSessionsApi.fork.body>>

/**
 * `retry_draft` is present just where a run is to be asked again.
 */
interface Branch {
  session: AgentSession & { chatId: string }
  retry_draft?: RetriedQuestion
}

/**
 * The files come from the stored user message, as the run's row isn't asked for them; without such
 * a message the list is empty.
 */
async function draftOf(db: Db, { id, question, module, userId }: RunRow): Promise<RetriedQuestion> {
  const [asked] = await db
    .select({ fields: agentMessages.fields })
    .from(agentMessages)
    .where(and(eq(agentMessages.runId, id), eq(agentMessages.userId, userId), eq(agentMessages.role, 'user')))
    .limit(1)
  return { run_id: id, question: inOwnWords(question.question), module, attachments: asked?.fields.attachments ?? [] }
}

/** A conversation of its own with a copy of what was said so far. Asked again under the same id, it is the same branch. */
export async function branch(db: Db, person: Person, sessionId: string, wanted: Wanted, now: Date): Promise<Branch> {
  const { request_id: requestId, chat_id: chatId, retry_run_id: retried } = wanted
  const origin = await conversationOf(db, person, sessionId)
  const run = retried ? await runOf(db, person, retried) : undefined
  const draft = run && { retry_draft: await draftOf(db, run) }
  // Comes before the lookup: two requests with one id could otherwise both find no branch and each
  // make one.
  await hold(db, `branch ${requestId}`)
  const [made] = await db.select().from(agentBranches).where(eq(agentBranches.requestId, requestId))
  if (made) {
    // The branch was found by its request id alone, so this is where somebody else's is refused.
    const session = await conversationOf(db, person, made.sessionId)
    const [chat] = await db.select().from(agentChats).where(eq(agentChats.sessionId, session.id)).limit(1)
    if (!chat) throw notFound('聊天')
    return { session: { ...(await listedConversation(db, session.id)), chatId: chat.id }, ...draft }
  }
  // The chat must belong to the session named with it; an id from another conversation finds
  // nothing.
  const [chat] = await db
    .select()
    .from(agentChats)
    .where(and(eq(agentChats.id, chatId), eq(agentChats.sessionId, origin.id)))
  if (!chat) throw notFound('聊天')
  const { sessionName, customName, folderId, activeModule, totalTurns, preview } = origin
  const named = { sessionName, customName, folderId, activeModule, totalTurns, preview }
  const copied = { ...named, forkedSessionId: origin.id, forkedChatId: chat.id }
  const copy = await addConversation(db, person, copied, now)
  // Where the retried question stands at position 5, messages 1 to 4 are copied. Without a retry,
  // or where the run has no message in this chat, everything is.
  const asked = run && (await positionOf(db, chat.id, run.id))
  const isCopied = and(eq(agentMessages.chatId, chat.id), asked ? lt(agentMessages.position, asked) : undefined)
  await copyPlans(db, isCopied, requestId, now)
  await copyMessages(db, isCopied, requestId, copy.chat.id)
  await db.insert(agentBranches).values({ ...person, requestId, sessionId: copy.session.id, createdAt: now })
  return { session: { ...(await listedConversation(db, copy.session.id)), chatId: copy.chat.id }, ...draft }
}

async function positionOf(db: Db, chatId: string, runId: string): Promise<number | undefined> {
  const [first] = await db
    .select({ position: agentMessages.position })
    .from(agentMessages)
    .where(and(eq(agentMessages.chatId, chatId), eq(agentMessages.runId, runId)))
    .orderBy(asc(agentMessages.position))
    .limit(1)
  return first?.position
}

/** What is still open belongs to the conversation that made it; the copy shows that it can't be confirmed there. */
async function copyPlans(db: Db, isCopied: SQL | undefined, requestId: string, now: Date): Promise<void> {
  const shown = db.select({ id: agentMessages.planId }).from(agentMessages).where(isCopied)
  // Settled plans get no copy; their messages go on naming the original.
  const open = await db
    .select()
    .from(actionPlans)
    .where(and(eq(actionPlans.status, 'pending'), inArray(actionPlans.id, shown)))
  const lapsed = { status: 'invalidated', invalidatedAt: now, errorCode: copiedPlan } as const
  // The key joins request and plan id, and `copyMessages` finds the copy by it.
  await insertRows(
    db,
    actionPlans,
    open.map((plan) => ({
      ...plan,
      ...lapsed,
      subjects: [],
      id: newId(now.getTime()),
      idempotencyKey: `${requestId} ${plan.id}`,
    })),
  )
}

/** However long a conversation is, it stays in the database. */
async function copyMessages(db: Db, isCopied: SQL | undefined, requestId: string, chatId: string): Promise<void> {
  const copies = alias(actionPlans, 'copies')
  const { userId, planId } = agentMessages
  // Must spell the key just as `copyPlans` does, or the messages would keep naming the open
  // original. A message without a plan makes this null, matches nothing and stays in through the
  // left join.
  const isCopy = sql`${copies.idempotencyKey} = ${requestId} || ' ' || ${planId}`
  // Positions, runs and times are taken over unchanged; just the chat and, where a copy exists,
  // the plan differ.
  await db.insert(agentMessages).select(
    db
      .select({
        ...getTableColumns(agentMessages),
        chatId: sql<string>`${chatId}::uuid`.as('chat'),
        planId: sql<string | null>`coalesce(${copies.id}, ${planId})`.as('plan'),
      })
      .from(agentMessages)
      .leftJoin(copies, and(eq(copies.userId, userId), isCopy))
      .where(isCopied),
  )
}
