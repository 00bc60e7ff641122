import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'

interface FigureProps {
  title: string
  /** The title goes on where the count ends: "8 个来源已启用". */
  isSentence?: boolean
  note?: string | undefined
  children: ReactNode
}

/** A count that stands for itself, with what it says in small. */
export const Figure = ({ title, isSentence, note, children }: FigureProps) => (
  <div
    className={cn(
      'bg-card px-table-cell-x py-2.5',
      isSentence && 'flex flex-row-reverse flex-wrap items-baseline justify-end gap-x-1.5',
    )}
  >
    <dt className="text-muted-foreground text-xs">{title}</dt>
    <dd className="font-semibold text-xl tabular-nums leading-7">{children}</dd>
    {note && <dd className="w-full text-muted-foreground text-xs tabular-nums">{note}</dd>}
  </div>
)

export const Figures = ({ children }: { children: ReactNode }) => (
  <dl className="grid grid-cols-2 gap-px bg-border md:grid-cols-4">{children}</dl>
)
