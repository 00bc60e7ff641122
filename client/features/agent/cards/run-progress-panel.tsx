/*
 * Draws the progress of a run from its events. runStandingOf condenses them into one standing with
 * a headline, and that standing decides the icon, whether the panel starts open and which buttons
 * Actions offers. The panel changes nothing by itself: it holds just the reader's choice to fold
 * or unfold, and the handlers come from its parent.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { StopCircleIcon } from '@phosphor-icons/react/StopCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { type ReactNode, useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { contextNoteFor, runProgressSteps, runStandingOf } from '#domain/agent/conversations/progress.ts'
import type { AgentRunEvent } from '#domain/agent/conversations/stream.ts'

/**
 * Kept apart from the table because the same mark also stands before the error text in the open
 * panel.
 */
const failedMark = <WarningCircleIcon aria-hidden className="size-icon shrink-0 text-destructive" />
/**
 * The keys double as the type of a standing for Actions, so a new standing needs its mark here
 * before it can be used there.
 */
const marks = {
  live: <LoadingIndicator label="正在处理" />,
  interrupted: <WarningCircleIcon aria-hidden className="size-icon text-warning" />,
  failed: failedMark,
  cancelled: <StopCircleIcon aria-hidden className="size-icon text-muted-foreground" />,
  done: <CheckCircleIcon aria-hidden className="size-icon text-success" />,
}

interface RunProgressPanelProps {
  events: readonly AgentRunEvent[]
  /** Whether the answer was made from the whole conversation. */
  contextMode?: 'derived' | 'full'
  contextMetadata?: Record<string, unknown>
  /**
   * Each of the three handlers is optional, and leaving one out removes its button.
   */
  onReconnect?: () => void
  onRetry?: () => void
  onCancel?: () => void
  reconnecting?: boolean
  /** What can be done is offered elsewhere. */
  isFolded?: boolean
}

/** How far an answer has come, step by step, and from what it was made. */
export function RunProgressPanel({
  events,
  contextMode,
  contextMetadata,
  isFolded = false,
  ...actions
}: RunProgressPanelProps) {
  // Null means that the reader has not chosen yet. Until then a live run is open and folds by
  // itself once it is done. After the first click the choice holds, whatever the standing becomes.
  const [chosen, setOpen] = useState<boolean | null>(null)
  // A context mode alone is enough for the panel, so the code below has to cope with an empty list
  // of events.
  if (events.length === 0 && !contextMode) return null
  // The percentage is compared with undefined further down, because 0 is a real value and must
  // still show its bar.
  const { headline, standing, percentage, step, error } = runStandingOf(events)
  // Once the answer is there, few ask how it came about.
  const isOpen = chosen ?? (standing !== 'done' && !isFolded)
  return (
    <section
      aria-label="Agent 运行进度"
      className={cn('text-xs', isOpen ? 'rounded-card border bg-muted/30' : 'text-muted-foreground')}
    >
      <div className="flex items-center gap-2 pr-2.5">
        <button
          type="button"
          aria-expanded={isOpen}
          className={cn(
            'focus-ring flex min-w-0 items-center gap-2 rounded-card text-left',
            isOpen ? 'flex-1 px-2.5 py-1.5' : 'py-0.5 max-md:py-2',
          )}
          onClick={() => setOpen(!isOpen)}
        >
          {marks[standing]}
          <span aria-live="polite" className="min-w-0 flex-1 truncate">
            {headline}
          </span>
          {percentage !== undefined && <span className="tabular-nums">{percentage}%</span>}
          <CaretDownIcon aria-hidden className={cn('size-3.5 text-muted-foreground', isOpen && 'rotate-180')} />
        </button>
        {contextMode && <ToneBadge>{contextMode === 'derived' ? '派生上下文' : '完整上下文'}</ToneBadge>}
      </div>
      {isOpen && (
        <div className="grid gap-2 px-2.5 pb-2 text-muted-foreground">
          {percentage !== undefined && (
            <Progress size="xs" aria-label="Agent 处理进度" aria-valuetext={headline} value={percentage} />
          )}
          {step && (
            <p>
              已完成 {step.index}/{step.total} 个任务
            </p>
          )}
          <Steps events={events} isLive={standing === 'live'} />
          {standing === 'live' && <PulsingDots />}
          {contextMode && <p>{contextNoteFor(contextMode, contextMetadata)}</p>}
          {error && (
            <p className="flex items-center gap-2 text-destructive">
              {failedMark}
              {error}
            </p>
          )}
          <Actions standing={standing} {...actions} />
        </div>
      )}
    </section>
  )
}

function Steps({ events, isLive }: { events: readonly AgentRunEvent[]; isLive: boolean }) {
  // Derived from the events again on each render, so the list follows the run without state of its
  // own.
  const steps = runProgressSteps(events)
  if (steps.length === 0) return null
  return (
    <ol aria-label="Agent 已执行步骤" className="grid gap-1">
      {steps.map(({ key, label, status }, index) => {
        // Only the last step of a live run is current. Three succeeded steps show ✓ ✓ • while the
        // run goes on, and ✓ ✓ ✓ after it has ended.
        const isCurrent = isLive && index === steps.length - 1
        const hasFailed = status === 'failed'
        // Failure is tested first, so a failed step keeps its exclamation mark even when it is the
        // last one of a live run.
        const mark = hasFailed ? '!' : status === 'succeeded' && !isCurrent ? '✓' : '•'
        return (
          <li
            key={key}
            className={cn('flex items-center gap-2', isCurrent && 'text-foreground', hasFailed && 'text-destructive')}
          >
            <span aria-hidden className="w-3 text-center">
              {mark}
            </span>
            {label}
          </li>
        )
      })}
    </ol>
  )
}

/**
 * The delays let the three dots pulse one after another. They are hidden from screen readers,
 * which get the headline from its live region, and stay still for those who prefer reduced motion.
 */
const PulsingDots = () => (
  <span aria-hidden className="flex gap-1">
    {[0, 150, 300].map((delay) => (
      <span
        key={delay}
        className="size-1 rounded-full bg-muted-foreground motion-safe:animate-pulse"
        style={{ animationDelay: `${delay}ms` }}
      />
    ))}
  </span>
)

interface ActionsProps extends Pick<RunProgressPanelProps, 'onReconnect' | 'onRetry' | 'onCancel' | 'reconnecting'> {
  standing: keyof typeof marks
}

function Actions({ standing, onReconnect, onRetry, onCancel, reconnecting = false }: ActionsProps) {
  // Each row holds a label, its handler and the standings in which it makes sense. A live run can
  // be stopped, a cancelled one retried, a failed one reconnected or retried, and an interrupted
  // one allows all three. A run that is done matches no row.
  const offered: [ReactNode, (() => void) | undefined, (keyof typeof marks)[]][] = [
    [reconnecting ? '重新连接中…' : '重新连接', onReconnect, ['interrupted', 'failed']],
    ['重试', onRetry, ['failed', 'cancelled', 'interrupted']],
    ['停止', onCancel, ['live', 'interrupted']],
  ]
  // A row needs both a handler and a matching standing. With none left, the empty button row is
  // not drawn at all.
  const buttons = offered.filter(([, act, when]) => act && when.includes(standing))
  if (buttons.length === 0) return null
  return (
    <div className="flex flex-wrap gap-2 text-foreground">
      {buttons.map(([text, act]) => (
        <Button
          key={String(text)}
          type="button"
          size="sm"
          variant="outline"
          disabled={reconnecting && act === onReconnect}
          onClick={act}
        >
          {text}
        </Button>
      ))}
    </div>
  )
}
