/*
 * Serves a person's conversations and the folders they are kept in. Each of two handler tables
 * answers one contract, and both are joined into a single list of routes. Handlers turn the caller
 * into a person and let that person's id decide which rows can be reached, so somebody else's
 * conversation or folder ends like one that doesn't exist. Steps that put something into a folder,
 * or remove it, lock the folder row first and write afterwards; that order only protects them
 * while both run in one transaction on `db`.
 */
import { and, asc, eq } from 'drizzle-orm'
import {
  agentSessionListApi,
  type ConversationAction,
  type ConversationChange,
  sessionFoldersApi,
} from '#domain/agent/conversations/list.ts'
import type { AgentSessionFolder } from '#domain/agent/conversations/sessions.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { agentFolders, agentSessions } from '../tables.ts'
import { type Caller, personOf } from './caller.ts'
import { addConversation, conversationOf, type Person } from './conversations.ts'
import { changeConversations, countsByFolder, listedConversation, pageOfConversations } from './list.ts'

type FolderRow = typeof agentFolders.$inferSelect

const toFolder = ({ id, name, sortOrder, createdAt, updatedAt }: FolderRow): AgentSessionFolder => ({
  id,
  name,
  sortOrder,
  createdAt: createdAt.toISOString(),
  updatedAt: updatedAt.toISOString(),
})

const isOwnFolder = ({ userId }: Person, id: string) =>
  and(eq(agentFolders.id, existingId(id, '文件夹')), eq(agentFolders.userId, userId))

/** What goes into a folder holds it, so that nobody removes it at the same time. */
async function holdFolder(db: Db, person: Person, id: string, strength: 'key share' | 'update'): Promise<void> {
  // 'key share' locks don't exclude each other, so several conversations can enter one folder at
  // once, but they do exclude the 'update' lock that remove takes. Postgres keeps either until the
  // transaction ends.
  const [folder] = await db.select().from(agentFolders).where(isOwnFolder(person, id)).for(strength)
  if (!folder) throw notFound('文件夹')
}

interface Changing extends Omit<Caller, 'http'> {
  db: Db
  params: { id: string }
}

/**
 * The update filters by id alone, so ownership rests on conversationOf coming before it. Drizzle
 * leaves out values that are undefined and stores null. The row is read again for the answer,
 * because run state and jurisdiction are computed and not columns of it.
 */
async function change({ db, params, ...caller }: Changing, values: Partial<typeof agentSessions.$inferInsert>) {
  const { id } = await conversationOf(db, personOf(caller), params.id)
  await db.update(agentSessions).set(values).where(eq(agentSessions.id, id))
  return { session: await listedConversation(db, id) }
}

const outcomes = { archive: 'archived', restore: 'active', delete: 'deleted' } as const

/**
 * The ids that changeConversations returns aren't looked at: archiving an archived conversation
 * changes no row and still answers 'archived'. 'deleted' is a word for the answer only, as the row
 * itself is removed.
 */
const changeOne =
  (action: ConversationAction) =>
  async ({ db, params, now, ...caller }: Changing & { now: Date }): Promise<ConversationChange> => {
    const person = personOf(caller)
    const { id } = await conversationOf(db, person, params.id)
    await changeConversations(db, person, [id], action, now)
    return { success: true, session_id: id, status: outcomes[action] }
  }

const listRoutes = serve(agentSessionListApi, {
  list: ({ db, query, ...caller }) => pageOfConversations(db, personOf(caller), query),
  create: async ({ db, body, now, ...caller }) => {
    const person = personOf(caller)
    const { folder_id: folderId, custom_name: customName } = body
    if (folderId) await holdFolder(db, person, folderId, 'key share')
    const { session, chat } = await addConversation(db, person, { folderId, customName }, now)
    return { session: { ...(await listedConversation(db, session.id)), chatId: chat.id } }
  },
  batch: async ({ db, body, now, ...caller }) => {
    const affected = await changeConversations(db, personOf(caller), body.session_ids, body.action, now)
    return { success: true, action: body.action, affected_session_ids: affected, affected_count: affected.length }
  },
  archive: changeOne('archive'),
  restore: changeOne('restore'),
  remove: changeOne('delete'),
  rename: ({ body, ...asked }) => change(asked, { customName: body.custom_name }),
  // The body's fields already bear the names of columns and are stored as they come, so a new
  // field in this contract would be written too.
  pin: ({ body, ...asked }) => change(asked, body),
  // A null folder_id takes the conversation out of its folder and needs no lock. sort_order is
  // compared with undefined, so 0 is stored, while a missing one leaves the old place alone.
  move: async ({ body, ...asked }) => {
    const { folder_id: folderId, sort_order: sortOrder } = body
    if (folderId) await holdFolder(asked.db, personOf(asked), folderId, 'key share')
    return change(asked, { folderId, ...(sortOrder !== undefined && { sortOrder }) })
  },
})

const folderRoutes = serve(sessionFoldersApi, {
  list: async ({ db, ...caller }) => {
    const person = personOf(caller)
    const rows = await db
      .select()
      .from(agentFolders)
      .where(eq(agentFolders.userId, person.userId))
      .orderBy(asc(agentFolders.sortOrder), asc(agentFolders.createdAt), asc(agentFolders.id))
    // A folder without counted conversations has no entry in the map, hence the 0 below.
    const counts = await countsByFolder(db, person)
    return {
      folders: rows.map((row) => ({ ...toFolder(row), sessionCount: counts.get(row.id) ?? 0 })),
      unfiled_count: counts.get(null) ?? 0,
    }
  },
  create: async ({ db, body, now, ...caller }) => {
    const { name, sort_order: sortOrder } = body
    const row = { ...personOf(caller), id: newId(now.getTime()), name, sortOrder, createdAt: now, updatedAt: now }
    const [folder] = await db.insert(agentFolders).values(row).returning()
    if (!folder) throw new Error('the folder was not stored')
    return { folder: toFolder(folder) }
  },
  update: async ({ db, params, body, now, ...caller }) => {
    const { name, sort_order: sortOrder } = body
    // No lock is needed here: the owner is checked in the same statement, and no returned row
    // means there is no such folder.
    const [folder] = await db
      .update(agentFolders)
      .set({ name, ...(sortOrder !== undefined && { sortOrder }), updatedAt: now })
      .where(isOwnFolder(personOf(caller), params.id))
      .returning()
    if (!folder) throw notFound('文件夹')
    return { folder: toFolder(folder) }
  },
  remove: async ({ db, params, ...caller }) => {
    // Has to come first: the two statements after it don't check the owner again, and without the
    // lock a conversation could move in between the emptying and the deletion.
    await holdFolder(db, personOf(caller), params.id, 'update')
    await db.update(agentSessions).set({ folderId: null }).where(eq(agentSessions.folderId, params.id))
    await db.delete(agentFolders).where(eq(agentFolders.id, params.id))
    return { success: true }
  },
})

export const conversationListRoutes = [...listRoutes, ...folderRoutes]
