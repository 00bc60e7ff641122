/*
 * Turns the state of a conversation into a small coloured mark and its label.
 * sessionStatusIndicator picks a state and label from the local run, if it has something to say,
 * or else from the conversation's own run state. AgentStateDot then draws that: a ring of eight
 * animated cells while work goes on, a dot with a pale halo otherwise.
 */
import { cn } from '#client/ui/cn.ts'
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import type { LocalRunRecord } from '../../local/run-registry.ts'

/** Where the eight cells stand in a square of 10 × 10, clockwise. */
const cells = [
  [0, 0],
  [4, 0],
  [8, 0],
  [8, 4],
  [8, 8],
  [4, 8],
  [0, 8],
  [0, 4],
] as const
/**
 * Milliseconds between neighbouring cells. Delays run from (0 - 8) * 125 = -1000 for the first
 * cell to -125 for the last. Being negative, they start every cell part-way through its animation,
 * so the ring is in motion from the first frame.
 */
const step = 125

const tones = {
  done: 'text-success',
  warning: 'text-warning',
  error: 'text-destructive',
  idle: 'text-muted-foreground',
}

interface AgentStateDotProps {
  /**
   * "ongoing" is kept out of tones because it differs in shape as well as colour; the component
   * handles it apart.
   */
  state: keyof typeof tones | 'ongoing'
  size?: number
  /** Without one it is decoration. */
  label?: string
  className?: string
}

export function AgentStateDot({ state, size = 10, label, className }: AgentStateDotProps) {
  // The svg is hidden from screen readers, so role and label go on the span. Without a label
  // neither is set and nothing is read out.
  const heard = label ? { role: 'img', 'aria-label': label } : {}
  const tone = state === 'ongoing' ? 'text-info' : tones[state]
  return (
    <span {...heard} data-state={state} className={cn('shrink-0', tone, className)}>
      <svg aria-hidden viewBox="0 0 10 10" width={size} height={size} fill="currentColor">
        {state === 'ongoing' ? (
          cells.map(([x, y], place) => (
            <rect
              key={`${x} ${y}`}
              x={x}
              y={y}
              width={2}
              height={2}
              className="agent-state-dot-cell"
              style={{ animationDelay: `${(place - cells.length) * step}ms` }}
            />
          ))
        ) : (
          <>
            <circle cx={5} cy={5} r={5} opacity={0.1} />
            <circle cx={5} cy={5} r={3} />
          </>
        )}
      </svg>
    </span>
  )
}

/**
 * Its field names match the props of AgentStateDot, so a standing can be spread straight into it.
 */
interface Standing {
  state: AgentStateDotProps['state']
  label: string
}

/**
 * Partial on purpose: a local status without an entry falls through to the run state. A failed
 * local run of an active conversation thus shows the error, while a status not named here leaves
 * "运行中".
 */
const LocalRunStatusLabels: Partial<Record<LocalRunRecord['status'], Standing>> = {
  failed: { state: 'error', label: '本地运行失败' },
  queued: { state: 'ongoing', label: '本地运行排队中' },
  running: { state: 'ongoing', label: '本地运行中' },
  cancelling: { state: 'ongoing', label: '正在取消本地运行' },
}

/**
 * A run state without an entry gives undefined, and the row then shows no mark.
 */
const RunStateLabels: Partial<Record<AgentSession['runState'], Standing>> = {
  active: { state: 'ongoing', label: '运行中' },
  completed: { state: 'done', label: '已完成' },
}

/** What this machine does for a conversation says more than what the service knows of it. */
export const sessionStatusIndicator = (
  runState: AgentSession['runState'],
  localStatus?: LocalRunRecord['status'],
): Standing | undefined => (localStatus && LocalRunStatusLabels[localStatus]) ?? RunStateLabels[runState]
