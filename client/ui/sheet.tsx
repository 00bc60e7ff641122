import { cva, type VariantProps } from 'class-variance-authority'
import { Dialog as DialogPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { DialogDescription, DialogHeader, DialogTitle, PanelCloseButton, panelFooter } from './dialog.tsx'
import { keepFocus, useModalPanel } from './modal-panel.ts'
import { useClearOfToasts } from './use-clear-of-toasts.ts'

export const Sheet = DialogPrimitive.Root
export const SheetTrigger = DialogPrimitive.Trigger
export const SheetClose = DialogPrimitive.Close

const sheetVariants = cva(
  [
    'edge-panel fixed z-50 flex flex-col gap-sheet overflow-y-auto overscroll-contain bg-popover p-sheet',
    'text-popover-foreground shadow-overlay outline-none',
  ],
  {
    variants: {
      side: {
        top: 'inset-x-0 top-0 max-h-overlay-90 rounded-b-overlay border-b [--edge-y:-100%]',
        bottom: 'inset-x-0 bottom-0 max-h-overlay-90 rounded-t-overlay border-t [--edge-y:100%]',
        left: 'inset-y-0 left-0 w-3/4 border-r pt-safe-sheet-top pb-safe-sheet-bottom [--edge-x:-100%] sm:max-w-panel-small',
        right:
          'inset-y-0 right-0 w-3/4 border-l pt-safe-sheet-top pb-safe-sheet-bottom [--edge-x:100%] sm:max-w-panel-small',
      },
    },
    defaultVariants: { side: 'right' },
  },
)

export function SheetContent({
  side,
  className,
  children,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onEscapeKeyDown,
  onInteractOutside,
  ...props
}: ComponentProps<typeof DialogPrimitive.Content> & VariantProps<typeof sheetVariants>) {
  const behaviour = useModalPanel({ onOpenAutoFocus, onCloseAutoFocus, onEscapeKeyDown, onInteractOutside })
  return (
    <DialogPrimitive.Portal>
      <DialogPrimitive.Overlay className="overlay-scrim z-50" onMouseDown={keepFocus} />
      <DialogPrimitive.Content className={cn(sheetVariants({ side }), className)} {...props} {...behaviour}>
        {children}
        <PanelCloseButton />
      </DialogPrimitive.Content>
    </DialogPrimitive.Portal>
  )
}
SheetContent.displayName = 'SheetContent'

/* What stands in a sheet looks as it does in a dialog. */

export const SheetHeader = (props: ComponentProps<typeof DialogHeader>) => <DialogHeader {...props} />
SheetHeader.displayName = 'SheetHeader'

/** At the lower edge, wherever the text above it ends. */
export const SheetFooter = ({ className, ...props }: ComponentProps<'div'>) => (
  <div ref={useClearOfToasts<HTMLDivElement>()} className={cn(panelFooter, 'mt-auto', className)} {...props} />
)
SheetFooter.displayName = 'SheetFooter'

export const SheetTitle = (props: ComponentProps<typeof DialogTitle>) => <DialogTitle {...props} />
SheetTitle.displayName = 'SheetTitle'

export const SheetDescription = (props: ComponentProps<typeof DialogDescription>) => <DialogDescription {...props} />
SheetDescription.displayName = 'SheetDescription'
