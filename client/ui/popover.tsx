import { Popover as PopoverPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { isComposing } from './composing.ts'

export const Popover = PopoverPrimitive.Root
export const PopoverTrigger = PopoverPrimitive.Trigger

export function PopoverContent({
  className,
  align = 'center',
  sideOffset = 4,
  onEscapeKeyDown,
  ...props
}: ComponentProps<typeof PopoverPrimitive.Content>) {
  return (
    <PopoverPrimitive.Portal>
      <PopoverPrimitive.Content
        align={align}
        sideOffset={sideOffset}
        collisionPadding={8}
        className={cn(
          'floating-panel z-50 w-popover max-w-[calc(100vw-1rem)] rounded-popover border bg-popover p-popover',
          'origin-(--radix-popover-content-transform-origin) text-popover-foreground shadow-lg outline-none',
          className,
        )}
        onEscapeKeyDown={(event) => {
          if (isComposing(event)) event.preventDefault()
          else onEscapeKeyDown?.(event)
        }}
        {...props}
      />
    </PopoverPrimitive.Portal>
  )
}
PopoverContent.displayName = 'PopoverContent'
