/*
 * Offers what can be done about runs: stopping one, connecting to it again, or asking its question
 * again in a new branch. RunRecoveryPanel picks the runs from the agent state and draws a card for
 * each. The cards share one useAct, so a single resume or retry is under way at a time and its
 * failure is told below them all. StopRunButton has a useAct of its own and tells its failure
 * beside itself.
 */
import { StopIcon } from '@phosphor-icons/react/Stop'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { inOwnWords } from '#domain/agent/conversations/goal-continuation.ts'
import type { AgentRun } from '#domain/agent/conversations/records.ts'
import { retryRun } from '../conversations/chats.ts'
import { cancelRun, resumeRun } from '../conversations/runs.ts'
import { runsToRecover, useAgentState } from '../state/state.ts'
import { useAct } from '../state/use-act.ts'

interface StopRunButtonProps {
  /**
   * Must return a promise: the button stays disabled while act reports it as running.
   */
  onStop: () => Promise<unknown>
  iconOnly?: boolean
  /** As that of the buttons beside it, or their row would grow with each question. */
  iconSize?: 'icon' | 'icon-sm'
  /**
   * Only marks the button in the document; what gets stopped is decided by onStop.
   */
  runId?: string
}

export function StopRunButton({ onStop, iconOnly = false, iconSize = 'icon', runId }: StopRunButtonProps) {
  // Separate from the cards' shared act, so a stop doesn't disable resuming or retrying, nor do
  // they disable the stop.
  const { running, error, act } = useAct()
  const isStopping = running !== null
  return (
    <span className="relative">
      {error && (
        <span
          role="alert"
          className="absolute right-0 bottom-full mb-1 w-max max-w-60 rounded-control-web border bg-background p-1.5 text-destructive text-xs shadow-sm"
        >
          {error}
        </span>
      )}
      <Button
        type="button"
        variant="outline"
        size={iconOnly ? iconSize : 'sm'}
        disabled={isStopping}
        aria-label={isStopping ? '正在停止' : '停止运行'}
        data-agent-run-id={runId}
        onClick={() => void act('stop', '停止失败，请重试', onStop)}
      >
        {isStopping ? <LoadingIndicator label="正在停止" /> : <StopIcon aria-hidden weight="fill" />}
        {!iconOnly && (isStopping ? '停止中…' : '停止')}
      </Button>
    </span>
  )
}

/**
 * The statuses for which a card offers a retry in place of the stop button.
 */
const retried: readonly string[] = ['failed', 'interrupted', 'cancelled']

/** What can still come of questions without an answer. */
export function RunRecoveryPanel() {
  const pendingRuns = useAgentState((state) => state.pendingRuns)
  const runs = runsToRecover({ pendingRuns })
  const { running, error, act } = useAct()
  // An error keeps the panel up even when no run is left, or the reason for the last failure would
  // vanish with its card.
  if (runs.length === 0 && !error) return null
  return (
    <div className="grid gap-2">
      {runs.map((run) => (
        <RecoveryCard key={run.id} run={run} running={running} act={act} />
      ))}
      {error && (
        <p role="alert" className="text-destructive text-xs">
          {error}
        </p>
      )}
    </div>
  )
}

/**
 * The types follow useAct, so a change of its result shows up here when types are checked.
 */
interface RecoveryCardProps extends Pick<ReturnType<typeof useAct>, 'running' | 'act'> {
  run: AgentRun
}

function RecoveryCard({ run, running, act }: RecoveryCardProps) {
  // A failed run gets both the reconnect and the retry button, a cancelled one only the retry. A
  // status outside the list gets the reconnect and the stop button.
  const canRetry = retried.includes(run.status)
  const question = inOwnWords(run.question)
  // The answer's own text may say it already.
  const isTold = useAgentState(({ messages }) =>
    messages.some(({ run_id: id, content }) => id === run.id && run.errorMessage && content.includes(run.errorMessage)),
  )
  // These names carry the run's id because the cards share one running value. While "retry 7"
  // runs, the buttons for resuming and retrying are disabled on all cards, but only the retry
  // button of run 7 changes its label.
  const [resuming, retrying] = [`resume ${run.id}`, `retry ${run.id}`]
  return (
    <section aria-label={`执行恢复：${question}`} className="grid gap-2 rounded-card border p-2.5 text-sm">
      <p className="flex items-start gap-2">
        <span className="min-w-0 flex-1 truncate">{question}</span>
        {run.statusLabel && <StateBadge>{run.statusLabel}</StateBadge>}
      </p>
      {run.errorMessage && !isTold && <p className="text-muted-foreground text-xs">{run.errorMessage}</p>}
      <div className="flex flex-wrap gap-2">
        {/* What somebody has stopped has nothing more to say. */}
        {run.status !== 'cancelled' && (
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={running !== null}
            onClick={() => void act(resuming, '恢复失败，请重试', () => resumeRun(run.id))}
          >
            {running === resuming ? '连接中…' : '重新连接'}
          </Button>
        )}
        {canRetry ? (
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={running !== null}
            onClick={() => void act(retrying, '恢复失败，请重试', () => retryRun(run.id))}
          >
            {running === retrying ? '准备分支…' : '新分支重试'}
          </Button>
        ) : (
          <StopRunButton runId={run.id} onStop={() => cancelRun(run.id)} />
        )}
      </div>
      {canRetry && (
        <p className="text-muted-foreground text-xs">
          重试会保留本次输入之前的历史，并准备问题草稿；发送后才执行，审批需重新确认。
        </p>
      )}
    </section>
  )
}
