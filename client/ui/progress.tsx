import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

const progressVariants = cva('relative w-full overflow-hidden rounded-pill bg-secondary forced-color-adjust-none', {
  variants: { size: { xs: 'h-progress-xs', sm: 'h-progress-sm', md: 'h-progress-md', lg: 'h-progress-lg' } },
  defaultVariants: { size: 'lg' },
})

interface ProgressProps extends ComponentProps<'div'>, VariantProps<typeof progressVariants> {
  /** In percent. */
  value: number
}

export function Progress({ className, size, value, ...props }: ProgressProps) {
  const clamped = Math.min(Math.max(value, 0), 100)
  return (
    <div
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={clamped}
      className={cn(progressVariants({ size }), className)}
      {...props}
    >
      <div
        className="size-full rounded-pill bg-primary transition-transform duration-standard ease-standard"
        style={{ transform: `translateX(-${100 - clamped}%)` }}
      />
    </div>
  )
}
Progress.displayName = 'Progress'
