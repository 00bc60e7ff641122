import { XIcon } from '@phosphor-icons/react/X'
import { Dialog as DialogPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { heard } from './heard.ts'
import { keepFocus, useModalPanel } from './modal-panel.ts'

export const Dialog = DialogPrimitive.Root
export const DialogTrigger = DialogPrimitive.Trigger
export const DialogClose = DialogPrimitive.Close

/** The cross at the top right of a panel. */
export function PanelCloseButton() {
  return (
    <DialogPrimitive.Close
      className={cn(
        'panel-close focus-ring absolute top-3 right-3 flex max-md:top-1 max-md:right-1 size-button-icon-small items-center justify-center',
        'rounded-button opacity-70 transition-opacity duration-micro hover:bg-accent hover:opacity-100',
      )}
    >
      <XIcon className="size-icon" />
      <span className="sr-only">{heard('关闭', 'Close')}</span>
    </DialogPrimitive.Close>
  )
}

export function DialogContent({
  className,
  children,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onEscapeKeyDown,
  onInteractOutside,
  ...props
}: ComponentProps<typeof DialogPrimitive.Content>) {
  const behaviour = useModalPanel({ onOpenAutoFocus, onCloseAutoFocus, onEscapeKeyDown, onInteractOutside })
  return (
    <DialogPrimitive.Portal>
      <DialogPrimitive.Overlay className="overlay-scrim z-50" onMouseDown={keepFocus} />
      <DialogPrimitive.Content
        className={cn(
          'modal-panel fixed top-1/2 left-1/2 z-50 grid max-h-overlay-90 w-[calc(100%-1.5rem)] max-w-panel-large',
          '-translate-x-1/2 -translate-y-1/2 gap-overlay overflow-y-auto overscroll-contain rounded-overlay border sm:scroll-pb-20',
          'bg-popover p-overlay text-popover-foreground shadow-overlay outline-none',
          className,
        )}
        {...props}
        {...behaviour}
      >
        {children}
        <PanelCloseButton />
      </DialogPrimitive.Content>
    </DialogPrimitive.Portal>
  )
}
DialogContent.displayName = 'DialogContent'

export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div className={cn('flex flex-col gap-1 text-center max-sm:px-8 sm:pr-8 sm:text-left', className)} {...props} />
  )
}
DialogHeader.displayName = 'DialogHeader'

export const panelFooter = 'flex flex-col-reverse gap-2 sm:flex-row sm:justify-end'

/** Stays in sight while a long dialog scrolls behind it. The fade shows only over what is cut. */
export function DialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      className={cn(
        panelFooter,
        'sm:sticky sm:-bottom-overlay sm:z-10 sm:-mx-overlay sm:-mb-overlay sm:bg-popover sm:px-overlay sm:pb-overlay',
        'before:pointer-events-none before:absolute before:inset-x-0 before:-top-5 before:h-5 max-sm:before:hidden',
        'before:bg-linear-to-t before:from-popover before:to-transparent',
        className,
      )}
      {...props}
    />
  )
}
DialogFooter.displayName = 'DialogFooter'

export function DialogTitle({ className, ...props }: ComponentProps<typeof DialogPrimitive.Title>) {
  return <DialogPrimitive.Title className={cn('font-semibold text-lg leading-snug', className)} {...props} />
}
DialogTitle.displayName = 'DialogTitle'

export function DialogDescription({ className, ...props }: ComponentProps<typeof DialogPrimitive.Description>) {
  return <DialogPrimitive.Description className={cn('text-muted-foreground text-sm', className)} {...props} />
}
DialogDescription.displayName = 'DialogDescription'
