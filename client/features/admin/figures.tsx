import type { ReactNode } from 'react'

interface FigureProps {
  title: string
  note?: string | undefined
  children: ReactNode
}

/** A count that stands for itself, with what it says in small. */
export const Figure = ({ title, note, children }: FigureProps) => (
  <div className="bg-card px-table-cell-x py-2.5">
    <dt className="text-muted-foreground text-xs">{title}</dt>
    <dd className="font-semibold text-xl tabular-nums leading-7">{children}</dd>
    {note && <dd className="text-muted-foreground text-xs tabular-nums">{note}</dd>}
  </div>
)

export const Figures = ({ children }: { children: ReactNode }) => (
  <dl className="grid grid-cols-2 gap-px bg-border md:grid-cols-4">{children}</dl>
)
