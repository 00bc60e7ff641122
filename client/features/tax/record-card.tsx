import type { ReactNode } from 'react'

interface RecordCardProps {
  title: ReactNode
  /** At the right of the title: an amount or a state. */
  aside?: ReactNode
  facts: ReactNode
  actions?: ReactNode
}

/** A record on a phone: two lines, with what can be done at the end of the second. */
export const RecordCard = ({ title, aside, facts, actions }: RecordCardProps) => (
  <div className="grid gap-1">
    <div className="flex items-baseline justify-between gap-3">
      <span className="min-w-0 break-words font-medium">{title}</span>
      <span className="shrink-0 tabular-nums">{aside}</span>
    </div>
    <div className="flex flex-wrap items-center justify-between gap-x-3 text-muted-foreground text-xs">
      <span className="min-w-0 break-words">{facts}</span>
      <span className="-my-2 -mr-2 ml-auto flex shrink-0">{actions}</span>
    </div>
  </div>
)
