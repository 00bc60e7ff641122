import { Checkbox as CheckboxPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { useHeldFocus } from './use-held-focus.ts'

export function Checkbox({ className, ...props }: ComponentProps<typeof CheckboxPrimitive.Root>) {
  return (
    <CheckboxPrimitive.Root
      className={cn(
        'group peer selection-hit-area inline-flex size-selection-indicator shrink-0 touch-manipulation align-middle',
        'rounded-[0.25rem] outline-none disabled:cursor-not-allowed',
        className,
      )}
      {...useHeldFocus(props)}
    >
      {/* Drawn above the hit areas of neighbours, so that a press on a box always means this box. */}
      <span
        className={cn(
          'relative z-1 flex size-full items-center justify-center rounded-[inherit] border border-input bg-background',
          'text-primary-foreground transition-colors duration-micro group-disabled:opacity-50',
          'outline-2 outline-transparent outline-offset-2 group-focus-visible:outline-ring',
          'group-hover:border-primary group-data-[state=checked]:border-primary group-data-[state=checked]:bg-primary',
          'group-data-[state=indeterminate]:border-primary group-data-[state=indeterminate]:bg-primary',
          'group-aria-invalid:border-destructive group-aria-invalid:outline-destructive/40',
        )}
      >
        <CheckboxPrimitive.Indicator className="flex">
          <svg aria-hidden viewBox="0 0 12 12" className="size-3 fill-none stroke-2 stroke-current">
            <path d="m2.25 6.25 2.5 2.5 5-5.5" className="hidden group-data-[state=checked]:block" />
            <path d="M2.5 6h7" className="hidden group-data-[state=indeterminate]:block" />
          </svg>
        </CheckboxPrimitive.Indicator>
      </span>
    </CheckboxPrimitive.Root>
  )
}
Checkbox.displayName = 'Checkbox'
