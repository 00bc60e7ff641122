/*
 * Records which machine is working on the step in hand and what it sees there. A lifecycle report
 * begins or ends a run, and an observation shows people the page; both first take the task and
 * then compare its run with the step. A task holds one run at a time, and the step's key changes
 * as runs begin and end, so a machine that was replaced is turned away.
 */
import { eq } from 'drizzle-orm'
import type { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import type { PortalObservationRecord, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import type { Db } from '../../core/database/database.ts'
import { linkFiles } from '../../core/files/files.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { changedMeanwhile } from '../../core/refusal.ts'
import { isRunOf, issuedKey, statusOfRun } from './runs.ts'
import { atWork, changeSteps, freshKey, notInHand, stepInHand } from './steps.ts'
import { taxCorrectionTasks } from './tables.ts'
import { type Acting, correctionFiles, findTask, lockTask, saveTask, stepsOf, takeTask } from './tasks.ts'

const events = {
  started: 'runtime_run_started',
  resumed: 'runtime_run_resumed',
  interrupted: 'runtime_run_interrupted',
  cancelled: 'runtime_run_cancelled',
} as const

export async function reportLifecycle(
  acting: Acting,
  taskId: string,
  { transition, ...report }: CallOf<typeof taxCorrectionsApi.reportLifecycle>['body'],
): Promise<TaxCorrectionTask> {
  const { db, now } = acting
  const task = await takeTask(db, taskId, atWork, report.expected_version)
  const { step } = await stepInHand(db, task, report.action_id)
  // A run belongs to one round of one step, so a run left over from an earlier step blocks nobody.
  const isOwn = isRunOf(task.run, step)
  const run = {
    id: report.run_id,
    actionId: step.actionId,
    round: step.round,
    runtime: report.runtime,
    reportedAt: now.toISOString(),
  }
  if (transition === 'started' || transition === 'resumed') {
    if (step.status !== 'queued') throw changedMeanwhile('当前步骤已暂停，请先处理阻塞并重新检查该步骤')
    // A run that has been silent too long no longer counts as active, so another machine may take
    // over without waiting for an end that won't be reported.
    if (isOwn && task.run && statusOfRun(task.run, now) === 'active') {
      throw changedMeanwhile('当前步骤正在另一台设备或窗口中执行，请等待其结束')
    }
    // The key is worked out from the task as it was before this run, and stored so that results
    // can be checked against it.
    await changeSteps(db, task, [step.position], { idempotencyKey: issuedKey(task, step, now) })
    return saveTask(acting, task, { run: { ...run, status: 'active' } }, events[transition])
  }
  // Only the machine whose run is stored may end it; a late report from an earlier one would
  // otherwise stop its successor.
  if (!isOwn || task.run?.id !== report.run_id) throw notInHand()
  // What was begun may have been half done, and the machine does nothing twice by the same key.
  if (step.status === 'queued') await changeSteps(db, task, [step.position], { idempotencyKey: freshKey() })
  return saveTask(acting, task, { run: { ...run, status: transition } }, events[transition])
}

/** Shows people the page; the task stays as it is. */
export async function reportObservation(
  { db, member, userId, now }: Acting,
  taskId: string,
  report: CallOf<typeof taxCorrectionsApi.reportObservation>['body'],
): Promise<PortalObservationRecord> {
  const task = await lockTask(db, taskId)
  const { step } = await stepInHand(db, task, report.action_id)
  const isOfRun = isRunOf(task.run, step) && task.run.id === report.runtime.run_id
  // A step that another machine goes on with keeps its run, but not its key.
  if (!isOfRun || !task.run || !report.idempotency_key.startsWith(`${step.idempotencyKey}:`)) throw notInHand()
  await linkFiles(db, { user: { id: userId }, member }, correctionFiles, `${task.id}:observation`, [
    report.screenshot_url,
  ])
  const observation = {
    task_id: task.id,
    action_id: step.actionId,
    page: report.page,
    created_at: now.toISOString(),
    open_tax_tabs: report.open_tax_tabs,
    tax_tabs: report.tax_tabs.map(({ id, page }) => ({ id, page })),
    screenshot_url: report.screenshot_url,
    blocking_layers: report.blocking_layers,
    timed_out: report.timed_out,
    timeout_diagnosis: report.timeout_diagnosis ?? null,
  }
  // The new time shows that the machine is alive. The row is updated directly and not through
  // saveTask, so the version the machine works with stays valid.
  const run = { ...task.run, reportedAt: now.toISOString() }
  await db.update(taxCorrectionTasks).set({ observation, run }).where(eq(taxCorrectionTasks.id, task.id))
  return observation
}

/** Null where the step in hand hasn't been looked at, or is done. */
export async function observationFor(db: Db, taskId: string): Promise<PortalObservationRecord | null> {
  const task = await findTask(db, taskId)
  // A finished task has no position and so no step here, which gives null. An observation of an
  // earlier step is left out too, as it would show people the wrong page.
  const step = (await stepsOf(db, task)).find(({ position }) => position === task.position)
  return step && task.observation?.action_id === step.actionId ? task.observation : null
}
