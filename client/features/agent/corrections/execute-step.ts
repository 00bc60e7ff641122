/*
 * Carries out one issued portal instruction on this machine and returns its outcome. The checks
 * come first, shell before runtime, so a step that can't run here fails before the visual runtime
 * is built or anything is dispatched. Errors from any of this pass through one place, which picks
 * out those whose text can be shown to people.
 */
import {
  currentOpenCodeConnection,
  isLocalHarnessAvailable,
  openCodePrompt,
} from '#client/core/native/local-executor.ts'
import { ApiError, notPossible } from '#client/core/request/api-error.ts'
import type { VisualInstruction } from '#domain/agent/portal/portal.ts'
import { type TaxCorrectionTask, taskRuntimeName } from '#domain/tax/corrections/task.ts'
import {
  createDesktopPortalTransport,
  dispatchVisualInstruction,
  VisualPortalRuntime,
  type VisualStepOutcome,
} from '../portal/index.ts'

export const onlyOnDesktop = '门户视觉执行需要在Zelmora桌面端中运行'

/** A step stays with the runtime that began it. */
export function assertTaxCorrectionRuntime(name: string, isConnected: boolean): void {
  if (name === 'opencode') {
    if (isConnected) return
    throw new Error('请先在 Zelmora AI 设置中连接本地 Runtime，才能执行视觉识别步骤')
  }
  // Refused whatever `isConnected` says, since that tells only of the OpenCode connection.
  if (name === 'codex') {
    throw new Error('当前 Zelmora桌面端 尚未连接 Codex 视觉 Runtime；任务会保留在原步骤，不会改用本地执行引擎')
  }
  throw new Error(`未注册报税更正 Runtime：${name}`)
}

interface Given {
  task: TaxCorrectionTask
  instruction: VisualInstruction
  userId: string
  workspaceId: string
}

export async function executeVisualStep(given: Given): Promise<VisualStepOutcome> {
  try {
    // The `await` matters: returning the bare promise would let its rejection slip past the
    // `catch`.
    return await execute(given)
  } catch (error) {
    // What the shell and the step say of themselves is meant for people.
    const isTold = error instanceof Error && !(error instanceof ApiError) && /\p{Script=Han}/u.test(error.message)
    // A message with at least one Chinese character, such as `onlyOnDesktop`, is wrapped for
    // display. An `ApiError`, an error in other words or a thrown value that isn't an `Error` goes
    // on unchanged.
    throw isTold ? notPossible(error.message) : error
  }
}

async function execute({ task, instruction, userId, workspaceId }: Given): Promise<VisualStepOutcome> {
  if (!isLocalHarnessAvailable()) throw new Error(onlyOnDesktop)
  const runtime = taskRuntimeName(task)
  const connection = currentOpenCodeConnection()
  assertTaxCorrectionRuntime(runtime, connection !== null)
  const seer = new VisualPortalRuntime(openCodePrompt, {
    userId,
    workspaceId,
    ...(connection?.workspaceDirectory && { workspaceDirectory: connection.workspaceDirectory }),
    localSessionId: crypto.randomUUID(),
  })
  const { runtime_run: run } = task
  // The task's run may still belong to another step. Its id is passed on either way, but its
  // status only when it speaks of this step; without a run the comparison is false and both are
  // left out.
  const isOfStep = run?.action_id === instruction.action.id
  return dispatchVisualInstruction({
    taskId: task.id,
    workspaceId,
    expectedVersion: task.version,
    instruction,
    transport: createDesktopPortalTransport(seer, undefined, instruction.action.allowed_field_updates),
    ...(run && { runtimeRunId: run.run_id }),
    ...(isOfStep && { runtimeRunStatus: run.status }),
    runtime,
  })
}
