import type { ComponentProps } from 'react'
import { Drawer as DrawerPrimitive } from 'vaul'
import { cn } from './cn.ts'
import { useModalPanel } from './modal-panel.ts'

/** A panel that rises from the bottom edge; the page behind shrinks if its root has `data-vaul-drawer-wrapper`. */
export function Drawer({ shouldScaleBackground = true, ...props }: ComponentProps<typeof DrawerPrimitive.Root>) {
  return <DrawerPrimitive.Root data-slot="drawer" shouldScaleBackground={shouldScaleBackground} {...props} />
}
Drawer.displayName = 'Drawer'

export function DrawerContent({
  className,
  children,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onEscapeKeyDown,
  onInteractOutside,
  ...props
}: ComponentProps<typeof DrawerPrimitive.Content>) {
  const behaviour = useModalPanel({ onOpenAutoFocus, onCloseAutoFocus, onEscapeKeyDown, onInteractOutside })
  return (
    <DrawerPrimitive.Portal>
      <DrawerPrimitive.Overlay data-slot="drawer-overlay" className="fixed inset-0 z-50 bg-scrim" />
      <DrawerPrimitive.Content
        data-slot="drawer-content"
        className={cn(
          'fixed inset-x-0 bottom-0 z-50 flex max-h-[calc(100dvh-var(--spacing-drawer-content-top-offset))] flex-col',
          'rounded-t-overlay border-t bg-popover text-popover-foreground shadow-overlay outline-none',
          className,
        )}
        {...props}
        {...behaviour}
      >
        <div
          data-slot="drawer-handle"
          className="mx-auto mt-drawer-handle-top h-drawer-handle w-drawer-handle shrink-0 rounded-pill bg-input/60"
        />
        {children}
      </DrawerPrimitive.Content>
    </DrawerPrimitive.Portal>
  )
}
DrawerContent.displayName = 'DrawerContent'

export function DrawerHeader({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="drawer-header"
      className={cn('grid gap-1 p-drawer-content text-center sm:text-left', className)}
      {...props}
    />
  )
}
DrawerHeader.displayName = 'DrawerHeader'

export function DrawerTitle({ className, ...props }: ComponentProps<typeof DrawerPrimitive.Title>) {
  return (
    <DrawerPrimitive.Title
      data-slot="drawer-title"
      className={cn('font-semibold text-lg leading-snug tracking-tight', className)}
      {...props}
    />
  )
}
DrawerTitle.displayName = 'DrawerTitle'
