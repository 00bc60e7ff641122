import { randomUUID } from 'node:crypto'
import { and, eq, inArray } from 'drizzle-orm'
import type { PortalField, VisualInstruction } from '#domain/agent/portal/portal.ts'
import { formatFigure, parseAmount, toCents } from '#domain/money.ts'
import type { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { areDifferencesClosed } from '#domain/tax/corrections/differences.ts'
import {
  isFilledByHand,
  isWayIn,
  type PlannedStep,
  portalStepId,
  portalStepsFor,
  QuarterlyCorrectionStatuses,
} from '#domain/tax/corrections/portal-steps.ts'
import type { TaxCorrectionStatus } from '#domain/tax/corrections/statuses.ts'
import type { PortalObservationRecord, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { linkFiles } from '../../core/files/files.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { isRunOf, issuedKey, statusOfRun } from './runs.ts'
import { taxCorrectionSteps, taxCorrectionTasks } from './tables.ts'
import {
  type Acting,
  correctionFiles,
  findTask,
  type StepRow,
  saveTask,
  stepsOf,
  type TaskRow,
  takeTask,
} from './tasks.ts'

/** While these last, steps are taken in the portal: the last one only after the return was accepted. */
const atWork = ['FILLING_PORTAL', 'WAITING_FOR_AUTH', 'ACCEPTED'] as const satisfies readonly TaxCorrectionStatus[]

const freshKey = (): string => randomUUID()

/** Puts steps behind those that are there already. */
export async function issueSteps(
  { db, member }: Acting,
  { id: taskId, round }: TaskRow,
  planned: readonly PlannedStep[],
): Promise<number> {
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

export async function confirmData(
  acting: Acting,
  taskId: string,
  { sha256, version }: { sha256: string; version: number },
): Promise<TaxCorrectionTask> {
  const task = await takeTask(acting.db, taskId, ['WAITING_FOR_DATA_CONFIRMATION'], version)
  const { workbook } = task
  if (workbook?.sha256 !== sha256) throw changedMeanwhile('底稿已更新，请刷新并重新核对后再确认')
  if (!areDifferencesClosed(workbook)) {
    throw refuse(422, 'RECONCILIATION_OPEN', '勾稽差额尚未归零，请更正底稿并重新绑定后再确认')
  }
  const fields = workbook.fields.map(({ proposed, ...field }) => ({ ...field, proposed: toCents(proposed) }))
  const position = await issueSteps(acting, task, portalStepsFor(task.fiscalYear, fields))
  return saveTask(acting, task, { status: 'FILLING_PORTAL', position }, 'data_confirmed')
}

const maxTaxTabs = 3

/** Null unless a step waits for a machine. */
export async function instructionFor(db: Db, taskId: string, now: Date): Promise<VisualInstruction | null> {
  const task = await findTask(db, taskId)
  const step = (await stepsOf(db, task)).find(({ position }) => position === task.position)
  if (step?.status !== 'queued') return null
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

const notInHand = () => changedMeanwhile('该门户步骤已不是当前步骤，请刷新后按最新步骤操作')

async function stepInHand(db: Db, task: TaskRow, actionId: string): Promise<{ step: StepRow; steps: StepRow[] }> {
  const steps = await stepsOf(db, task)
  const step = steps.find(({ position }) => position === task.position)
  if (step?.actionId !== actionId) throw notInHand()
  return { step, steps }
}

const changeSteps = (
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
    if (isOwn && task.run && statusOfRun(task.run, now) === 'active') {
      throw changedMeanwhile('当前步骤正在另一台设备或窗口中执行，请等待其结束')
    }
    await changeSteps(db, task, [step.position], { idempotencyKey: issuedKey(task, step, now) })
    return saveTask(acting, task, { run: { ...run, status: 'active' } }, events[transition])
  }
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
  // Held until the end, so that no decision comes in between.
  const [task] = await db
    .select()
    .from(taxCorrectionTasks)
    .where(eq(taxCorrectionTasks.id, (await findTask(db, taskId)).id))
    .for('update')
  if (!task) throw notInHand()
  const { step } = await stepInHand(db, task, report.action_id)
  if (!isRunOf(task.run, step) || task.run.id !== report.runtime.run_id) throw notInHand()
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
  const run = { ...task.run, reportedAt: now.toISOString() }
  await db.update(taxCorrectionTasks).set({ observation, run }).where(eq(taxCorrectionTasks.id, task.id))
  return observation
}

/** Null where the step in hand hasn't been looked at, or is done. */
export async function observationFor(db: Db, taskId: string): Promise<PortalObservationRecord | null> {
  const task = await findTask(db, taskId)
  const step = (await stepsOf(db, task)).find(({ position }) => position === task.position)
  return step && task.observation?.action_id === step.actionId ? task.observation : null
}

type Result = CallOf<typeof taxCorrectionsApi.reportResult>['body']

export async function reportResult(acting: Acting, taskId: string, report: Result): Promise<TaxCorrectionTask> {
  const { db, member, userId, now } = acting
  const task = await takeTask(db, taskId, atWork, report.expected_version)
  const { step, steps } = await stepInHand(db, task, report.action_id)
  const isOfRun = isRunOf(task.run, step) && task.run.id === report.runtime.run_id
  if (step.status !== 'queued' || step.idempotencyKey !== report.idempotency_key || !isOfRun || !task.run) {
    throw notInHand()
  }
  const { before_screenshot: beforeScreenshot, after_screenshot: afterScreenshot, field_updates: updates = [] } = report
  if (!updates.every((update) => step.step.fields.some((field) => isSame(field, update)))) {
    throw refuse(422, 'FIELD_NOT_ISSUED', '回写内容包含未签发给该步骤的门户字段，未予登记')
  }
  const place = `${task.id}:step:${step.round}:${step.position}`
  await linkFiles(db, { user: { id: userId }, member }, correctionFiles, place, [beforeScreenshot, afterScreenshot])
  const pictures = { beforeScreenshot, afterScreenshot }
  const outcome = outcomeOf(task, step, steps, report)
  const run = { ...task.run, reportedAt: now.toISOString() }
  if ('blocker' in outcome) {
    const { blocker, repeats } = outcome
    await changeSteps(db, task, [step.position], { ...pictures, status: 'blocked', blocker, repeats })
    const status = report.authenticated === false && task.status !== 'ACCEPTED' ? 'WAITING_FOR_AUTH' : task.status
    const handoff = `报税更正当前步骤已暂停：${blocker}。请在保留的税务页面处理后，回到Zelmora 继续。`
    const change = { status, handoff, run: { ...run, status: 'interrupted' as const } }
    return saveTask(acting, task, change, 'portal_visual_result_recorded')
  }
  const shown = updates.map(({ form, field, portal_status }) => ({ form, field, portal_status }))
  await changeSteps(db, task, [step.position], { ...pictures, status: 'completed', blocker: null, repeats: [], shown })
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
  if (overlay || acts.length === 0) {
    const blocker = overlay || '门户步骤未完成，原因未知'
    return { blocker, repeats: authenticated === false ? unsavedBefore(position, steps) : [] }
  }
  if (step.act === '选择' && day !== step.value) {
    return { blocker: `门户中的${step.field}未确认为 ${step.value}`, repeats: [] }
  }
  if (step.act === '查看') {
    const found = updates[0]?.portal_status ?? ''
    if (found !== '可用' && found !== '不可用') {
      throw refuse(422, 'QUARTERLY_STATUS_MISSING', '未读到季度更正入口的状态，应为“可用”或“不可用”')
    }
    return { isQuarterlyOpen: QuarterlyCorrectionStatuses[found] }
  }
  const wrong = step.fields.flatMap((field) => {
    const proposed = toCents(workbook?.fields.find((mapped) => isSame(mapped, field))?.proposed ?? '')
    const told = updates.find((update) => isSame(update, field))?.note
    return told !== undefined && parseAmount(told) === proposed ? [] : [{ ...field, proposed }]
  })
  if (wrong.length === 0) return {}
  const names = wrong.map(({ form, field, proposed }) => `${form} ${field}（应为 ${formatFigure(proposed)}）`)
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
  const saved = before.findLast(({ step }) => step.act === '保存')?.position ?? 0
  return before.filter((row) => isWayIn(row.step) || row.position > saved).map((row) => row.position)
}

/** Filled in as far as machines may: the rest is named to the person who submits. */
function ended({ status, workbook }: TaskRow): Partial<TaskRow> {
  if (status === 'ACCEPTED') return {}
  const left = (workbook?.fields ?? []).filter(isFilledByHand)
  const names = left.map(({ form, field, proposed }) => `${form} ${field} ${formatFigure(proposed)}`)
  return {
    status: 'WAITING_FOR_SUBMISSION_CONFIRMATION',
    handoff: left.length > 0 ? `以下字段需要您本人在门户中填写并保存：${names.join('、')}` : null,
  }
}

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
  const again = [...step.repeats, step.position]
  for (const position of again) {
    await changeSteps(db, task, [position], {
      status: 'queued',
      idempotencyKey: freshKey(),
      blocker: null,
      repeats: [],
    })
  }
  const status = task.status === 'WAITING_FOR_AUTH' ? 'FILLING_PORTAL' : task.status
  const change = { status, handoff: null, position: Math.min(...again) } as const
  return saveTask(acting, task, change, 'portal_visual_action_resumed')
}
