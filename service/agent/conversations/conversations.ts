/*
 * Keeps the assistant's conversations: a session has chats, a chat has messages ordered by
 * position, and messages name their run and plan by id. `chatFor` finds or makes the chat for a
 * question and locks the chats of an existing session; `addMessage` relies on such a lock when it
 * works out the next position. Reading goes the other way: `historyOf` takes the newest messages,
 * fetches their plans and joins both into what the pages show. Sessions and runs are looked up
 * together with their user, so a foreign id is refused just like an unknown one.
 */
import { and, asc, desc, eq, gt, inArray, isNull, sql } from 'drizzle-orm'
import type { AgentQuestion } from '#domain/agent/api.ts'
import { titleOf } from '#domain/agent/conversations/page-sentences.ts'
import {
  type AgentChat,
  type AgentMessage,
  LiveRunStatuses,
  type RunAnswer,
  type ServerRun,
} from '#domain/agent/conversations/records.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { beginningOf } from '#domain/text.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { findFile } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { ownPlansOf, plansOf } from '../plans/plans.ts'
import { agentChats, agentMessages, agentRuns, agentSessions } from '../tables.ts'

/** Under which the pages that follow a run hear of it. */
export const topicOf = (runId: string): string => `agent run ${runId}`

export interface Person {
  workspaceId: string
  userId: string
}

export type RunRow = typeof agentRuns.$inferSelect
type ConversationRow = typeof agentSessions.$inferSelect
type ChatRow = typeof agentChats.$inferSelect
export type MessageRow = typeof agentMessages.$inferSelect

const runFields = fields(
  'id session_id chat_id module mode surface status error_code error_message created_at started_at completed_at',
  'cancelled_at',
)

export const toRun = (row: RunRow): ServerRun => ({
  ...runFields.toPayload(row),
  question: row.question.question,
  response_data: row.answer,
})

/** What belongs to somebody else is as good as gone. */
export async function conversationOf(db: Db, { userId }: Person, id: string): Promise<ConversationRow> {
  const [row] = await db
    .select()
    .from(agentSessions)
    .where(and(eq(agentSessions.id, existingId(id, '会话')), eq(agentSessions.userId, userId)))
  if (!row) throw notFound('会话')
  return row
}

export async function runOf(db: Db, { userId }: Person, id: string): Promise<RunRow> {
  const [row] = await db
    .select()
    .from(agentRuns)
    .where(and(eq(agentRuns.id, existingId(id, '任务')), eq(agentRuns.userId, userId)))
  if (!row) throw notFound('任务')
  return row
}

export const toChat = ({ id, title, status }: ChatRow): AgentChat => ({ id, title, status })

/**
 * Handed back as a query that hasn't run, so that `chatFor` can still add its row lock. The order
 * decides which open chat counts as the first; the id settles equal times.
 */
export const chatsOf = (db: Db, sessionId: string) =>
  db
    .select()
    .from(agentChats)
    .where(eq(agentChats.sessionId, sessionId))
    .orderBy(asc(agentChats.createdAt), asc(agentChats.id))

/** The wanted chat, or the first that is open. */
export function chatAmong(chats: readonly ChatRow[], wanted: string | null | undefined): ChatRow {
  // A chat asked for by id is found whatever its status, so a caller that needs an open one has to
  // check, as `chatFor` does.
  const chat = chats.find(({ id, status }) => (wanted ? id === wanted : status === 'active'))
  if (!chat) throw notFound('聊天')
  return chat
}

const longestName = 60
/**
 * White space is folded first, so line breaks and indents don't use up the sixty characters.
 */
const nameFrom = (question: string): string => beginningOf(question.replace(/\s+/g, ' '), longestName)

async function titleFor(db: Db, { question: content, attachment_urls = [] }: AgentQuestion): Promise<string> {
  const attachments: { name: string }[] = []
  // A file that can't be found still counts as an attachment, with an empty name.
  for (const address of attachment_urls) attachments.push({ name: (await findFile(db, address))?.title ?? '' })
  return titleOf({ content, attachments })
}

export async function addConversation(
  db: Db,
  { workspaceId, userId }: Person,
  values: Partial<typeof agentSessions.$inferInsert>,
  now: Date,
): Promise<{ session: ConversationRow; chat: ChatRow }> {
  // The given values are spread first, so they can't replace the owner, the id or the times.
  const row = { ...values, workspaceId, id: newId(now.getTime()), userId, lastActivityAt: now, createdAt: now }
  const [session] = await db.insert(agentSessions).values(row).returning()
  if (!session) throw new Error('the session was not stored')
  return { session, chat: await addChat(db, { workspaceId, userId }, session.id, now) }
}

export async function addChat(
  db: Db,
  { workspaceId, userId }: Person,
  sessionId: string,
  now: Date,
  title?: string | null,
): Promise<ChatRow> {
  const row = { workspaceId, id: newId(now.getTime()), userId, sessionId, title, createdAt: now }
  const [chat] = await db.insert(agentChats).values(row).returning()
  if (!chat) throw new Error('the chat was not stored')
  return chat
}

/** The chat that takes the question, its row locked: whoever comes next finds the run. */
export async function chatFor(
  db: Db,
  person: Person,
  question: AgentQuestion,
  source: ConversationRow['source'],
  now: Date,
): Promise<ChatRow> {
  const sessionName = nameFrom(await titleFor(db, question))
  if (!question.session_id) {
    return (await addConversation(db, person, { sessionName, activeModule: question.module, source }, now)).chat
  }
  const session = await conversationOf(db, person, question.session_id)
  // Locks all chats of the session until the transaction ends. A second question waits here and
  // then sees what the first has stored.
  const chat = chatAmong(await chatsOf(db, session.id).for('update'), question.chat_id)
  if (chat.status !== 'active') throw refuse(409, 'CHAT_CLOSED', '请先恢复聊天，再继续发送消息')
  // The session was read before the lock was granted, so another question may have named it in the
  // meantime. Testing for null again in the update keeps that first name and its source.
  const isUnnamed = and(eq(agentSessions.id, session.id), isNull(agentSessions.sessionName))
  if (session.sessionName === null) await db.update(agentSessions).set({ sessionName, source }).where(isUnnamed)
  return chat
}

type NewMessage = Omit<typeof agentMessages.$inferInsert, 'position'>

/** Before anything of the chat changes: its messages, and which of its runs has its turn. */
export const lockChat = (db: Db, chatId: string) =>
  db.select({ id: agentChats.id }).from(agentChats).where(eq(agentChats.id, chatId)).for('update')

/** A question keeps the place behind it for its answer, whatever is asked before that comes. */
async function placeFor(db: Db, { chatId, runId, role }: NewMessage): Promise<number> {
  // An answer is placed after its own question, a question after the last message of the chat.
  const isAnswered =
    role === 'assistant' ? and(eq(agentMessages.runId, runId), eq(agentMessages.role, 'user')) : undefined
  const [before] = await db
    .select({ position: agentMessages.position, role: agentMessages.role })
    .from(agentMessages)
    .where(and(eq(agentMessages.chatId, chatId), isAnswered))
    .orderBy(desc(agentMessages.position))
    .limit(1)
  // In an empty chat the first question gets 1. A second one asked before the answer finds a
  // question at 1 and gets 3, which leaves 2 for the first answer and 4 for the second. After an
  // answer at 4 the next question gets 5.
  return (before?.position ?? 0) + (role === 'user' && before?.role === 'user' ? 2 : 1)
}

/** The caller holds the chat's lock, so no two take the same place. */
export async function addMessage(db: Db, message: NewMessage): Promise<void> {
  const { workspaceId, runId, chatId, role } = agentMessages
  // A run has one message of each role in a chat; storing it again changes nothing, and the first
  // stays.
  await db
    .insert(agentMessages)
    .values({ ...message, position: await placeFor(db, message) })
    .onConflictDoNothing({ target: [workspaceId, runId, chatId, role] })
}

/** The newest ones, in their order. */
export async function newestMessages(db: Db, chatId: string, most: number, after = 0): Promise<MessageRow[]> {
  // Sorted downwards so that the limit cuts off the oldest, then turned round for reading. `after`
  // is exclusive, and as positions start at 1, its default of 0 leaves nothing out.
  const rows = await db
    .select()
    .from(agentMessages)
    .where(and(eq(agentMessages.chatId, chatId), gt(agentMessages.position, after)))
    .orderBy(desc(agentMessages.position))
    .limit(most)
  return rows.reverse()
}

/**
 * The stored fields are spread after the columns and win where names coincide. The plan goes out
 * under both spellings.
 */
const toMessage = (row: MessageRow, plan: ActionPlan | undefined): AgentMessage => ({
  role: row.role,
  content: row.content,
  module: row.module,
  timestamp: row.createdAt.toISOString(),
  run_id: row.runId,
  ...row.fields,
  ...(plan && { actionPlan: plan, action_plan: plan }),
})

/** Whoever has changed a draft and had it checked finds that plan at its newest answer, in place of the answer's own. */
async function correctedPlans(
  db: Db,
  userId: string,
  rows: readonly MessageRow[],
  now: Date,
): Promise<Map<MessageRow, ActionPlan>> {
  // Needs the rows oldest first: a later row replaces an earlier one with the same draft, which
  // leaves the newest. Rows without a draft gather under the empty key, dropped next.
  const newest = new Map(rows.map((row) => [row.fields.draft_session_id ?? '', row]))
  newest.delete('')
  const own = await ownPlansOf(db, userId, [...newest.keys()], now)
  return new Map(
    [...own].flatMap(([draft, { madeAt, plan }]) => {
      // A plan older than the newest answer was made from an earlier state of the draft, so that
      // answer keeps its own.
      const row = newest.get(draft)
      return row && madeAt >= row.createdAt ? [[row, plan] as const] : []
    }),
  )
}

const mostMessages = 1000

export async function historyOf(db: Db, { userId }: Person, chatId: string, now: Date): Promise<AgentMessage[]> {
  const rows = await newestMessages(db, chatId, mostMessages)
  const planIds = rows.flatMap(({ planId }) => (planId ? [planId] : []))
  const plans = await plansOf(db, userId, planIds, now)
  const corrected = await correctedPlans(db, userId, rows, now)
  // `corrected` is keyed by the row objects themselves, so it has to be built from this very
  // array; rows read again would match nothing.
  return rows.map((row) => toMessage(row, corrected.get(row) ?? plans.get(row.planId ?? '')))
}

/** Runs under way, and the last one where it ended badly and nothing was asked since. */
export async function pendingRuns(db: Db, chatId: string): Promise<RunRow[]> {
  const [latest] = await db
    .select()
    .from(agentRuns)
    .where(eq(agentRuns.chatId, chatId))
    .orderBy(desc(agentRuns.createdAt), desc(agentRuns.id))
    .limit(1)
  const live = await db
    .select()
    .from(agentRuns)
    .where(and(eq(agentRuns.chatId, chatId), inArray(agentRuns.status, LiveRunStatuses)))
    .orderBy(asc(agentRuns.createdAt), asc(agentRuns.id))
  // With two runs under way and a third, asked last, that was cancelled, the result is those two
  // and then the third. An earlier failure is left out once a later run exists.
  const endedBadly = latest && ['failed', 'cancelled'].includes(latest.status) ? [latest] : []
  return [...live, ...endedBadly]
}

/** Plans keep their own row; the message only names it. */
export function storedAnswer({ action_plan: plan, answer, module: _, ...fields }: RunAnswer) {
  // `module` is taken out because the message has a column for it; left among the fields, it would
  // override that column in `toMessage`.
  return { content: answer, fields, planId: plan?.id }
}

/**
 * Gives back a query that runs when it is awaited. The turn is added in the database, so two
 * updates at once both count.
 */
export const touchConversation = (
  db: Db,
  { sessionId }: { sessionId: string },
  values: { preview: string; module: string },
  now: Date,
) =>
  db
    .update(agentSessions)
    .set({
      preview: beginningOf(values.preview.replace(/\s+/g, ' '), 120),
      activeModule: values.module,
      lastActivityAt: now,
      totalTurns: sql`${agentSessions.totalTurns} + 1`,
    })
    .where(eq(agentSessions.id, sessionId))
