/*
 * Stores the legal deadlines of a source, one row for each kind. keepDeadlines first deletes
 * pending rows whose kind is no longer wanted and then upserts the rest, while dropDeadlines
 * removes every row of the source, done ones included.
 */
import { and, eq, notInArray, sql } from 'drizzle-orm'
import type { Deadline } from '#domain/legal/reminders/days.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { legalReminders, type ReminderSource } from './tables.ts'

export interface DeadlineSource {
  workspaceId: string
  sourceType: ReminderSource
  sourceId: string
}

/** Makes these the open deadlines of a contract or a letter. One that has moved is open again; done ones stay. */
export async function keepDeadlines(
  db: Db,
  source: DeadlineSource,
  deadlines: readonly Deadline[],
  now: Date,
): Promise<void> {
  const { sourceType, sourceId } = source
  const kinds = deadlines.map(({ kind }) => kind)
  // With no kinds the last condition is undefined and drops out of the and, so an empty list
  // deletes all pending rows of the source.
  await db
    .delete(legalReminders)
    .where(
      and(
        eq(legalReminders.sourceType, sourceType),
        eq(legalReminders.sourceId, sourceId),
        eq(legalReminders.status, 'pending'),
        kinds.length > 0 ? notInArray(legalReminders.kind, kinds) : undefined,
      ),
    )
  if (deadlines.length === 0) return
  // Compares the stored row with the incoming one. The same test drives status, doneBy and doneAt,
  // so they change together: a deadline done for 2027-06-30 stays done under a new title, but
  // moving to 2027-07-31 makes it pending with both fields empty.
  const hasMoved = sql`legal_reminders.due_date <> excluded.due_date`
  const { workspaceId, kind } = legalReminders
  await db
    .insert(legalReminders)
    .values(deadlines.map((deadline) => ({ ...source, ...deadline, id: newId(now.getTime()), createdAt: now })))
    .onConflictDoUpdate({
      target: [workspaceId, legalReminders.sourceType, legalReminders.sourceId, kind],
      set: {
        title: sql`excluded.title`,
        dueDate: sql`excluded.due_date`,
        status: sql`case when ${hasMoved} then 'pending' else legal_reminders.status end`,
        doneBy: sql`case when ${hasMoved} then null else legal_reminders.done_by end`,
        doneAt: sql`case when ${hasMoved} then null else legal_reminders.done_at end`,
      },
    })
}

export const dropDeadlines = (db: Db, { sourceType, sourceId }: Omit<DeadlineSource, 'workspaceId'>) =>
  db.delete(legalReminders).where(and(eq(legalReminders.sourceType, sourceType), eq(legalReminders.sourceId, sourceId)))
