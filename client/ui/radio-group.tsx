import { RadioGroup as RadioGroupPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

export function RadioGroup({ className, ...props }: ComponentProps<typeof RadioGroupPrimitive.Root>) {
  return <RadioGroupPrimitive.Root className={cn('grid gap-selection-gap', className)} {...props} />
}
RadioGroup.displayName = 'RadioGroup'

export function RadioGroupItem({ className, ...props }: ComponentProps<typeof RadioGroupPrimitive.Item>) {
  return (
    <RadioGroupPrimitive.Item
      className={cn(
        'group peer selection-hit-area inline-flex size-selection-indicator shrink-0 touch-manipulation align-middle',
        'rounded-pill outline-none disabled:cursor-not-allowed',
        className,
      )}
      {...props}
    >
      <span
        className={cn(
          'relative z-1 flex size-full items-center justify-center rounded-[inherit] border border-primary bg-background',
          'outline-2 outline-transparent outline-offset-2 group-focus-visible:outline-ring group-disabled:opacity-50',
          'group-aria-invalid:border-destructive group-aria-invalid:outline-destructive/40',
        )}
      >
        <RadioGroupPrimitive.Indicator className="size-radio-dot rounded-pill bg-primary" />
      </span>
    </RadioGroupPrimitive.Item>
  )
}
RadioGroupItem.displayName = 'RadioGroupItem'
