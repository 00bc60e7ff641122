import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { useState } from 'react'
import { cn } from '#client/ui/cn.ts'

/** While it is written its newest line tells the most, afterwards its first. */
export function reasoningSummaryLine(text: string, running: boolean): string {
  const lines = text.trimEnd().split('\n')
  return ((running ? lines.at(-1) : lines[0]) ?? '').replaceAll('**', '')
}

/** What led to an answer: one line, and the whole behind a press. */
export function ReasoningDisclosure({ text, running = false }: { text: string; running?: boolean }) {
  const [isOpen, setOpen] = useState(false)
  return (
    <div
      data-agent-reasoning-state={running ? 'running' : 'ok'}
      data-expanded={isOpen || undefined}
      className="min-w-0 text-muted-foreground text-xs"
    >
      <button
        type="button"
        aria-expanded={isOpen}
        className="focus-ring flex max-w-full items-center gap-1.5 rounded-button text-left hover:text-foreground max-md:min-h-control-touch-floor"
        onClick={() => setOpen(!isOpen)}
      >
        <CaretRightIcon
          aria-hidden
          className={cn('size-3 shrink-0 transition-transform duration-micro', isOpen && 'rotate-90')}
        />
        <span className="shrink-0">思考</span>
        <span aria-hidden>·</span>
        {running && <span className="sr-only">运行中</span>}
        {/* Too long while it is written, it loses its beginning instead of its end. */}
        <span className={cn('min-w-0', running ? 'flex justify-end overflow-hidden whitespace-nowrap' : 'truncate')}>
          {reasoningSummaryLine(text, running)}
        </span>
      </button>
      {isOpen && <p className="wrap-anywhere mt-1 whitespace-pre-wrap border-l pl-3">{text}</p>}
    </div>
  )
}
