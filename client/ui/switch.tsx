import { Switch as SwitchPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { useHeldFocus } from './use-held-focus.ts'

export function Switch({ className, ...props }: ComponentProps<typeof SwitchPrimitive.Root>) {
  return (
    <SwitchPrimitive.Root
      className={cn(
        'group peer selection-hit-area inline-flex h-switch-track w-switch-track shrink-0 touch-manipulation align-middle',
        'rounded-pill outline-none disabled:cursor-not-allowed',
        className,
      )}
      {...useHeldFocus(props)}
    >
      <span
        className={cn(
          'relative z-1 flex size-full items-center rounded-[inherit] border-switch border-transparent bg-input',
          'transition-colors duration-standard group-disabled:opacity-50 group-data-[state=checked]:bg-primary',
          'outline-2 outline-transparent outline-offset-2 group-focus-visible:outline-ring',
          'group-aria-invalid:outline-destructive',
        )}
      >
        <SwitchPrimitive.Thumb
          className={cn(
            'size-switch-thumb rounded-pill bg-background shadow-sm transition-transform duration-standard ease-standard',
            'data-[state=checked]:translate-x-switch-thumb',
          )}
        />
      </span>
    </SwitchPrimitive.Root>
  )
}
Switch.displayName = 'Switch'
