import type { Icon, IconProps } from '@phosphor-icons/react'
import { cn } from './cn.ts'

const tokens = {
  navigation: { size: 'size-4', weight: 'regular' },
  toolbar: { size: 'size-4', weight: 'regular' },
  compact: { size: 'size-3.5', weight: 'regular' },
  emptyState: { size: 'size-10', weight: 'duotone' },
} as const

interface SizedIconProps extends IconProps {
  icon: Icon
  token?: keyof typeof tokens
}

/** An icon at one of the named sizes, for the eye only. */
export function SizedIcon({ icon: Drawing, token = 'navigation', className, ...props }: SizedIconProps) {
  const { size, weight } = tokens[token]
  return (
    <Drawing aria-hidden focusable={false} weight={weight} className={cn(size, 'shrink-0', className)} {...props} />
  )
}
