/*
 * Shows a copy button and the time of a message. The button goes from idle through copying to
 * copied and back by a timer, and the time is written more fully the further back it lies.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { CopyIcon } from '@phosphor-icons/react/Copy'
import { useEffect, useState } from 'react'
import { copyText } from '#client/core/copy-text.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Moment, momentText } from '#client/ui/moment.tsx'

/** How long the button says that it has copied. */
const told = 1000

/**
 * On 2 March 2025, a moment of that day gives the time of day, 1 March 2025 the form within a
 * year, and 31 December 2024 the full form.
 */
function formOfTime(at: string, now: Date) {
  if (momentText(at, 'day') === momentText(now, 'day')) return 'timeOfDay'
  return new Date(at).getFullYear() === now.getFullYear() ? 'timeOfYear' : 'time'
}

interface MessageActionsProps {
  text: string
  /**
   * One that Date.parse can't read leaves out the time, and the button stands alone.
   */
  timestamp: string
  /** On which side of the button the time stands. */
  clock: 'start' | 'end'
  className?: string
}

export function MessageActions({ text, timestamp, clock, className }: MessageActionsProps) {
  const [standing, setStanding] = useState<'idle' | 'copying' | 'copied'>('idle')
  useEffect(() => {
    if (standing !== 'copied') return
    const timer = setTimeout(() => setStanding('idle'), told)
    // Cancels the timer when the component goes away, so that it sets no state afterwards.
    return () => clearTimeout(timer)
  }, [standing])
  async function copy() {
    // Presses are ignored while a copy is under way or its confirmation still shows.
    if (standing !== 'idle') return
    setStanding('copying')
    // A copy that didn't succeed goes straight back to idle, without the check mark.
    setStanding((await copyText(text)) ? 'copied' : 'idle')
  }
  const label = standing === 'copied' ? '已复制' : '复制'
  return (
    <span
      data-agent-message-actions={clock}
      className={cn('flex items-center gap-1.5 text-muted-foreground text-xs', className)}
    >
      <Button
        type="button"
        variant="ghost"
        size="icon-sm"
        aria-label={label}
        title={label}
        className={cn('mouse:size-6', clock === 'start' ? 'order-last -mr-3 mouse:-mr-1.5' : '-ml-3 mouse:-ml-1.5')}
        onClick={() => void copy()}
      >
        {standing === 'copied' ? <CheckIcon aria-hidden /> : <CopyIcon aria-hidden />}
      </Button>
      {!Number.isNaN(Date.parse(timestamp)) && <Moment at={timestamp} form={formOfTime(timestamp, new Date())} />}
    </span>
  )
}
