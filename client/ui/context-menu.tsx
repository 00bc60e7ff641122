import { ContextMenu as MenuPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { insetRow, menuPanel, menuRow } from './menu-styles.ts'

export const ContextMenu = MenuPrimitive.Root
export const ContextMenuTrigger = MenuPrimitive.Trigger

export function ContextMenuContent({ className, ...props }: ComponentProps<typeof MenuPrimitive.Content>) {
  return (
    <MenuPrimitive.Portal>
      <MenuPrimitive.Content
        collisionPadding={8}
        className={cn(
          menuPanel,
          'max-h-(--radix-context-menu-content-available-height) overflow-y-auto overflow-x-hidden',
          'origin-(--radix-context-menu-content-transform-origin)',
          className,
        )}
        {...props}
      />
    </MenuPrimitive.Portal>
  )
}
ContextMenuContent.displayName = 'ContextMenuContent'

export function ContextMenuItem({
  className,
  inset,
  ...props
}: ComponentProps<typeof MenuPrimitive.Item> & { inset?: boolean }) {
  return <MenuPrimitive.Item className={cn(menuRow, inset && insetRow, className)} {...props} />
}
ContextMenuItem.displayName = 'ContextMenuItem'
