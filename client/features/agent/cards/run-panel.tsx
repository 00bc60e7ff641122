/*
 * Connects the progress panel of an answer with the actions on its run. The run is found through
 * the last event of the message, and reconnecting, retrying and stopping are separate mutations
 * that take its id only when their button is pressed.
 */
import { useWork } from '#client/core/query/use-write.ts'
import { toast } from '#client/ui/toaster.tsx'
import { hasRunProgressDetail } from '#domain/agent/conversations/progress.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { retryRun } from '../conversations/chats.ts'
import { cancelRun, resumeRun } from '../conversations/runs.ts'
import { runsToRecover, useAgentState } from '../state/state.ts'
import { failureText } from '../state/use-act.ts'
import { RunProgressPanel } from './run-progress-panel.tsx'

/**
 * Each call makes a mutation with its own pending state. The failed text both names the action and
 * heads the error toast.
 */
const useRunAct = <Answer,>(work: (id: string) => Promise<Answer>, failed: string, done?: (answer: Answer) => void) =>
  useWork(work, {
    action: failed,
    onDone: done,
    tellFailure: (error) => {
      toast(failed, { variant: 'error', description: failureText(error, '请重试') })
      return true
    },
  })

/** How the answer came about, with what can be done where it got stuck. */
export function RunPanel({ message }: { message: AgentMessage }) {
  const { structured_events: events = [], context_mode: contextMode, context_metadata: contextMetadata } = message
  // The work may succeed without returning a run, and then no success is announced.
  const reconnecting = useRunAct(resumeRun, '恢复失败', (run) => {
    if (run) toast('状态已刷新', { variant: 'success', description: '已从服务端恢复这次运行的最新状态。' })
  })
  const retrying = useRunAct(retryRun, '无法准备重试分支')
  const stopping = useRunAct(cancelRun, '停止失败')
  const runId = events.at(-1)?.run_id
  // A run that is listed for recovery has its actions offered elsewhere, so the panel starts
  // folded and gets no handlers. Without events runId is undefined, which withholds them too.
  const isOffered = useAgentState((state) => runsToRecover(state).some(({ id }) => id === runId))
  if (!contextMode && !hasRunProgressDetail(events)) return null
  return (
    <RunProgressPanel
      events={events}
      contextMode={contextMode}
      contextMetadata={contextMetadata}
      isFolded={isOffered}
      {...(runId &&
        !isOffered && {
          onReconnect: () => reconnecting.mutate(runId),
          onRetry: () => retrying.mutate(runId),
          onCancel: () => stopping.mutate(runId),
          reconnecting: reconnecting.isPending,
        })}
    />
  )
}
