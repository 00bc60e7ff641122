/*
 * Takes a machine's result for the step in hand and decides how the task goes on. The run and the
 * key must be those the step was begun with; then the pictures are linked and outcomeOf judges the
 * report. A blocked step stops the work with a message to the person and marks what has to be
 * repeated. A completed one leads to the next open step or, after the last, to the person who
 * submits.
 */
import { handoffFor, type PortalField } from '#domain/agent/portal/portal.ts'
import { formatFigure, parseAmount, toCents } from '#domain/money.ts'
import type { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { isFilledByHand, isWayIn, QuarterlyCorrectionStatuses } from '#domain/tax/corrections/portal-steps.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { linkFiles } from '../../core/files/files.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { isRunOf } from './runs.ts'
import { atWork, changeSteps, notInHand, stepInHand } from './steps.ts'
import { type Acting, correctionFiles, type StepRow, saveTask, type TaskRow, takeTask } from './tasks.ts'

type Result = CallOf<typeof taxCorrectionsApi.reportResult>['body']

export async function reportResult(acting: Acting, taskId: string, report: Result): Promise<TaxCorrectionTask> {
  const { db, member, userId, now } = acting
  const task = await takeTask(db, taskId, atWork, report.expected_version)
  const { step, steps } = await stepInHand(db, task, report.action_id)
  const isOfRun = isRunOf(task.run, step) && task.run.id === report.runtime.run_id
  // A step that is blocked or done, a key replaced since, or another machine's run each make the
  // result void, even if the version is right.
  if (step.status !== 'queued' || step.idempotencyKey !== report.idempotency_key || !isOfRun || !task.run) {
    throw notInHand()
  }
  const { before_screenshot: beforeScreenshot, after_screenshot: afterScreenshot, field_updates: updates = [] } = report
  if (!updates.every((update) => step.step.fields.some((field) => isSame(field, update)))) {
    throw refuse(422, 'FIELD_NOT_ISSUED', '回写内容包含未签发给该步骤的门户字段，未予登记')
  }
  // The round is part of the place, so pictures of an earlier round at the same position are kept
  // apart.
  const place = `${task.id}:step:${step.round}:${step.position}`
  await linkFiles(db, { user: { id: userId }, member }, correctionFiles, place, [beforeScreenshot, afterScreenshot])
  const pictures = { beforeScreenshot, afterScreenshot }
  const outcome = outcomeOf(task, step, steps, report)
  const run = { ...task.run, reportedAt: now.toISOString() }
  if ('blocker' in outcome) {
    const { blocker, repeats } = outcome
    await changeSteps(db, task, [step.position], { ...pictures, status: 'blocked', blocker, repeats })
    // An expired login is a waiting state of its own, except after acceptance: there the status
    // must stay, or the task would forget that the return was accepted.
    const status = report.authenticated === false && task.status !== 'ACCEPTED' ? 'WAITING_FOR_AUTH' : task.status
    const change = { status, handoff: handoffFor(blocker), run: { ...run, status: 'interrupted' as const } }
    return saveTask(acting, task, change, 'portal_visual_result_recorded')
  }
  const shown = updates.map(({ form, field, portal_status }) => ({ form, field, portal_status }))
  await changeSteps(db, task, [step.position], { ...pictures, status: 'completed', blocker: null, repeats: [], shown })
  // The steps were read before this one was marked as completed, so it has to be left out by its
  // position or it would be found again.
  const next = steps.find(({ position, status }) => position !== step.position && status !== 'completed')
  const change = { run, position: next?.position ?? null, ...outcome, ...(!next && ended(task)) }
  return saveTask(acting, task, change, 'portal_visual_result_recorded')
}

const isSame = (one: PortalField, other: PortalField): boolean => one.form === other.form && one.field === other.field

interface Blocked {
  blocker: string
  /** Steps whose work is lost. */
  repeats: number[]
}

function outcomeOf(
  { workbook }: TaskRow,
  { step, position }: StepRow,
  steps: readonly StepRow[],
  {
    executed_actions: acts,
    blocking_overlay: overlay,
    authenticated,
    input_date: day,
    field_updates: updates = [],
  }: Result,
): Blocked | { isQuarterlyOpen?: boolean } {
  // No executed action counts as a failure even without an overlay, and gets a general reason.
  // Earlier steps are lost only if the login is gone.
  if (overlay || acts.length === 0) {
    const blocker = overlay || '门户步骤未完成，原因未知'
    return { blocker, repeats: authenticated === false ? unsavedBefore(position, steps) : [] }
  }
  // The period must be read back exactly, for example 2025-12-31; otherwise the figures could go
  // into another year's return.
  if (step.act === '选择' && day !== step.value) {
    return { blocker: `门户中的${step.field}未确认为 ${step.value}`, repeats: [] }
  }
  // Both answers complete the step, since "不可用" is a finding too. Something unreadable is refused
  // instead of being taken for a no.
  if (step.act === '查看') {
    const found = updates[0]?.portal_status ?? ''
    if (found !== '可用' && found !== '不可用') {
      throw refuse(422, 'QUARTERLY_STATUS_MISSING', '未读到季度更正入口的状态，应为“可用”或“不可用”')
    }
    return { isQuarterlyOpen: QuarterlyCorrectionStatuses[found] }
  }
  // Each field the step reads back is compared with the workbook, and one missing from the report
  // is wrong as well. If 6000.00 is proposed and 600.00 is shown, the field goes on the list; a
  // step without fields passes.
  const wrong = step.fields.flatMap((field) => {
    const proposed = toCents(workbook?.fields.find((mapped) => isSame(mapped, field))?.proposed ?? '')
    const told = updates.find((update) => isSame(update, field))?.note
    return told !== undefined && parseAmount(told) === proposed ? [] : [{ ...field, proposed }]
  })
  if (wrong.length === 0) return {}
  const names = wrong.map(({ form, field, proposed }) => `${form} ${field}（应为 ${formatFigure(proposed)}）`)
  // Only the steps that fill the wrong fields are repeated, so figures that were read back
  // correctly stay untouched.
  return {
    blocker: `保存后未读到与底稿一致的金额：${names.join('、')}`,
    repeats: steps
      .filter(
        ({ step: { act, form, field = '' } }) => act === '填写' && wrong.some((one) => isSame(one, { form, field })),
      )
      .map(({ position: place }) => place),
  }
}

/** Whoever signs in anew begins at the portal's first page, and what wasn't saved is gone. */
function unsavedBefore(position: number, steps: readonly StepRow[]): number[] {
  const before = steps.filter((row) => row.position < position)
  // With no earlier save this is 0 and everything before is repeated: a stop at 5 repeats 1 to 4.
  // After a save at 7, a stop at 10 repeats 8, 9 and the steps of the way in.
  const saved = before.findLast(({ step }) => step.act === '保存')?.position ?? 0
  return before.filter((row) => isWayIn(row.step) || row.position > saved).map((row) => row.position)
}

/** Filled in as far as machines may: the rest is named to the person who submits. */
function ended({ status, workbook }: TaskRow): Partial<TaskRow> {
  // After acceptance the last step was the look at the quarterly entry, and asking for submission
  // again would set the task back.
  if (status === 'ACCEPTED') return {}
  const left = (workbook?.fields ?? []).filter(isFilledByHand)
  const names = left.map(({ form, field, proposed }) => `${form} ${field} ${formatFigure(proposed)}`)
  return {
    status: 'WAITING_FOR_SUBMISSION_CONFIRMATION',
    handoff: left.length > 0 ? `以下字段需要您本人在门户中填写并保存：${names.join('、')}` : null,
  }
}
