import { eq } from 'drizzle-orm'
import {
  type ClosePreflight,
  canClose,
  type PeriodEndTaskId,
  type PeriodEndTaskStatus,
  periodEndTaskCatalogue,
} from '#domain/period/closing.ts'
import type { Db } from '../core/database/database.ts'
import { notFound } from '../core/refusal.ts'
import { findPeriod } from './calendar.ts'
import { attempt, type CheckResult, type ClosingPeriod, examine } from './checks.ts'
import { closing } from './participants.ts'
import { periodTaskVisits } from './tables.ts'

/** Undefined where no figure can tell: then it counts that a member has gone through the task. */
export type TaskProof = (db: Db, period: ClosingPeriod) => Promise<boolean | undefined>

type Present = ClosingPeriod & { id: string }

/** What stands in the way of closing, and what is done for it. Writes nothing. */
export async function preflight(
  db: Db,
  period: Present,
  now: Date,
): Promise<Pick<ClosePreflight, 'checks' | 'canClose' | 'tasks'>> {
  const results = await examine(db, period, now)
  const checks = results.map(({ check }) => check)
  return { checks, canClose: canClose(checks), tasks: await tasksOf(db, period, results) }
}

async function tasksOf(db: Db, period: Present, results: readonly CheckResult[]): Promise<ClosePreflight['tasks']> {
  const visits = await db.select().from(periodTaskVisits).where(eq(periodTaskVisits.periodId, period.id))
  const tasks: ClosePreflight['tasks'] = []
  for (const { id } of periodEndTaskCatalogue) {
    const isVisited = visits.some(({ task }) => task === id)
    tasks.push({ id, status: await statusOf(db, period, id, { results, isVisited }) })
  }
  return tasks
}

async function statusOf(
  db: Db,
  period: Present,
  task: PeriodEndTaskId,
  { results, isVisited }: { results: readonly CheckResult[]; isVisited: boolean },
): Promise<PeriodEndTaskStatus> {
  const own = results.filter((result) => result.task === task)
  if (own.some(({ isBroken }) => isBroken)) return 'error'
  const proof = closing.proofs[task]
  const proven = proof && (await attempt(db, { task }, async (inner) => ({ isDone: await proof(inner, period) })))
  if (proof && !proven) return 'error'
  const isDone = own.length > 0 ? own.every(({ check }) => check.status === 'pass') : proven?.isDone
  return (isDone ?? isVisited) ? 'completed' : 'in-progress'
}

interface Visitor {
  workspaceId: string
  userId: string
}

export async function visitTask(
  db: Db,
  { workspaceId, userId }: Visitor,
  { id, periodId }: { id: string; periodId: string },
  now: Date,
): Promise<PeriodEndTaskId> {
  const task = periodEndTaskCatalogue.find((entry) => entry.id === id)?.id
  if (!task) throw notFound('期末任务')
  const period = await findPeriod(db, periodId)
  await db
    .insert(periodTaskVisits)
    .values({ workspaceId, periodId: period.id, task, visitedBy: userId, visitedAt: now })
    .onConflictDoNothing()
  return task
}
