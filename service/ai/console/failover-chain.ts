/*
 * Lets operators list, extend, reorder and shorten the chain of providers that answer a task. A
 * chain is made of the rows of one task whose place is not null, read in ascending order of place.
 * Each of the three changes takes the hold on providers before it reads or writes, so the places
 * and keys it relies on cannot shift under it, and ends by writing to the log.
 */
import { and, eq, isNotNull, max } from 'drizzle-orm'
import { failoverChainApi } from '#domain/admin/ai/configurations.ts'
import { logAct } from '../../core/audit/audit.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { checkSeen, overtaken } from '../../core/seen.ts'
import { forgetUnusedKeys } from '../providers/keys.ts'
import { aiProviders } from '../tables.ts'
import { checkReceiver } from './new-receiver.ts'
import {
  addProvider,
  chainOf,
  connectionOf,
  described,
  fieldsOf,
  holdProviders,
  isInChain,
  logChange,
  taskLabel,
  toEntry,
} from './stored-providers.ts'

export const chainRoutes = serve(failoverChainApi, {
  list: async ({ db, query }) => (await chainOf(db, query.task_type)).map(toEntry),

  add: async (call) => {
    const { db, service, body, now } = call
    await holdProviders(db)
    const { task_type: taskType, is_active: isActive } = body
    const { connection, key } = await connectionOf(db, service.settings, body)
    // Must precede the insert: a key counts as new only while no row uses it, and an address only
    // while no row has it.
    await checkReceiver(call, [connection.baseUrl], key)
    const [last] = await db
      .select({ place: max(aiProviders.place) })
      .from(aiProviders)
      .where(isInChain(taskType))
    // An empty chain has no maximum, so its first entry gets 0. With places 0 and 2 left after a
    // removal the next is 3.
    const place = (last?.place ?? -1) + 1
    const row = await addProvider(db, {
      ...connection,
      id: newId(now.getTime()),
      taskType,
      place,
      isActive,
      createdAt: now,
    })
    await logChange(db, undefined, row)
    return toEntry({ row, key })
  },

  reorder: async ({ db, body }) => {
    await holdProviders(db)
    const { task_type: task, ordered_ids: wanted, seen } = body
    // The lock names the provider table because PostgreSQL refuses to lock the nullable side of
    // the left join with the keys.
    const before = await chainOf(db, task).for('update', { of: aiProviders })
    const present = { ordered_ids: before.map(({ row }) => row.id) }
    // Equal length and every present id found mean a pure rearrangement: for a and b, the order a,
    // a fails because b is missing.
    const isWhole = wanted.length === before.length && present.ordered_ids.every((id) => wanted.includes(id))
    if (!isWhole) throw overtaken('故障转移链')
    checkSeen('故障转移链', seen, present, { ordered_ids: wanted })
    for (const [place, id] of wanted.entries()) {
      await db.update(aiProviders).set({ place }).where(eq(aiProviders.id, id))
    }
    await logAct(db, {
      action: 'update',
      entityType: 'ai_configuration',
      entityDescription: `${taskLabel(task)}：故障转移链排序`,
      oldValues: { order: before.map(({ row }) => described(row)) },
      newValues: {
        order: wanted.flatMap((id) => before.filter(({ row }) => row.id === id)).map(({ row }) => described(row)),
      },
    })
    return (await chainOf(db, task)).map(toEntry)
  },

  remove: async ({ db, params }) => {
    await holdProviders(db)
    // Without the condition on the place, this route could delete a task's global configuration by
    // its id.
    const isThis = and(eq(aiProviders.id, existingId(params.id, '故障转移链条目')), isNotNull(aiProviders.place))
    const [row] = await db.delete(aiProviders).where(isThis).returning()
    if (!row) throw notFound('故障转移链条目')
    // Comes after the deletion, since until then the row itself still refers to its key.
    await forgetUnusedKeys(db)
    await logAct(db, {
      action: 'delete',
      entityType: 'ai_configuration',
      entityId: row.id,
      entityDescription: described(row),
      oldValues: fieldsOf(row),
    })
    return { id: row.id }
  },
})
