/*
 * Holds the two acts a person can take on the current portal step: asking for a new check after
 * clearing an obstacle, and having the local agent carry the step out. Resume sends a decision to
 * the service, whereas Execute runs executeVisualStep on this machine and refreshes the correction
 * queries afterwards. Execute shows a note instead of its button where there is no local harness,
 * or where a run of this step is already active elsewhere.
 */
import { useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { refresh } from '#client/core/cache/client.ts'
import { currentOpenCodeConnection, isLocalHarnessAvailable } from '#client/core/native/local-executor.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import type { VisualInstruction } from '#domain/agent/portal/portal.ts'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import type { PortalBrowserAction, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { executeVisualStep, onlyOnDesktop } from './execute-step.ts'
import { noteSpoken } from './handoff.tsx'
import { Decide, Note } from './parts.tsx'
import { correctionFamilies, useDecision } from './tasks.ts'

/** After the person has cleared the way in the portal. */
export function Resume({ task, action }: { task: TaxCorrectionTask; action: PortalBrowserAction }) {
  const resuming = useDecision(taxCorrectionsApi.resume, '重新检查当前步骤')
  // The version and the action id are those the person was looking at, and each click makes a new
  // resumption_id.
  const resume = () =>
    resuming.mutate({
      params: { id: task.id },
      body: { expected_version: task.version, action_id: action.id, resumption_id: crypto.randomUUID() },
    })
  return (
    <Decide decision={resuming} onClick={resume}>
      我已处理阻塞层，重新检查当前步骤
    </Decide>
  )
}

/**
 * Settled once when the module loads: without a local harness this is false and the dialog's code
 * is not requested, hence the test for it before it is drawn.
 */
const WorkingDirectoryDialog =
  isLocalHarnessAvailable() &&
  lazyPart(async () => (await import('../panel/local-controls.tsx')).WorkingDirectoryDialog)

/** Has the agent of this machine take the step, where there is one. */
export function Execute({ task, instruction }: { task: TaxCorrectionTask; instruction: VisualInstruction | null }) {
  const userId = useAuth().user?.id ?? ''
  const workspaceId = useWorkspaceId()
  const [isConnecting, setConnecting] = useState(false)
  const isAllowed = usePermissions().may(taxCorrectionsApi.reportResult)
  // The instruction comes in as the argument of mutate, so a run keeps the one that stood there at
  // the click even if a newer one replaces the prop meanwhile.
  const executing = useWork(
    (issued: VisualInstruction) =>
      executeVisualStep({ task, instruction: issued, userId, workspaceId }).catch((error: unknown) => {
        // Also a step that has failed has told the service of itself, and with that changed the task's version.
        void refresh(correctionFamilies)
        // Thrown again so that the work still counts as failed. Swallowed here, it would resolve
        // with undefined, and onDone would break on reading outcome.kind.
        throw error
      }),
    {
      action: '执行当前视觉步骤',
      refreshes: correctionFamilies,
      isStep: true,
      // A step that stopped short without throwing arrives here as an outcome of another kind, and
      // its reason is passed to noteSpoken.
      onDone: (outcome) => {
        if (outcome.kind !== 'completed') noteSpoken(outcome.reason)
      },
      // A failure that leaves no connection behind opens the working directory dialog, where there
      // is one to open.
      tellFailure: () => {
        if (currentOpenCodeConnection() === null) setConnecting(true)
        return false
      },
    },
  )
  if (!isLocalHarnessAvailable()) return <Note>{onlyOnDesktop}</Note>
  const { runtime_run: run, current_action_id: current } = task
  // The run may belong to an earlier step or be over, so both its action and its status have to
  // match.
  const isUnderWay = run?.action_id === current && run?.status === 'active'
  // A run started from this component is pending here and keeps its busy button; without that
  // exception the note would take its place as soon as the task showed the run as active.
  if (isUnderWay && !executing.isPending) {
    return <Note>该步骤正在执行；若执行它的设备已关闭，最后一次回报 10 分钟后可在此重新执行。</Note>
  }
  return (
    <>
      <Decide
        decision={{ ...executing, isAllowed }}
        busy="正在截图识别并闭环…"
        disabled={!instruction}
        onClick={() => instruction && executing.mutate(instruction)}
      >
        执行当前视觉步骤
      </Decide>
      {isConnecting && WorkingDirectoryDialog && <WorkingDirectoryDialog onClose={() => setConnecting(false)} />}
    </>
  )
}
