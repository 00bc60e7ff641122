import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'

/** One thing that is known of a record, in a `dl`. */
export const Fact = ({ name, children, isWide = false }: { name: string; children: ReactNode; isWide?: boolean }) => (
  <div className={cn('grid gap-0.5', isWide && 'col-span-full')}>
    <dt className="text-muted-foreground text-xs">{name}</dt>
    <dd className="break-words text-sm">{children}</dd>
  </div>
)
