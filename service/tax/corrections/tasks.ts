/*
 * Reads and writes correction tasks, their steps and their timeline for the other functions of the
 * workflow. A change begins with takeTask, which checks status and version and raises the version,
 * or with lockTask where the version must stay. The work follows, and saveTask then stores the
 * change, notes the event, writes the operation log and answers the task as read afresh. Lists and
 * single tasks share one query and one conversion, so they look alike.
 */
import { and, asc, desc, eq, inArray, type SQL, sql } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import {
  type TaxCorrectionEventType,
  type TaxCorrectionStatus,
  TaxCorrectionStatusLabels,
} from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionEvent, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { auditSnapshots } from '../../audit/tables.ts'
import { can, type Member } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fileHolder } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound } from '../../core/refusal.ts'
import { mainlandCompany } from '../company.ts'
import { taxCorrectionEvents, taxCorrectionSteps, taxCorrectionTasks } from './tables.ts'
import { toTask } from './to-task.ts'

/**
 * Both row types follow from the tables, so a changed column shows up wherever rows are used.
 */
export type TaskRow = typeof taxCorrectionTasks.$inferSelect
export type StepRow = typeof taxCorrectionSteps.$inferSelect

/** Who works on a task, from a screen or through the assistant. */
export interface Acting {
  db: Db
  member: Member
  userId: string
  now: Date
}

/** Each part of a task holds files of its own: "{task}:receipt". */
export const correctionFiles = fileHolder('tax_correction', ({ member }) => can(member, 'tax:view'))

/** From the moment on in which archiving was asked for, until it has failed. */
const isUntouched = sql`(${taxCorrectionTasks.snapshotId} is null or exists (
  select from ${auditSnapshots} where ${auditSnapshots.id} = ${taxCorrectionTasks.snapshotId}
    and ${auditSnapshots.status} = 'failed'))`

/**
 * Gives the task its next version, so that of all who decide on the same one only the first goes on. Whatever is
 * refused afterwards takes that back.
 */
export async function takeTask(
  db: Db,
  id: string,
  from: readonly TaxCorrectionStatus[],
  expectedVersion?: number,
): Promise<TaskRow> {
  // Left undefined, the condition drops out of the where clause, and status and archiving alone
  // decide.
  const isExpected = expectedVersion === undefined ? undefined : eq(taxCorrectionTasks.version, expectedVersion)
  const ofId = eq(taxCorrectionTasks.id, existingId(id, '更正任务'))
  // Check and change are one statement. If two callers both expect version 4, the first makes it
  // 5; the second waits for the row, finds that 4 no longer holds and changes nothing.
  const [taken] = await db
    .update(taxCorrectionTasks)
    .set({ version: sql`${taxCorrectionTasks.version} + 1` })
    .where(and(ofId, inArray(taxCorrectionTasks.status, [...from]), isExpected, isUntouched))
    .returning()
  // No row means either that the task doesn't exist, which findTask reports itself, or that it has
  // moved on, in which case the refusal names its present status.
  return taken ?? Promise.reject(notAsExpected(await findTask(db, id)))
}

export const notAsExpected = ({ status }: Pick<TaskRow, 'status'>) =>
  changedMeanwhile(`更正任务当前为“${TaxCorrectionStatusLabels[status]}”，内容已有更新，请刷新后按最新状态操作`, {
    status,
  })

/** For work that changes no version, and must still stand before or after every decision. */
export async function lockTask(db: Db, id: string): Promise<TaskRow> {
  // The lock lasts until the transaction ends, and takeTask's update on the same row has to wait
  // for it. Outside a transaction it would be gone at once.
  const [task] = await db
    .select()
    .from(taxCorrectionTasks)
    .where(eq(taxCorrectionTasks.id, existingId(id, '更正任务')))
    .for('update')
  if (!task) throw notFound('更正任务')
  return task
}

/**
 * Reads without a lock, so what it returns may be outdated by the time something is written.
 */
export async function findTask(db: Db, id: string): Promise<TaskRow> {
  const [task] = await db
    .select()
    .from(taxCorrectionTasks)
    .where(eq(taxCorrectionTasks.id, existingId(id, '更正任务')))
  if (!task) throw notFound('更正任务')
  return task
}

/** What the operation log calls it. What machines report of themselves stands in the task's own timeline alone. */
const acts: Partial<Record<TaxCorrectionEventType, AuditAction>> = {
  task_created: 'create',
  workbook_source_bound: 'update',
  confirmation_workbook_updated: 'update',
  workbook_loaded: 'import',
  data_confirmed: 'confirm',
  portal_visual_result_recorded: 'execute',
  portal_visual_action_resumed: 'execute',
  submission_authorized: 'confirm',
  submission_recorded: 'update',
  acceptance_recorded: 'update',
}

/** Answers the task as it stands from now on. */
export async function saveTask(
  acting: Acting,
  { id, version, fiscalYear }: TaskRow,
  change: Partial<typeof taxCorrectionTasks.$inferInsert>,
  event?: TaxCorrectionEventType,
): Promise<TaxCorrectionTask> {
  const { db } = acting
  // The version is that of the row passed in. After takeTask this is already the raised one, so
  // the event stands at the version it brought about.
  if (event) await noteEvent(acting, { id, version }, event)
  // An event may come without any change to the task, and Drizzle throws on an update that sets
  // nothing.
  if (Object.keys(change).length > 0) {
    await db.update(taxCorrectionTasks).set(change).where(eq(taxCorrectionTasks.id, id))
  }
  // Events without an entry in acts end here: they stand in the timeline but not in the operation
  // log.
  const action = event && acts[event]
  if (action) {
    const what = { entityType: 'tax_correction_task', entityId: id, entityDescription: `${fiscalYear} 年度` } as const
    await logAct(db, { ...what, action, metadata: { event } })
  }
  // Read again because the answer also shows steps and snapshot. Changes to steps must therefore
  // be written before saveTask is called, as resumeStep does.
  return readTask(acting, id)
}

/**
 * The event's id is made from the same time as createdAt. Several events can share a version, and
 * then the id decides their order.
 */
const noteEvent = (
  { db, member, userId, now }: Acting,
  { id: taskId, version }: Pick<TaskRow, 'id' | 'version'>,
  type: TaxCorrectionEventType,
) =>
  db.insert(taxCorrectionEvents).values({
    workspaceId: member.workspaceId,
    id: newId(now.getTime()),
    taskId,
    type,
    version,
    userId,
    createdAt: now,
  })

/** The steps of the workbook that counts, in their order. */
export const stepsOf = (db: Db, { id, round }: Pick<TaskRow, 'id' | 'round'>): Promise<StepRow[]> =>
  db
    .select()
    .from(taxCorrectionSteps)
    .where(and(eq(taxCorrectionSteps.taskId, id), eq(taxCorrectionSteps.round, round)))
    .orderBy(asc(taxCorrectionSteps.position))

export async function listTasks(db: Db, now: Date, which?: SQL): Promise<TaxCorrectionTask[]> {
  // Read once for the whole list, since every task shown belongs to the same company.
  const company = await mainlandCompany(db)
  // The left join keeps tasks that have no snapshot. One row more than mostRows is read, so a
  // longer result tells that the list goes on; the id settles the order of tasks created at the
  // same moment.
  const rows = await db
    .select({ task: taxCorrectionTasks, snapshot: auditSnapshots })
    .from(taxCorrectionTasks)
    .leftJoin(auditSnapshots, eq(auditSnapshots.id, taxCorrectionTasks.snapshotId))
    .where(which)
    .orderBy(desc(taxCorrectionTasks.createdAt), desc(taxCorrectionTasks.id))
    .limit(taxCorrectionsApi.list.mostRows + 1)
  const shown: TaxCorrectionTask[] = []
  // Steps are read task by task, each for its own current round, so a list costs one further query
  // per row.
  for (const { task, snapshot } of rows) {
    shown.push(toTask({ task, snapshot, company, steps: await stepsOf(db, task), now }))
  }
  return shown
}

export async function readTask({ db, now }: Pick<Acting, 'db' | 'now'>, id: string): Promise<TaxCorrectionTask> {
  // Going through the list gives a single task the same joins and the same form; the condition on
  // the id leaves one row at most.
  const [task] = await listTasks(db, now, eq(taxCorrectionTasks.id, existingId(id, '更正任务')))
  if (!task) throw notFound('更正任务')
  return task
}

export async function eventsOf(db: Db, id: string): Promise<TaxCorrectionEvent[]> {
  // The events aren't needed to know this: without the check, an unknown id would look like a task
  // with an empty timeline.
  await findTask(db, id)
  const rows = await db
    .select()
    .from(taxCorrectionEvents)
    .where(eq(taxCorrectionEvents.taskId, id))
    .orderBy(asc(taxCorrectionEvents.version), asc(taxCorrectionEvents.id))
  // The user's id stays behind; the answer tells what happened, at which version and when.
  return rows.map(({ type, version, createdAt }) => ({
    event_type: type,
    workflow_version: version,
    created_at: createdAt.toISOString(),
  }))
}
