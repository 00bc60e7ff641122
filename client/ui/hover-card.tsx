import { HoverCard as HoverCardPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

export const HoverCard = HoverCardPrimitive.Root
export const HoverCardTrigger = HoverCardPrimitive.Trigger

export function HoverCardContent({
  className,
  align = 'center',
  sideOffset = 4,
  ...props
}: ComponentProps<typeof HoverCardPrimitive.Content>) {
  return (
    <HoverCardPrimitive.Content
      align={align}
      sideOffset={sideOffset}
      collisionPadding={8}
      className={cn(
        'floating-panel z-50 w-hover-card max-w-[calc(100vw-1rem)] rounded-popover border bg-popover p-hover-card',
        'origin-(--radix-hover-card-content-transform-origin) text-popover-foreground text-sm shadow-lg outline-none',
        className,
      )}
      {...props}
    />
  )
}
HoverCardContent.displayName = 'HoverCardContent'
