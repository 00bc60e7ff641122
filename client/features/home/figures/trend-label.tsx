import { ArrowDownRightIcon } from '@phosphor-icons/react/ArrowDownRight'
import { ArrowUpRightIcon } from '@phosphor-icons/react/ArrowUpRight'
import { MinusIcon } from '@phosphor-icons/react/Minus'
import type { Tone } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'

/** "+12.5%", "-3.0%" */
export const formatChangePercent = (percent: number): string => `${percent > 0 ? '+' : ''}${percent.toFixed(1)}%`

/** For most figures a rise is good; `isFallGood` turns that round. */
export function changeTone(percent: number, isFallGood = false): Tone {
  if (percent === 0) return 'neutral'
  return percent > 0 === isFallGood ? 'destructive' : 'success'
}

const looks = {
  up: { icon: ArrowUpRightIcon, look: 'text-success' },
  down: { icon: ArrowDownRightIcon, look: 'text-destructive' },
  flat: { icon: MinusIcon, look: 'text-muted-foreground' },
}

/** How a figure moved since last month; nothing where there is nothing to compare with. */
export function TrendLabel({ percent }: { percent: number | null }) {
  if (percent === null) return null
  const { icon: ChangeIcon, look } = looks[percent === 0 ? 'flat' : percent > 0 ? 'up' : 'down']
  return (
    <span className={cn('inline-flex items-center gap-0.5 text-xs tabular-nums', look)}>
      <ChangeIcon aria-hidden className="size-3" />
      {percent === 0 ? '持平' : formatChangePercent(percent)}
    </span>
  )
}
