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
