/*
 * Connects the compliance knowledge API to the functions that change and read entries. Changes
 * answer with the entry read afresh afterwards, so the caller sees the resulting status, version
 * and exclusion reason; indexing and deleting answer only briefly.
 */
import { complianceKbApi } from '#domain/legal/knowledge/api.ts'
import { retrievalExclusionLabel } from '#domain/legal/knowledge/labels.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { indexSoon } from '../questions/indexing.ts'
import { changeEntry, createEntry, publishEntry, removeEntry, reviewEntry, withdrawEntry } from './entries.ts'
import { findEntry, listEntries } from './records.ts'

interface Call {
  db: Db
  user: { id: string }
  now: Date
  service: Service
}

const editorOf = ({ user, now }: Call) => ({ userId: user.id, now })
const lookingOf = ({ service, now }: Call) => ({ settings: service.settings, now })

export const knowledgeRoutes = serve(complianceKbApi, {
  list: ({ query, ...call }) => listEntries(call.db, query, lookingOf(call)),

  // The entry has to be written before findEntry can read it, so the id is awaited first.
  create: async ({ body, ...call }) =>
    findEntry(call.db, await createEntry(call.db, body, editorOf(call)), lookingOf(call)),

  update: async ({ params, body: { version, is_published: isPublished, ...draft }, ...call }) => {
    const seen = { id: params.id, version }
    // Withdrawing comes first and leaves the version alone, so the edit below can use the same
    // one. If is_published was all that was sent, changeEntry does nothing and the review
    // survives.
    if (isPublished === false) await withdrawEntry(call.db, seen, editorOf(call))
    await changeEntry(call.db, seen, draft, editorOf(call))
    return findEntry(call.db, params.id, lookingOf(call))
  },

  review: async ({ params, body, ...call }) => {
    await reviewEntry(call.db, { ...params, ...body }, editorOf(call))
    return findEntry(call.db, params.id, lookingOf(call))
  },

  publish: async ({ params, body, ...call }) => {
    await publishEntry(call.db, { ...params, ...body }, editorOf(call))
    return findEntry(call.db, params.id, lookingOf(call))
  },

  vectorize: async ({ params, ...call }) => {
    const entry = await findEntry(call.db, params.id, lookingOf(call))
    const reason = retrievalExclusionLabel(entry.retrieval_exclusion_reason)
    // An entry that answers may not use needs no index, whatever the reason. Only one without a
    // reason is queued.
    if (reason) throw refuse(409, 'NOT_USABLE', `该条目${reason}，不需要检索索引`)
    await indexSoon(call.db, entry.id, call.now)
    return { queued: true as const }
  },

  remove: async ({ db, params }) => {
    await removeEntry(db, params.id)
    return { id: params.id }
  },
})
