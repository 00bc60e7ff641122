/*
 * Draws a small card with a title, an icon, one formatted number and a line beneath it, or a
 * placeholder while loading.
 */
import type { Icon } from '@phosphor-icons/react'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { formatCount } from '#domain/money.ts'

interface AdminStatCardProps {
  title: string
  /**
   * Undefined means not known and is drawn as "—"; zero is a real figure and is printed.
   */
  value: number | undefined
  /**
   * May be undefined: the paragraph keeps its least height, so cards side by side stay aligned.
   */
  line: string | undefined
  /**
   * Renamed to a capitalised name for drawing, as JSX reads a lower-case tag as an HTML element.
   */
  icon: Icon
  tone?: 'default' | 'warning'
  /**
   * Wins over the value and the line, even if both are given.
   */
  isLoading?: boolean
}

/** One figure of the platform, and below it what belongs to it. */
export const AdminStatCard = ({ title, value, line, icon: Sign, tone = 'default', isLoading }: AdminStatCardProps) => (
  <Card className="px-4 py-3">
    <div className="flex items-center justify-between gap-2 text-muted-foreground">
      <p className="truncate text-xs">{title}</p>
      <Sign aria-hidden className={cn('size-icon shrink-0', tone === 'warning' && 'text-warning')} />
    </div>
    {isLoading ? (
      <Skeleton className="my-1 h-11 w-28" />
    ) : (
      <>
        <p className="my-0.5 font-semibold text-2xl tabular-nums tracking-tight">
          {value === undefined ? '—' : formatCount(value)}
        </p>
        <p className="min-h-4 truncate text-muted-foreground text-xs tabular-nums">{line}</p>
      </>
    )}
  </Card>
)
