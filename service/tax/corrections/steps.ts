/*
 * Hands out a task's portal steps one at a time and keeps their order. issueSteps appends planned
 * steps to the current round, and the task's position points at the one in hand. instructionFor
 * describes that step to a machine while it is queued, and stepInHand refuses reports about any
 * other. When a step was blocked, resumeStep queues it again with those it depends on and moves
 * the position back to the earliest of them.
 */
import { randomUUID } from 'node:crypto'
import { and, eq, inArray } from 'drizzle-orm'
import type { VisualInstruction } from '#domain/agent/portal/portal.ts'
import { type PlannedStep, portalStepId } from '#domain/tax/corrections/portal-steps.ts'
import type { TaxCorrectionStatus } from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { changedMeanwhile } from '../../core/refusal.ts'
import { issuedKey } from './runs.ts'
import { taxCorrectionSteps } from './tables.ts'
import { type Acting, findTask, type StepRow, saveTask, stepsOf, type TaskRow, takeTask } from './tasks.ts'

/** While these last, steps are taken in the portal: the last one only after the return was accepted. */
export const atWork = [
  'FILLING_PORTAL',
  'WAITING_FOR_AUTH',
  'ACCEPTED',
] as const satisfies readonly TaxCorrectionStatus[]

export const freshKey = (): string => randomUUID()

/** Puts steps behind those that are there already. */
export async function issueSteps(
  { db, member }: Acting,
  { id: taskId, round }: TaskRow,
  planned: readonly PlannedStep[],
): Promise<number> {
  // Positions count from 1 within a round: with 12 steps there, the next is 13. The caller must
  // already hold the task, as by takeTask, or two callers could work out the same position, which
  // is part of the primary key.
  const first = (await stepsOf(db, { id: taskId, round })).length + 1
  const rows = planned.map((step, place) => ({
    workspaceId: member.workspaceId,
    taskId,
    round,
    position: first + place,
    actionId: portalStepId(first + place, step),
    step,
    idempotencyKey: freshKey(),
  }))
  await insertRows(db, taxCorrectionSteps, rows)
  return first
}

const maxTaxTabs = 3

/** Null unless a step waits for a machine. */
export async function instructionFor(db: Db, taskId: string, now: Date): Promise<VisualInstruction | null> {
  const task = await findTask(db, taskId)
  // A task without a position finds no step here, since every step has one, and so gets no
  // instruction.
  const step = (await stepsOf(db, task)).find(({ position }) => position === task.position)
  if (step?.status !== 'queued') return null
  // This may be the stored key with a "+" behind it. The prefix for observations below is built on
  // the same value, so both belong to the same run.
  const key = issuedKey(task, step, now)
  return {
    task_id: task.id,
    expected_version: task.version,
    action: {
      id: step.actionId,
      kind: step.actionId.replace(/^\d+ /, ''),
      idempotency_key: key,
      observation_idempotency_prefix: `${key}:`,
      allowed_field_updates: step.step.fields,
    },
    visual_protocol: { max_tax_tabs: maxTaxTabs },
  }
}

export const notInHand = () => changedMeanwhile('该门户步骤已不是当前步骤，请刷新后按最新步骤操作')

export async function stepInHand(
  db: Db,
  task: TaskRow,
  actionId: string,
): Promise<{ step: StepRow; steps: StepRow[] }> {
  const steps = await stepsOf(db, task)
  const step = steps.find(({ position }) => position === task.position)
  // A late report names a step that the task has moved on from, and must not touch the one that is
  // now in hand.
  if (step?.actionId !== actionId) throw notInHand()
  return { step, steps }
}

/**
 * The round belongs in the condition because positions start again at 1 in each. Nothing runs
 * until the result is awaited.
 */
export const changeSteps = (
  db: Db,
  { id, round }: Pick<TaskRow, 'id' | 'round'>,
  positions: number[],
  change: Partial<typeof taxCorrectionSteps.$inferInsert>,
) =>
  db
    .update(taxCorrectionSteps)
    .set(change)
    .where(
      and(
        eq(taxCorrectionSteps.taskId, id),
        eq(taxCorrectionSteps.round, round),
        inArray(taxCorrectionSteps.position, positions),
      ),
    )

/** After the person has cleared the way: the same step once more, and before it whatever was lost. */
export async function resumeStep(
  acting: Acting,
  taskId: string,
  { action_id: actionId, expected_version: version }: { action_id: string; expected_version: number },
): Promise<TaxCorrectionTask> {
  const { db } = acting
  const task = await takeTask(db, taskId, atWork, version)
  const { step } = await stepInHand(db, task, actionId)
  if (step.status !== 'blocked') throw changedMeanwhile('当前步骤没有被阻塞，可以直接执行')
  // If step 5 is blocked and repeats 2 and 3, this is [2, 3, 5]: all three are queued again and
  // the task goes back to position 2.
  const again = [...step.repeats, step.position]
  // One update for each step, because each needs a key of its own: keys are unique within a
  // workspace.
  for (const position of again) {
    await changeSteps(db, task, [position], {
      status: 'queued',
      idempotencyKey: freshKey(),
      blocker: null,
      repeats: [],
    })
  }
  // An accepted return stays accepted while its last step is tried again; only the wait for a
  // login ends here.
  const status = task.status === 'WAITING_FOR_AUTH' ? 'FILLING_PORTAL' : task.status
  const change = { status, handoff: null, position: Math.min(...again) } as const
  return saveTask(acting, task, change, 'portal_visual_action_resumed')
}
