/*
 * Carries one issued action on a tax portal page from first capture to confirmed result, reporting
 * as it goes. `dispatchVisualInstruction` checks the instruction against the task and either joins
 * a run under way or begins one through `runVisualInstruction`, which puts lifecycle reports
 * around `take`. There the order is fixed: open the session, capture, look for obstacles, locate
 * the control, act, capture again, and only then report completion. A page that stands in the way
 * gives an outcome with a reason, while a failure is thrown to whoever asked.
 */
import { appLogger } from '#client/core/logger.ts'
import {
  assertIssuedFieldUpdates,
  handoffFor,
  type PortalActionTarget,
  type PortalSnapshot,
} from '#domain/agent/portal/portal.ts'
import { type RunningStep, StepReports, type VersionedTask } from './reports.ts'
import type { PortalTransport } from './transport.ts'

interface Step extends RunningStep {
  transport: PortalTransport
  /** Of the task's run for this action, if it has one. */
  runtimeRunStatus?: string
}

interface Outcome {
  task: VersionedTask
  runtimeRunId: string
  beforeScreenshot: string
  afterScreenshot: string
}

export type VisualStepOutcome =
  | (Outcome & { kind: 'completed' })
  /** The page needs the person, who finds it as the step has left it. */
  | (Outcome & { kind: 'blocked' | 'needs_user'; reason: string })

/**
 * Holds runs that haven't settled yet, by task and idempotency key. It remembers no results: the
 * same key asked again after the end begins a new run.
 */
const underWay = new Map<string, Promise<VisualStepOutcome>>()

/** Carries out one step that the service has issued. Whoever asks for it meanwhile gets the same outcome. */
export async function dispatchVisualInstruction({
  runtimeRunId = crypto.randomUUID(),
  ...given
}: Omit<Step, 'runtimeRunId'> & { runtimeRunId?: string }): Promise<VisualStepOutcome> {
  const { taskId, expectedVersion, instruction } = given
  // Must come before the lookup: the key holds no version, so a stale instruction could otherwise
  // join a run of the present one.
  if (instruction.task_id !== taskId || instruction.expected_version !== expectedVersion) {
    throw new Error('税务视觉指令与当前任务版本不一致，请刷新后重试')
  }
  const { idempotency_key } = instruction.action
  if (!idempotency_key.trim()) throw new Error('Zelmora视觉动作缺少幂等键')
  const key = `${taskId}:${idempotency_key}`
  const present = underWay.get(key)
  // The `runtimeRunId` of a caller who joins goes unused; the outcome carries that of the run
  // already begun.
  if (present) return present
  // No await lies between the lookup and the `set`, so two callers can't both begin. `finally`
  // clears the key after a failure too, or every retry would get the old rejection.
  const begun = runVisualInstruction({ ...given, runtimeRunId }).finally(() => underWay.delete(key))
  underWay.set(key, begun)
  return begun
}

export async function runVisualInstruction(step: Step): Promise<VisualStepOutcome> {
  const reports = new StepReports(step)
  // Stands outside the `try`: if this report fails, the portal hasn't been touched and no
  // interruption is reported.
  await reports.lifecycle(step.runtimeRunStatus === 'interrupted' ? 'resumed' : 'started')
  try {
    return await take(step, reports)
  } catch (error) {
    // A failing report is swallowed here so that the caller gets the error that ended the step.
    await reports.lifecycle('interrupted').catch(() => undefined)
    throw error
  }
}

async function take(step: Step, reports: StepReports): Promise<VisualStepOutcome> {
  const { taskId, runtimeRunId, transport } = step
  const { id: actionId, idempotency_key: idempotencyKey, allowed_field_updates: issued = [] } = step.instruction.action
  const look = async (phase: 'before' | 'blocked' | 'after'): Promise<PortalSnapshot> => {
    const snapshot = await transport.capture(taskId, runtimeRunId)
    await reports.observation(snapshot, phase)
    return snapshot
  }
  await transport.openSession(taskId, runtimeRunId)
  const before = await look('before')

  // Returns instead of throwing, so the `catch` around `take` doesn't report a second
  // interruption. It serves both before and after the act, and `before` stays the first capture in
  // either case.
  const stop = async (reason: string): Promise<VisualStepOutcome> => {
    const blocked = await look('blocked')
    // Nobody must miss the reason because a machine can't speak.
    await transport
      .speakUserHandoff?.(taskId, handoffFor(reason))
      .catch((error: unknown) => appLogger.error('[tax-portal] the notice was not spoken', error))
    await reports.blocked(before, blocked, reason)
    const task = await reports.lifecycle('interrupted')
    // Judged by the new capture, not the one that led here. An unknown `authenticated` counts as
    // `blocked`; only an explicit `false` asks for the person.
    const kind = blocked.authenticated === false ? 'needs_user' : 'blocked'
    return { kind, task, runtimeRunId, ...picturesOf(before, blocked), reason }
  }

  const obstacle = obstacleOn(before)
  if (obstacle !== undefined) return stop(obstacle)
  const target = await transport.locateActionTarget(taskId, runtimeRunId, actionId)
  if (!target) return stop('视觉未识别到当前Zelmora指定的门户控件，未执行点击。')
  await transport.performAction(taskId, runtimeRunId, { actionId, idempotencyKey, target })
  const after = await look('after')
  // The act has already been performed here, so a doubt means unconfirmed, not undone.
  const doubt = doubtAbout(after, target)
  if (doubt !== undefined) return stop(doubt)
  // Comes before the completion report, so that a throw here ends the step as interrupted.
  assertIssuedFieldUpdates(after.fieldUpdates ?? [], issued)
  const task = await reports.completed(before, after, target)
  return { kind: 'completed', task, runtimeRunId, ...picturesOf(before, after) }
}

const picturesOf = (before: PortalSnapshot, after: PortalSnapshot) => ({
  beforeScreenshot: before.screenshot,
  afterScreenshot: after.screenshot,
})

/** Why the step can't begin. */
function obstacleOn({ tabs, pageObservation, timedOut, authenticated }: PortalSnapshot): string | undefined {
  const { blockingLayers, timeoutDiagnosis = '未识别原因' } = pageObservation
  // The first match gives the reason, so the order matters: with 4 tabs and a blocking layer the
  // tabs are named. 3 tabs still pass.
  if (tabs.length > 3) return '税务标签页超过 3 个，未确认可安全关闭的重复页'
  if (blockingLayers.length > 0) return blockingLayers[0]
  if (timedOut) return `门户动作超时，已先完成视觉诊断：${timeoutDiagnosis}`
  if (authenticated === false) return '当前税务会话尚未认证，请在保留的税务页面完成认证后返回Zelmora。'
  return undefined
}

/**
 * Tests the shape alone: `2024-13-45` passes as well.
 */
const isDay = (text: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(text)

/** Why the act can't count as done. */
function doubtAbout(after: PortalSnapshot, { text = '', expectedPage }: PortalActionTarget): string | undefined {
  const { page, blockingLayers } = after.pageObservation
  // Compared as text and only for dates: for `2024-03-31` an input showing `2024-3-31` is a doubt.
  // Other typed text isn't compared.
  if (isDay(text) && after.inputDate !== text) return `日期动作未确认输入框最终值为 ${text}`
  if (page !== expectedPage) return `动作后页面未视觉确认到“${expectedPage}”`
  if (blockingLayers.length > 0 || after.timedOut) return blockingLayers[0] ?? '动作后出现未诊断的门户阻塞层'
  return undefined
}
