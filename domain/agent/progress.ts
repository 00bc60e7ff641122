/*
 * Turns the events of an agent run into what a person is shown: whether there is detail to tell,
 * the list of steps, and a headline with standing and percentage. Events must come oldest first,
 * because the last one decides the standing and a later one overwrites the status of its step.
 */
import { type AgentRunEvent, RunStageLabels } from './stream.ts'

const detailed: readonly string[] = ['ocr', 'parsing', 'partial', 'action_plan']

const says = ({ stage, status }: AgentRunEvent, ending: 'failed' | 'cancelled') => stage === ending || status === ending

/** Whether a run has anything to tell beyond that it works. */
export function hasRunProgressDetail(events: readonly AgentRunEvent[] = []): boolean {
  const last = events.at(-1)
  if (!last) return false
  if (says(last, 'failed') || says(last, 'cancelled')) return true
  return events.some(({ stage, label, step }) => detailed.includes(stage) || Boolean(label) || step !== undefined)
}

/** Each step once, as it stands now. */
export function runProgressSteps(events: readonly AgentRunEvent[]) {
  const steps = new Map<string, { key: string; label: string; status: string }>()
  // Setting a key again keeps its place in the Map, so steps stand in order of first appearance
  // with their latest status. An event that ends up without a label is left out.
  for (const { stage, label = RunStageLabels[stage], status } of events) {
    if (label) steps.set(`${stage}:${label}`, { key: `${stage}:${label}`, label, status })
  }
  return [...steps.values()]
}

export function runStandingOf(events: readonly AgentRunEvent[]) {
  const last = events.at(-1)
  const standing = !last
    ? 'live'
    : says(last, 'failed')
      ? 'failed'
      : says(last, 'cancelled')
        ? 'cancelled'
        : last.stage === 'completed' && last.status === 'succeeded'
          ? 'done'
          : 'live'
  const isInterrupted = last?.payload?.connection_status === 'interrupted'
  const told = last && (last.label || RunStageLabels[last.stage])
  // Done and live are undefined here on purpose, so that they fall through to the interruption or
  // the last label.
  const headline =
    { failed: '处理失败', cancelled: '已取消', done: undefined, live: undefined }[standing] ??
    (isInterrupted ? '连接中断' : (told ?? '处理中'))
  // Truncated, then clamped: 99.9 gives 99, 130 gives 100 and -5 gives 0.
  const progress = last?.progress
  const percentage =
    typeof progress === 'number' && !Number.isNaN(progress)
      ? Math.min(100, Math.max(0, Math.trunc(progress)))
      : undefined
  return { headline, standing, percentage, error: last?.error?.message } as const
}
