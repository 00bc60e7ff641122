import { cn } from './cn.ts'

const colours = { 1: 'bg-chart-1', 2: 'bg-chart-2', 3: 'bg-chart-3', 6: 'bg-chart-6' }

interface ShareBarProps {
  /** Of the longest bar in the same column: from 0 to 1, or from -1 where bars lead to both sides. */
  share: number
  isTwoSided?: boolean
  colour?: keyof typeof colours
  className?: string
}

/** Lets a column of figures be compared at a glance. The figure itself stands beside it, so nobody has to hear of the bar. */
export function ShareBar({ share, isTwoSided = false, colour = 1, className }: ShareBarProps) {
  const length = Math.min(Math.abs(share), 1) * (isTwoSided ? 50 : 100)
  const start = isTwoSided ? 50 - (share < 0 ? length : 0) : 0
  return (
    <span aria-hidden className={cn('relative block h-2 min-w-0 overflow-hidden forced-color-adjust-none', className)}>
      {isTwoSided && <span className="absolute inset-y-0 left-1/2 w-px bg-border" />}
      <span
        className={cn('absolute inset-y-0 min-w-0.5 rounded-xs', colours[colour])}
        style={{ left: `${start}%`, width: `${length}%` }}
      />
    </span>
  )
}
