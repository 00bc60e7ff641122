/*
 * Draws the progress of an agent run from its events alone. `runStandingOf` supplies the summary
 * line and `runProgressSteps` the list below it; both are worked out anew on each render, so the
 * caller only has to pass the grown list of events. The one thing kept here is whether the list is
 * open.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { StopCircleIcon } from '@phosphor-icons/react/StopCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { runProgressSteps, runStandingOf } from '#domain/agent/progress.ts'
import type { AgentRunEvent } from '#domain/agent/stream.ts'

/**
 * One mark for each standing other than `live`, which gets the loading indicator. A new standing
 * needs an entry here, or its place in the line stays empty.
 */
const marks = {
  failed: <WarningCircleIcon aria-hidden className="size-icon text-destructive" />,
  cancelled: <StopCircleIcon aria-hidden className="size-icon text-muted-foreground" />,
  done: <CheckCircleIcon aria-hidden className="size-icon text-success" />,
}

/** How far an answer has come, in one line that opens to its steps. */
export function RunProgressPanel({ events }: { events: readonly AgentRunEvent[] }) {
  // Starts closed and isn't tied to the events, so new ones neither open nor close the list.
  const [isOpen, setOpen] = useState(false)
  const steps = runProgressSteps(events)
  // A `percentage` of 0 is shown as 0%, since only `undefined` hides it. `error` follows the steps
  // inside the list, so while it is closed the `headline` and the mark have to tell of a failure.
  const { headline, standing, percentage, error } = runStandingOf(events)
  return (
    <section aria-label="Agent 运行进度" className="rounded-card border bg-muted/30 text-xs">
      <button
        type="button"
        aria-expanded={isOpen}
        className="focus-ring flex w-full items-center gap-2 rounded-card px-2.5 py-1.5 text-left"
        onClick={() => setOpen(!isOpen)}
      >
        {standing === 'live' ? <LoadingIndicator label="正在处理" /> : marks[standing]}
        <span aria-live="polite" className="flex-1">
          {headline}
        </span>
        {percentage !== undefined && <span className="tabular-nums">{percentage}%</span>}
        <CaretDownIcon aria-hidden className={cn('size-3.5 text-muted-foreground', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <ol aria-label="Agent 已执行步骤" className="grid gap-1 px-2.5 pb-2">
          {steps.map(({ key, label, status }) => (
            <li
              key={key}
              className={cn(
                'flex items-center gap-2',
                status === 'failed' ? 'text-destructive' : 'text-muted-foreground',
              )}
            >
              <span aria-hidden>{status === 'succeeded' ? '✓' : status === 'failed' ? '!' : '•'}</span>
              {label}
            </li>
          ))}
          {error && <li className="text-destructive">{error}</li>}
        </ol>
      )}
    </section>
  )
}
