/*
 * Gives operators one queue of the appeals of all companies, in which they change status or
 * priority and decide. Reading goes across workspaces, while a write runs within the workspace of
 * the appeal it concerns. Both kinds of change pass through changeOpen, which touches only an open
 * appeal and then reads it afresh. The handler thus answers with the new state or refuses with the
 * one that stands.
 */
import { and, asc, count, desc, eq, inArray, sql } from 'drizzle-orm'
import {
  type AppealCounts,
  AppealStatusLabels,
  appealQueueApi,
  OpenAppealStatuses,
  type QueuedAppeal,
} from '#domain/governance/appeals.ts'
import { acrossWorkspaces, type Db, within } from '../core/database/database.ts'
import { serve } from '../core/http/serve.ts'
import { addressNow, namedPerson } from '../core/named-people.ts'
import { notify } from '../core/news/notify.ts'
import { changedMeanwhile, existingId, notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { type AppealRow, toAppeal } from './appeals.ts'
import { algorithmAppeals } from './tables.ts'

const isOpen = inArray(algorithmAppeals.status, [...OpenAppealStatuses])

/**
 * An appeal without a known person still belongs in the queue, hence the left join; toQueued then
 * fills name and address with empty text.
 */
const queued = (db: Db) =>
  db
    .select({ appeal: algorithmAppeals, company: workspaces.name, name: namedPerson.name, email: addressNow })
    .from(algorithmAppeals)
    .innerJoin(workspaces, eq(workspaces.id, algorithmAppeals.workspaceId))
    .leftJoin(namedPerson, eq(namedPerson.id, algorithmAppeals.userId))

type Found = Awaited<ReturnType<typeof queued>>[number]

/**
 * toAppeal leaves the operators' notes out, so they are added here, where only operators read the
 * answer.
 */
const toQueued = ({ appeal, company, name, email }: Found): QueuedAppeal => ({
  ...toAppeal(appeal),
  ...(appeal.adminNotes && { admin_notes: appeal.adminNotes }),
  workspace_name: company,
  user_name: name ?? '',
  user_email: email ?? '',
})

async function findAppeal(db: Db, id: string): Promise<Found> {
  const wanted = eq(algorithmAppeals.id, existingId(id, '申诉'))
  const [found] = await acrossWorkspaces(db, () => queued(db).where(wanted))
  if (!found) throw notFound('申诉')
  return found
}

type Change = Partial<
  Pick<AppealRow, 'status' | 'priority' | 'resolution' | 'adminNotes' | 'resolvedBy' | 'resolvedAt'>
>

/** Of two operators who decide at once, one wins and the other learns where the appeal stands. */
async function changeOpen(db: Db, id: string, change: Change): Promise<{ found: Found; isChanged: boolean }> {
  // The operator's call names no company, so this first read finds the workspace in which the
  // update has to run.
  const { appeal } = await findAppeal(db, id)
  // The condition on open statuses is part of the update itself, so checking and writing can't be
  // separated by another operator's decision. An appeal decided meanwhile matches no row, and
  // rowCount is 0.
  const { rowCount } = await within(db, appeal.workspaceId, () =>
    db
      .update(algorithmAppeals)
      .set(change)
      .where(and(eq(algorithmAppeals.id, appeal.id), isOpen)),
  )
  // The row read before the update is stale by now, whoever won.
  return { found: await findAppeal(db, id), isChanged: rowCount === 1 }
}

const alreadyDecided = ({ appeal: { status } }: Found) =>
  changedMeanwhile(`该申诉当前为“${AppealStatusLabels[status]}”，不能再更改，请刷新后查看`, { status })

/**
 * The row must be the one read after the decision, since title and text come from its status and
 * resolution.
 */
async function tellMember(db: Db, { userId, workspaceId, subject, status, resolution }: AppealRow, now: Date) {
  if (!userId) return
  const title = `申诉“${subject}”${AppealStatusLabels[status]}`
  const notice = { type: 'appeal_decided', workspaceId, title, content: resolution ?? '' } as const
  await notify(db, [userId], notice, now)
}

/**
 * Counts follow the priority but not the status, so the numbers of the other statuses remain when
 * one is chosen.
 */
async function countByStatus(db: Db, priority: QueuedAppeal['priority'] | undefined): Promise<AppealCounts> {
  const rows = await db
    .select({ status: algorithmAppeals.status, count: count() })
    .from(algorithmAppeals)
    .where(priority && eq(algorithmAppeals.priority, priority))
    .groupBy(algorithmAppeals.status)
  // Grouping yields no row for a status without appeals. With two pending ones alone, the rows
  // hold just pending: 2, and the other three stay at 0.
  const none = { pending: 0, investigating: 0, resolved: 0, rejected: 0 }
  return Object.assign(none, Object.fromEntries(rows.map((row) => [row.status, row.count])))
}

export const appealQueueRoutes = serve(appealQueueApi, {
  list: async ({ db, query }) => {
    const { status, priority, page, limit } = query
    const wanted = and(
      status && eq(algorithmAppeals.status, status),
      priority && eq(algorithmAppeals.priority, priority),
    )
    return acrossWorkspaces(db, async () => {
      const counts = await countByStatus(db, priority)
      // Open appeals come first, the oldest leading. The case expression is null for decided ones,
      // so they tie there and fall through to the newest first. Of four filed in turn, with the
      // first and fourth decided, the order is second, third, fourth, first. The id settles equal
      // times, so that pages don't overlap.
      const rows = await queued(db)
        .where(wanted)
        .orderBy(
          desc(isOpen),
          asc(sql`case when ${isOpen} then ${algorithmAppeals.createdAt} end`),
          desc(algorithmAppeals.createdAt),
          desc(algorithmAppeals.id),
        )
        .limit(limit)
        .offset((page - 1) * limit)
      // The counts already hold the total: that of the chosen status, or the sum of them all.
      const total = status ? counts[status] : Object.values(counts).reduce((sum, one) => sum + one, 0)
      return { appeals: rows.map(toQueued), counts, total, page, limit }
    })
  },

  changeStatus: async ({ db, params, body }) => {
    const { found, isChanged } = await changeOpen(db, params.id, {
      ...(body.status && { status: body.status }),
      ...(body.priority && { priority: body.priority }),
    })
    if (!isChanged) throw alreadyDecided(found)
    return toQueued(found)
  },

  resolve: async ({ db, params, body, user, now }) => {
    const { status, resolution, admin_notes: adminNotes = null } = body
    const decision = { status, resolution, adminNotes, resolvedBy: user.id, resolvedAt: now }
    const { found, isChanged } = await changeOpen(db, params.id, decision)
    const { appeal } = found
    // Only the call that made the decision tells the member, so a repeated one sends no second
    // notice.
    if (isChanged) await tellMember(db, appeal, now)
    // Whoever didn't get the answer may send the same again.
    const isRepeated = appeal.resolvedBy === user.id && appeal.status === status && appeal.resolution === resolution
    // A repeat is the same operator with the same status and resolution; it gets the standing
    // appeal instead of a conflict.
    if (!isChanged && !isRepeated) throw alreadyDecided(found)
    return toQueued(found)
  },
})
