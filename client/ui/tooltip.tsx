import { Tooltip as TooltipPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

export const TooltipProvider = TooltipPrimitive.Provider
export const Tooltip = TooltipPrimitive.Root
export const TooltipTrigger = TooltipPrimitive.Trigger

export function TooltipContent({
  className,
  sideOffset = 4,
  ...props
}: ComponentProps<typeof TooltipPrimitive.Content>) {
  return (
    <TooltipPrimitive.Content
      sideOffset={sideOffset}
      collisionPadding={8}
      className={cn(
        'floating-panel z-50 w-max max-w-72 rounded-tooltip border bg-popover px-tooltip-x py-tooltip-y text-left',
        'origin-(--radix-tooltip-content-transform-origin) font-normal text-popover-foreground text-sm shadow-md',
        className,
      )}
      {...props}
    />
  )
}
TooltipContent.displayName = 'TooltipContent'
