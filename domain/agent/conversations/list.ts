/*
 * Declares the requests for a person's conversations and for the folders that hold them, with the
 * checks on their input. The list is read page by page: conversationPlace writes a conversation's
 * position as text, and the filter's cursor takes the same text apart again, so the two must
 * change together.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { PageSize } from '../../inputs.ts'
import type { AgentSession } from './records.ts'
import type { AgentSessionFolder } from './sessions.ts'

const Id = z.uuid()
/**
 * Shared by folders and by moves of a conversation. It may be left out, and 0 is the lowest place.
 */
const Order = z.number().int('请填写整数').min(0).max(1e6).optional()
/**
 * Trims before it counts, so a name of blanks fails as empty. What is asked for is put into both
 * messages.
 */
const Name = (what: string) => z.string().trim().min(1, `请填写${what}`).max(255, `${what}最多255个字符`)

/** Where a page of the list begins: after a conversation that was pinned or not, last used then, with this id. */
const Place = z
  .string()
  .transform((text) => text.split(' '))
  .pipe(z.tuple([z.enum(['true', 'false']), z.iso.datetime().startsWith('2'), Id]))
/**
 * The parts stand in the order in which Place reads them, parted by single spaces: `true`, then a
 * time such as 2026-12-24T01:00:00.000Z, then the id. A space within a part would give a fourth
 * piece, and the tuple would refuse it. The time must also begin with a 2.
 */
export const conversationPlace = ({ pinned, lastActivityAt, id }: AgentSession): string =>
  `${pinned} ${lastActivityAt} ${id}`

/**
 * Without a state the active ones are meant. Sort and direction accept one value each, so they
 * name the order of the list but can't change it. An unknown source or run state is refused, not
 * ignored.
 */
const SessionFilter = z.object({
  state: z.enum(['active', 'archived']).default('active'),
  page_size: PageSize(100, 50),
  search: z.string().trim().max(200).optional(),
  source: z.enum(['cloud', 'local', 'external']).optional(),
  run_state: z.enum(['active', 'completed', 'idle']).optional(),
  /** Those that stand in this folder; `none` gives all others. Pinned ones stand above all folders, so in none. */
  folder_id: z.union([Id, z.literal('none')]).optional(),
  sort: z.literal('activity').optional(),
  direction: z.literal('desc').optional(),
  cursor: Place.optional(),
})
/**
 * The parsed side of the filter: the state is filled in, and the cursor is a tuple whose first
 * part is still the text `true` or `false`, not a boolean.
 */
export type ConversationFilter = z.output<typeof SessionFilter>

/**
 * Repeats the actions that the batch request accepts; a new one has to be added in both places.
 */
export type ConversationAction = 'archive' | 'restore' | 'delete'

/**
 * Answers archive, restore and remove alike; `deleted` is there for the last of them.
 */
export interface ConversationChange {
  success: true
  session_id: string
  status: AgentSession['status'] | 'deleted'
}

const sessionReply = reply<{ session: AgentSession }>()
const changeReply = reply<ConversationChange>()

/** A person's conversations in a company: pinned ones first, then as they were last used. */
export const agentSessionListApi = {
  list: endpoint('GET /api/agent/sessions', 'ai:view', {
    query: SessionFilter,
    reply: reply<{ items: AgentSession[]; pagination: { has_more: boolean; next_cursor: string | null } }>(),
  }),
  create: endpoint('POST /api/agent/sessions', 'ai:use', {
    act: ['create', 'agent_session'],
    body: z.object({ folder_id: Id.nullish(), custom_name: Name('会话名称').nullish() }),
    reply: sessionReply,
  }),
  /** Tells which of them it has changed: those of other people, and those already so, aren't among them. */
  batch: endpoint('POST /api/agent/sessions/batch', 'ai:use', {
    act: ['update', 'agent_session'],
    body: z.object({
      action: z.enum(['archive', 'restore', 'delete']),
      session_ids: z.array(Id).min(1, '请选择会话').max(1000, '每次最多处理1000个会话'),
    }),
    reply: reply<{
      success: true
      action: ConversationAction
      affected_session_ids: string[]
      affected_count: number
    }>(),
  }),
  archive: endpoint('PATCH /api/agent/sessions/:id/archive', 'ai:use', {
    act: ['update', 'agent_session'],
    reply: changeReply,
  }),
  restore: endpoint('POST /api/agent/sessions/:id/restore', 'ai:use', {
    act: ['update', 'agent_session'],
    reply: changeReply,
  }),
  remove: endpoint('DELETE /api/agent/sessions/:id', 'ai:use', {
    act: ['delete', 'agent_session'],
    reply: changeReply,
  }),
  rename: endpoint('PATCH /api/agent/sessions/:id/rename', 'ai:use', {
    act: ['update', 'agent_session'],
    body: z.object({ custom_name: Name('会话名称') }),
    reply: sessionReply,
  }),
  pin: endpoint('PATCH /api/agent/sessions/:id/pin', 'ai:use', {
    act: ['update', 'agent_session'],
    body: z.object({ pinned: z.boolean() }),
    reply: sessionReply,
  }),
  move: endpoint('PATCH /api/agent/sessions/:id/move', 'ai:use', {
    act: ['update', 'agent_session'],
    body: z.object({ folder_id: Id.nullable(), sort_order: Order }),
    reply: sessionReply,
  }),
}

/**
 * Creating and updating take the same body, so an update that only changes the order still has to
 * send the name.
 */
const Folder = z.object({ name: Name('文件夹名称'), sort_order: Order })
const folderReply = reply<{ folder: AgentSessionFolder }>()

/**
 * Changes to folders are declared as acts on `agent_session`, as those to conversations are.
 * Reading needs `ai:view`, changing `ai:use`.
 */
export const sessionFoldersApi = {
  list: endpoint('GET /api/agent/session-folders', 'ai:view', {
    reply: reply<{ folders: AgentSessionFolder[]; unfiled_count: number }>(),
  }),
  create: endpoint('POST /api/agent/session-folders', 'ai:use', {
    act: ['create', 'agent_session'],
    body: Folder,
    reply: folderReply,
  }),
  update: endpoint('PATCH /api/agent/session-folders/:id', 'ai:use', {
    act: ['update', 'agent_session'],
    body: Folder,
    reply: folderReply,
  }),
  /** Its conversations stay, without a folder. */
  remove: endpoint('DELETE /api/agent/session-folders/:id', 'ai:use', {
    act: ['delete', 'agent_session'],
    reply: reply<{ success: true }>(),
  }),
}
