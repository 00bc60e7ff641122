import type { ComponentProps, ReactNode } from 'react'
import { Drawer as DrawerPrimitive } from 'vaul'
import { cn } from './cn.ts'
import { heard } from './heard.ts'
import { useModalPanel } from './modal-panel.ts'
import { useIsMobile } from './use-is-mobile.ts'

/**
 * A panel that rises from the bottom edge; the page behind shrinks if its root has `data-vaul-drawer-wrapper`.
 * A finger drags it away anywhere, a mouse only by its handle, because it selects text everywhere else.
 */
export function Drawer({ shouldScaleBackground = true, ...props }: ComponentProps<typeof DrawerPrimitive.Root>) {
  const isMobile = useIsMobile()
  return (
    <DrawerPrimitive.Root
      data-slot="drawer"
      shouldScaleBackground={shouldScaleBackground}
      handleOnly={!isMobile}
      {...props}
    />
  )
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
        onOpenAutoFocus={(event) => {
          behaviour.onOpenAutoFocus(event)
          // The panel itself: a field would bring up a phone's keyboard, a button would answer to the next Enter.
          if (!event.defaultPrevented && event.target instanceof HTMLElement) event.target.focus()
        }}
      >
        <DrawerPrimitive.Handle data-slot="drawer-handle" className="mt-drawer-handle-top shrink-0" />
        {children}
        {/* Fingers drag it away, and a press beside it closes it: neither is there for whoever listens on a phone. */}
        <DrawerPrimitive.Close className="focus-ring sr-only focus:not-sr-only focus:absolute focus:top-2 focus:right-2 focus:rounded-button focus:bg-popover focus:px-3 focus:py-1 focus:text-sm">
          {heard('关闭', 'Close')}
        </DrawerPrimitive.Close>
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

interface PeekDrawerProps {
  /** Heard, not seen: what it shows has a heading of its own. */
  title: string
  onClose: () => void
  children: ReactNode
}

/** Something to read over the page on which it was found. */
export const PeekDrawer = ({ title, onClose, children }: PeekDrawerProps) => (
  <Drawer open onOpenChange={(open) => !open && onClose()}>
    <DrawerContent aria-describedby={undefined}>
      <DrawerHeader className="sr-only">
        <DrawerTitle>{title}</DrawerTitle>
      </DrawerHeader>
      <div data-vaul-no-drag className="overflow-y-auto overscroll-contain px-drawer-content pt-4 pb-8">
        <div className="mx-auto max-w-5xl">{children}</div>
      </div>
    </DrawerContent>
  </Drawer>
)
