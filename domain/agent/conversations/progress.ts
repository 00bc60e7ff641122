/*
 * Turns a run's events into what people read of it: whether there is detail to show, the steps,
 * and a headline with standing and percentage. Events count in the order given, and the last one
 * decides the standing. Apart from that, a note is worded on how much of the conversation an
 * answer used.
 */
import { type AgentRunEvent, RunStageLabels } from './stream.ts'

const detailed: readonly string[] = ['ocr', 'parsing', 'partial', 'action_plan']

/**
 * Either the stage or the status may tell of an ending.
 */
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
  // A Map keeps a key where it was first set, so a later event renews a step's status without
  // moving it. Two labels within one stage are two steps.
  const steps = new Map<string, { key: string; label: string; status: string }>()
  for (const { stage, label = RunStageLabels[stage], status } of events) {
    if (label) steps.set(`${stage}:${label}`, { key: `${stage}:${label}`, label, status })
  }
  return [...steps.values()]
}

type RunStanding = 'live' | 'interrupted' | 'failed' | 'cancelled' | 'done'

/**
 * An ending is looked for before a broken connection, so a run that failed isn't shown as
 * interrupted.
 */
function standingOf(last: AgentRunEvent | undefined): RunStanding {
  if (!last) return 'live'
  if (says(last, 'failed')) return 'failed'
  if (says(last, 'cancelled')) return 'cancelled'
  if (last.stage === 'completed' && last.status === 'succeeded') return 'done'
  return last.payload?.connection_status === 'interrupted' ? 'interrupted' : 'live'
}

const headlines = { failed: '处理失败', cancelled: '已取消', interrupted: '连接中断' }

export function runStandingOf(events: readonly AgentRunEvent[]) {
  const last = events.at(-1)
  const standing = standingOf(last)
  // An empty label gives way to the stage's, too; without events the label of `processing` is
  // used.
  const told = last?.label || RunStageLabels[last?.stage ?? 'processing']
  const progress = last?.progress
  // 99.9 gives 99 and 140 gives 100. What isn't a number gives undefined, so that unknown progress
  // isn't taken for 0.
  const percentage =
    typeof progress === 'number' && !Number.isNaN(progress)
      ? Math.min(100, Math.max(0, Math.trunc(progress)))
      : undefined
  const headline = standing === 'live' || standing === 'done' ? (told ?? '处理中') : headlines[standing]
  return { headline, standing, percentage, step: last?.step, error: last?.error?.message }
}

/** From how much of the conversation an answer was made. */
export function contextNoteFor(mode: 'derived' | 'full', metadata: Record<string, unknown> = {}): string {
  if (mode === 'full') return '本次请求使用完整上下文，用户输入与输出未在客户端主动截断。'
  const { source_count: told, derived_source_message_ids: ids, reason } = metadata
  // A told number wins over the listed ids, even when it is 0, and then no sources are mentioned.
  const count = typeof told === 'number' ? told : Array.isArray(ids) ? ids.length : 0
  return [
    '服务端仅在 provider 上下文窗口不足时启用派生上下文；canonical 对话历史仍完整保留',
    count > 0 ? `，本次引用 ${count} 个来源` : '',
    '。',
    typeof reason === 'string' && reason ? ` 原因：${reason}` : '',
  ].join('')
}
