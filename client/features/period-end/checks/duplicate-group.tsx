import type { ReactNode } from 'react'

interface DuplicateGroupProps {
  /** What all records of the group have in common. */
  head: ReactNode
  children: ReactNode
}

export const DuplicateGroup = ({ head, children }: DuplicateGroupProps) => (
  <li className="border-b px-table-cell-x py-2 text-sm last:border-b-0">
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 font-medium tabular-nums">{head}</div>
    <ul>{children}</ul>
  </li>
)

interface DuplicateLineProps {
  text: string
  /** What can be done about this record. */
  children: ReactNode
}

export const DuplicateLine = ({ text, children }: DuplicateLineProps) => (
  <li className="flex flex-wrap items-center gap-x-2 py-0.5 pl-3">
    <span className="min-w-0 flex-1 break-words text-muted-foreground tabular-nums">{text}</span>
    {children}
  </li>
)
