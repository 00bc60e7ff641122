import type { ReactNode } from 'react'
import { cn } from './cn.ts'

interface FactProps {
  name: string
  /** For numbers that are compared sign by sign. */
  isCode?: boolean
  isWide?: boolean
  /** What stands where nothing is known. */
  missing?: string
  children: ReactNode
}

/** One thing that is known of a record, in a `dl`. */
export const Fact = ({ name, isCode, isWide, missing = '-', children }: FactProps) => (
  <div className={cn('grid min-w-0 content-start gap-0.5', isWide && 'col-span-full')}>
    <dt className="text-muted-foreground text-xs">{name}</dt>
    <dd className={cn('break-words text-sm', isCode && children && 'break-all font-mono')}>
      {children || <span className="text-muted-foreground">{missing}</span>}
    </dd>
  </div>
)

interface FactLineProps {
  name: string
  isTotal?: boolean
  className?: string
  children: ReactNode
}

/** The same in a line of its own, where figures stand below each other. */
export const FactLine = ({ name, isTotal, className, children }: FactLineProps) => (
  <div className={cn('flex items-baseline justify-between gap-4', isTotal && 'border-t pt-2')}>
    <dt className="shrink-0 text-muted-foreground">{name}</dt>
    <dd className={cn('min-w-0 break-words text-right tabular-nums', className)}>{children}</dd>
  </div>
)
