import { CircleNotchIcon } from '@phosphor-icons/react/CircleNotch'
import { cn } from './cn.ts'
import { heard } from './heard.ts'
import { SlowNote } from './slow-note.tsx'

const tones = { current: 'text-current', muted: 'text-muted-foreground', primary: 'text-primary' }
const indicatorSizes = { default: 'size-loading-indicator', large: 'size-loading-indicator-large' }

interface LoadingIndicatorProps {
  label?: string
  size?: keyof typeof indicatorSizes
  tone?: keyof typeof tones
  className?: string
  iconClassName?: string
}

export function LoadingIndicator({
  label = heard('正在加载', 'Loading'),
  size = 'default',
  tone = 'current',
  className,
  iconClassName,
}: LoadingIndicatorProps) {
  return (
    <div
      role="status"
      aria-live="polite"
      aria-label={label}
      data-slot="loading-indicator"
      data-size={size}
      data-tone={tone}
      className={cn('flex items-center justify-center', className)}
    >
      <CircleNotchIcon
        aria-hidden
        className={cn('motion-safe:animate-spin', indicatorSizes[size], tones[tone], iconClassName)}
      />
      <span className="sr-only">{label}</span>
    </div>
  )
}

/** For a wait that deserves words. */
export const LoadingLine = ({ label, className }: { label: string; className?: string }) => (
  <div className={cn('grid gap-1 text-muted-foreground text-sm', className)}>
    <div className="flex items-center gap-2">
      <LoadingIndicator label={label} />
      <span aria-hidden>{label}</span>
    </div>
    <SlowNote />
  </div>
)
