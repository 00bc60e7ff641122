import { cva, type VariantProps } from 'class-variance-authority'
import { Progress as ProgressPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

const progressVariants = cva('relative w-full overflow-hidden rounded-pill bg-secondary', {
  variants: { size: { xs: 'h-progress-xs', sm: 'h-progress-sm', md: 'h-progress-md', lg: 'h-progress-lg' } },
  defaultVariants: { size: 'lg' },
})

export function Progress({
  className,
  size,
  value,
  ...props
}: ComponentProps<typeof ProgressPrimitive.Root> & VariantProps<typeof progressVariants>) {
  const clamped = typeof value === 'number' ? Math.min(Math.max(value, 0), 100) : value
  return (
    <ProgressPrimitive.Root className={cn(progressVariants({ size }), className)} value={clamped} {...props}>
      <ProgressPrimitive.Indicator
        className="size-full rounded-pill bg-primary transition-transform duration-standard ease-standard"
        style={{ transform: `translateX(-${100 - (clamped ?? 0)}%)` }}
      />
    </ProgressPrimitive.Root>
  )
}
Progress.displayName = 'Progress'
