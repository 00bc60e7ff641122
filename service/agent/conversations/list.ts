/*
 * Reads conversations for the list and changes many of them at once. Reading goes through one
 * select that adds run state and jurisdiction to the row, and one function that shapes the result,
 * so a single conversation and a page of them look the same. Archiving and restoring only switch a
 * status, whereas deleting locks the chats, notes the live runs, cancels open plans, removes the
 * rows and then signals, in that order. The locks help only if the caller runs all of it in one
 * transaction.
 */
import { and, asc, count, desc, eq, inArray, isNotNull, isNull, ne, or, type SQL, sql } from 'drizzle-orm'
import {
  type ConversationAction,
  type ConversationFilter,
  conversationPlace,
} from '#domain/agent/conversations/list.ts'
import { type AgentSession, LiveRunStatuses } from '#domain/agent/conversations/records.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { signal } from '../../core/database/signals.ts'
import { notFound } from '../../core/refusal.ts'
import { workspaces } from '../../core/tables.ts'
import { actionPlans, agentChats, agentMessages, agentRuns, agentSessions } from '../tables.ts'
import type { Person } from './conversations.ts'
import { topicOf } from './conversations.ts'

/** As the partial index of live runs has it. */
const isLive = sql<boolean>`exists (
  select from agent_runs run
  where run.workspace_id = agent_sessions.workspace_id and run.session_id = agent_sessions.id
    and run.status in ('queued', 'running')
)`

/**
 * Comes without a condition, so that each reader adds its own. The subqueries name agent_sessions
 * directly and therefore work only while the table has no alias here.
 */
const listed = (db: Db) =>
  db
    .select({
      row: agentSessions,
      isLive,
      jurisdiction: sql<AgentSession['jurisdiction']>`(
        select jurisdiction_profile ->> 'jurisdiction' from ${workspaces}
        where ${workspaces}.id = agent_sessions.workspace_id
      )`,
    })
    .from(agentSessions)

type Listed = Awaited<ReturnType<typeof listed>>[number]

/**
 * A live run outweighs the turns: a conversation with three turns and a queued run is 'active',
 * not 'completed'. Without a jurisdiction the field is left out instead of being null.
 */
const toSession = ({ row, isLive, jurisdiction }: Listed): AgentSession => ({
  id: row.id,
  sessionName: row.sessionName,
  customName: row.customName,
  pinned: row.pinned,
  folderId: row.folderId,
  sortOrder: row.sortOrder,
  activeModule: row.activeModule,
  totalTurns: row.totalTurns,
  lastActivityAt: row.lastActivityAt.toISOString(),
  status: row.status,
  source: row.source,
  ...(jurisdiction && { jurisdiction }),
  runState: isLive ? 'active' : row.totalTurns > 0 ? 'completed' : 'idle',
  preview: row.preview,
  createdAt: row.createdAt.toISOString(),
})

/**
 * Asks neither for the owner nor for the status, so callers must have checked that the
 * conversation is the person's. An archived one is found too.
 */
export async function listedConversation(db: Db, id: string): Promise<AgentSession> {
  const [found] = await listed(db).where(eq(agentSessions.id, id))
  if (!found) throw notFound('会话')
  return toSession(found)
}

/**
 * The same choice as runState in toSession, put as conditions for the filter. The two must change
 * together, or a filter would return conversations that show another state.
 */
const runStates: Record<AgentSession['runState'], SQL> = {
  active: isLive,
  completed: sql`(not ${isLive} and ${agentSessions.totalTurns} > 0)`,
  idle: sql`(not ${isLive} and ${agentSessions.totalTurns} = 0)`,
}

/** Steps of the tax portal, which shows them itself. */
const unlisted = 'tax-correction-visual'

/** Pinned conversations stand above all folders. */
const standsIn = (folder: string) =>
  folder === 'none'
    ? or(agentSessions.pinned, isNull(agentSessions.folderId))
    : and(eq(agentSessions.pinned, false), eq(agentSessions.folderId, folder))

/** How many of a person's conversations stand in each folder; under null those that are in none. */
export async function countsByFolder(db: Db, { userId }: Person): Promise<Map<string | null, number>> {
  const { folderId, pinned, status, activeModule } = agentSessions
  // Pinned conversations count nowhere, not even under null, although the list for 'none' does
  // show them. A folder with nothing to count has no entry in the map.
  const rows = await db
    .select({ folderId, count: count() })
    .from(agentSessions)
    .where(and(eq(agentSessions.userId, userId), eq(status, 'active'), eq(pinned, false), ne(activeModule, unlisted)))
    .groupBy(folderId)
  return new Map(rows.map((row) => [row.folderId, row.count]))
}

export async function pageOfConversations(db: Db, { userId }: Person, filter: ConversationFilter) {
  const { page_size: pageSize, search, source, run_state: runState, folder_id: folder, cursor } = filter
  // concat_ws skips nulls, so a conversation with only one of the names can still be found;
  // joining with || would make the whole text null.
  const names = sql`concat_ws(' ', ${agentSessions.customName}, ${agentSessions.sessionName})`
  // The cursor comparison and orderBy need the same three columns in the same sequence. Rows
  // compare from left to right and true is greater than false, so "less than the cursor" means
  // "further down" when all three descend. The id decides between equal times; without it such
  // rows could be skipped or repeated at the edge of a page.
  const order = sql`${agentSessions.pinned}, ${agentSessions.lastActivityAt}, ${agentSessions.id}`
  const found = await listed(db)
    .where(
      and(
        eq(agentSessions.userId, userId),
        eq(agentSessions.status, filter.state),
        ne(agentSessions.activeModule, unlisted),
        search ? contains(names, search) : undefined,
        source && eq(agentSessions.source, source),
        runState && runStates[runState],
        folder ? standsIn(folder) : undefined,
        cursor && sql`(${order}) < (${cursor[0]}::boolean, ${cursor[1]}::timestamptz, ${cursor[2]}::uuid)`,
      ),
    )
    .orderBy(desc(agentSessions.pinned), desc(agentSessions.lastActivityAt), desc(agentSessions.id))
    .limit(pageSize + 1)
  // One row more than the page holds was fetched, just to learn whether another page follows: with
  // a page_size of 1 two rows may come, and the second is cut off. An empty page has no last item
  // and so no cursor.
  const items = found.slice(0, pageSize).map(toSession)
  const last = items.at(-1)
  const hasMore = found.length > pageSize
  return { items, pagination: { has_more: hasMore, next_cursor: last && hasMore ? conversationPlace(last) : null } }
}

/** Does it to those of the conversations that are this person's and aren't so yet, and tells which. */
export async function changeConversations(
  db: Db,
  { userId }: Person,
  ids: readonly string[],
  action: ConversationAction,
  now: Date,
) {
  // Ids of other people's conversations simply don't match, so the result is shorter than the
  // request and no error arises.
  const own = and(eq(agentSessions.userId, userId), inArray(agentSessions.id, [...ids]))
  if (action === 'delete') return removeSessions(db, own, now)
  const status = action === 'archive' ? 'archived' : 'active'
  // Rows that already have the status are left out, so that the returned ids name real changes
  // only.
  const changed = await db
    .update(agentSessions)
    .set({ status })
    .where(and(own, ne(agentSessions.status, status)))
    .returning({ id: agentSessions.id })
  return changed.map(({ id }) => id)
}

/** Nobody sees any more what they would confirm. */
async function cancelPlansOf(db: Db, sessionIds: string[], now: Date): Promise<void> {
  // Neither this query nor the next is awaited: they become subqueries of the one update at the
  // end.
  const runs = db.select({ id: agentRuns.id }).from(agentRuns).where(inArray(agentRuns.sessionId, sessionIds))
  const chats = db.select({ id: agentChats.id }).from(agentChats).where(inArray(agentChats.sessionId, sessionIds))
  const ofThem = (value: SQL<string>) =>
    db
      .select({ value })
      .from(agentMessages)
      .where(and(inArray(agentMessages.chatId, chats), isNotNull(value)))
  // A plan belongs to the conversation if one of its runs made it, if one of its messages shows
  // it, or if its input names a draft that one of its messages carries.
  const isTheirs = or(
    inArray(actionPlans.runId, runs),
    inArray(actionPlans.id, ofThem(sql`${agentMessages.planId}`)),
    // Made by the person from one of its drafts.
    inArray(
      sql`${actionPlans.input} ->> 'draft_session_id'`,
      ofThem(sql`${agentMessages.fields} ->> 'draft_session_id'`),
    ),
  )
  const cancelled = { status: 'cancelled', cancelledAt: now } as const
  // Only pending plans change; what was completed or cancelled before keeps its status and its
  // time.
  await db
    .update(actionPlans)
    .set(cancelled)
    .where(and(eq(actionPlans.status, 'pending'), isTheirs))
}

/** Whoever ends an answer holds its chat first, and so does whoever asks: nothing is written to what is going. */
async function removeSessions(db: Db, which: SQL | undefined, now: Date): Promise<string[]> {
  const found = await db.select({ id: agentSessions.id }).from(agentSessions).where(which)
  const ids = found.map(({ id }) => id)
  const ofThem = inArray(agentChats.sessionId, ids)
  // Locking in the order of ids lets two deletions that share chats wait for each other instead of
  // ending in a deadlock.
  await db.select({ id: agentChats.id }).from(agentChats).where(ofThem).orderBy(asc(agentChats.id)).for('update')
  // Read under the locks and before the deletion, since the runs disappear with their
  // conversations and could no longer be told.
  const live = await db
    .select({ id: agentRuns.id })
    .from(agentRuns)
    .where(and(inArray(agentRuns.sessionId, ids), inArray(agentRuns.status, LiveRunStatuses)))
  // Must precede the deletion, because the plans are found through the runs, chats and messages of
  // these conversations.
  await cancelPlansOf(db, ids, now)
  const removed = await db
    .delete(agentSessions)
    .where(inArray(agentSessions.id, ids))
    .returning({ id: agentSessions.id })
  // Whoever works on them or waits for them sees that they are gone.
  await signal(db, ...live.map(({ id }) => topicOf(id)))
  return removed.map(({ id }) => id)
}
