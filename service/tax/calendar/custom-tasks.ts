/*
 * Stores and serves the to-do items that people write for themselves. Reading goes through
 * ownTasks, which the calendar also uses, and adding through addOwnTask; toggling and removing
 * find their row by both id and user. toTask gives the rows the shape that the API answers.
 */
import { and, asc, eq, gte, lte, ne, or, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type { Day } from '#domain/dates.ts'
import { type TaskStatus, type UserCustomTask, userCustomTasksApi } from '#domain/tax/calendar/api.ts'
import type { NewUserCustomTask } from '#domain/tax/calendar/inputs.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { userCustomTasks } from './tables.ts'

const taskFields = fields('id title due_date category priority status')

/**
 * An empty column holds null, while the API field is optional, so null becomes undefined and drops
 * out of the JSON.
 */
const toTask = (row: typeof userCustomTasks.$inferSelect): UserCustomTask => ({
  ...taskFields.toPayload(row),
  description: row.description ?? undefined,
})

interface Wanted {
  userId: string
  from?: Day | undefined
  to?: Day | undefined
  status?: TaskStatus | undefined
  /** Those before the first day, too, that are still to be done. */
  withOverdue?: boolean
}

/**
 * Drizzle's and and or skip undefined parts, so a missing filter widens the search. With from at
 * 2027-01-10 and withOverdue set, an item due on 2027-01-03 comes if it is not done; without
 * withOverdue it stays out. The limits of to and status still apply to such late items.
 */
export async function ownTasks(db: Db, { userId, from, to, status, withOverdue }: Wanted): Promise<UserCustomTask[]> {
  // Reads up to one row more than mostRows, so a full result can exceed that number by one.
  const rows = await db
    .select()
    .from(userCustomTasks)
    .where(
      and(
        eq(userCustomTasks.userId, userId),
        from
          ? or(gte(userCustomTasks.dueDate, from), withOverdue ? ne(userCustomTasks.status, 'done') : undefined)
          : undefined,
        to ? lte(userCustomTasks.dueDate, to) : undefined,
        status ? eq(userCustomTasks.status, status) : undefined,
      ),
    )
    .orderBy(asc(userCustomTasks.dueDate), asc(userCustomTasks.id))
    .limit(userCustomTasksApi.list.mostRows + 1)
  return rows.map(toTask)
}

export async function addOwnTask(
  db: Db,
  { due_date: dueDate, ...values }: z.output<typeof NewUserCustomTask>,
  { workspaceId, userId, now }: { workspaceId: string; userId: string; now: Date },
): Promise<UserCustomTask> {
  const row = { ...values, dueDate, workspaceId, id: newId(now.getTime()), userId, createdAt: now }
  const [created] = await db.insert(userCustomTasks).values(row).returning()
  if (!created) throw new Error('the new task is not visible')
  return toTask(created)
}

/** One that is somebody else's is answered like one that is gone. */
const ownTask = (id: string, userId: string) =>
  and(eq(userCustomTasks.id, existingId(id, '待办事项')), eq(userCustomTasks.userId, userId))

export const customTaskRoutes = serve(userCustomTasksApi, {
  list: async ({ db, user, query }) => ({ tasks: await ownTasks(db, { userId: user.id, ...query }) }),
  create: ({ db, user, member, body, now }) =>
    addOwnTask(db, body, { workspaceId: member.workspaceId, userId: user.id, now }),
  toggle: async ({ db, user, params }) => {
    // Computed in the database from the current row, so two toggles at once cancel out rather than
    // both writing the same value. Whatever is not done becomes done, and done goes back to
    // pending.
    const status = sql<TaskStatus>`case ${userCustomTasks.status} when 'done' then 'pending' else 'done' end`
    const [task] = await db.update(userCustomTasks).set({ status }).where(ownTask(params.id, user.id)).returning()
    if (!task) throw notFound('待办事项')
    return toTask(task)
  },
  remove: async ({ db, user, params }) => {
    // The returned row shows that something was deleted; without it, a miss would pass for a
    // success.
    const [gone] = await db.delete(userCustomTasks).where(ownTask(params.id, user.id)).returning()
    if (!gone) throw notFound('待办事项')
    return { id: gone.id }
  },
})
