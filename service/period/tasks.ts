/*
 * Works out how far the tasks at a period's end have come, and keeps what members say about them.
 * The checks run once, and their results feed both the verdict on closing and the tasks. For each
 * task the figures speak first, and the stored row of the period and task counts only where they
 * are silent. Two functions write that row: a visit leaves an existing one alone, a statement that
 * none is needed replaces it.
 */
import { eq, getTableColumns } from 'drizzle-orm'
import {
  type ClosePreflight,
  canClose,
  type PeriodEndTaskId,
  type PeriodEndTaskStatus,
  periodEndTaskCatalogue,
  type TaskStanding,
  wordsForNone,
} from '#domain/period/closing.ts'
import { PeriodStatusNames } from '#domain/period/periods.ts'
import { logAct, noteChange } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { namedPerson, nameOnPapers } from '../core/named-people.ts'
import { changedMeanwhile, notFound } from '../core/refusal.ts'
import { findPeriod, nameOfPeriod } from './calendar.ts'
import { attempt, type CheckResult, type ClosingPeriod, examine } from './checks.ts'
import { closing } from './participants.ts'
import { periodTaskVisits } from './tables.ts'

/** Undefined where no figure can tell: then it counts what a member says, or that one has gone through the task. */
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
  // The tasks have no say in canClose, which rests on the checks alone.
  return { checks, canClose: canClose(checks), tasks: await tasksOf(db, period, results) }
}

async function tasksOf(db: Db, period: Present, results: readonly CheckResult[]): Promise<ClosePreflight['tasks']> {
  const visits = await db
    .select({ ...getTableColumns(periodTaskVisits), by: nameOnPapers })
    .from(periodTaskVisits)
    .leftJoin(namedPerson, eq(namedPerson.id, periodTaskVisits.visitedBy))
    .where(eq(periodTaskVisits.periodId, period.id))
  const tasks: TaskStanding[] = []
  for (const { id } of periodEndTaskCatalogue) {
    const visit = visits.find(({ task }) => task === id)
    const figures = await askFigures(db, period, id, results)
    // Where figures are silent, a task without words for none is completed by a mere visit. One
    // that has such words needs the statement itself: a visit alone leaves it in progress.
    if (figures !== undefined) tasks.push({ id, status: figures })
    else if (!wordsForNone(id)) tasks.push({ id, status: visit ? 'completed' : 'in-progress' })
    else if (!visit?.isNoneNeeded) tasks.push({ id, status: 'in-progress', none_needed: null })
    else tasks.push({ id, status: 'completed', none_needed: { by: visit.by, at: visit.visitedAt.toISOString() } })
  }
  return tasks
}

/** Undefined where they can't tell. */
async function askFigures(
  db: Db,
  period: ClosingPeriod,
  task: PeriodEndTaskId,
  results: readonly CheckResult[],
): Promise<PeriodEndTaskStatus | undefined> {
  const own = results.filter((result) => result.task === task)
  // A broken check settles the matter before the proof is run.
  if (own.some(({ isBroken }) => isBroken)) return 'error'
  const proof = closing.proofs[task]
  // The answer is wrapped in an object so that a proof saying false or undefined isn't mistaken
  // for an attempt that came back empty, which counts as an error.
  const proven = proof && (await attempt(db, { task }, async (inner) => ({ isDone: await proof(inner, period) })))
  if (proof && !proven) return 'error'
  // Checks outrank the proof: with one passed and one not, the task is in progress even if the
  // proof says done. The length is tested because `every` is true for an empty list.
  const isDone = own.length > 0 ? own.every(({ check }) => check.status === 'pass') : proven?.isDone
  return isDone === undefined ? undefined : isDone ? 'completed' : 'in-progress'
}

interface Visitor {
  workspaceId: string
  userId: string
}

interface TaskOfPeriod {
  id: string
  periodId: string
}

function knownTask(id: string): PeriodEndTaskId {
  const task = periodEndTaskCatalogue.find((entry) => entry.id === id)?.id
  if (!task) throw notFound('期末任务')
  return task
}

export async function visitTask(
  db: Db,
  { workspaceId, userId }: Visitor,
  { id, periodId }: TaskOfPeriod,
  now: Date,
): Promise<PeriodEndTaskId> {
  const task = knownTask(id)
  const period = await findPeriod(db, periodId)
  // The first visit keeps its member and time, and a later one can't wipe out a statement that
  // none is needed.
  await db
    .insert(periodTaskVisits)
    .values({ workspaceId, periodId: period.id, task, visitedBy: userId, visitedAt: now })
    .onConflictDoNothing()
  noteChange(db, 'period')
  return task
}

/** Keeps who says that the period needs none of a task, and when; figures that tell otherwise count more. */
export async function sayNoneNeeded(
  db: Db,
  { workspaceId, userId }: Visitor,
  { id, periodId, isNoneNeeded }: TaskOfPeriod & { isNoneNeeded: boolean },
  now: Date,
): Promise<PeriodEndTaskId> {
  const task = knownTask(id)
  const words = wordsForNone(task)
  if (!words) throw notFound('期末任务')
  const period = await findPeriod(db, periodId)
  const name = nameOfPeriod(period)
  if (period.status !== 'open') throw changedMeanwhile(`${name}${PeriodStatusNames[period.status]}，不能再更改期末任务`)
  // The empty results leave only the proof to ask. Any answer from it, even an error, refuses the
  // statement; taking a statement back skips this.
  if (isNoneNeeded && (await askFigures(db, period, task, [])) !== undefined) {
    throw changedMeanwhile(`${name}的账面记录已有变化，请刷新后查看`)
  }
  // Taking back keeps the row and turns the flag off, so member and time are those of the latest
  // word.
  const said = { visitedBy: userId, visitedAt: now, isNoneNeeded }
  const { workspaceId: company, periodId: ofPeriod, task: ofTask } = periodTaskVisits
  await db
    .insert(periodTaskVisits)
    .values({ workspaceId, periodId: period.id, task, ...said })
    .onConflictDoUpdate({ target: [company, ofPeriod, ofTask], set: said })
  await logAct(db, {
    action: 'update',
    entityType: 'period',
    entityId: period.id,
    entityDescription: `${name} ${isNoneNeeded ? words : `撤回“${words}”`}`,
  })
  return task
}
