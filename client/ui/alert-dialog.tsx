import { AlertDialog as AlertDialogPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { type ButtonProps, buttonVariants } from './button.tsx'
import { cn } from './cn.ts'
import { keepFocus, useModalPanel } from './modal-panel.ts'

export const AlertDialog = AlertDialogPrimitive.Root
export const AlertDialogTrigger = AlertDialogPrimitive.Trigger

export function AlertDialogContent({
  className,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onEscapeKeyDown,
  ...props
}: ComponentProps<typeof AlertDialogPrimitive.Content>) {
  const { onInteractOutside: _, ...behaviour } = useModalPanel({ onOpenAutoFocus, onCloseAutoFocus, onEscapeKeyDown })
  return (
    <AlertDialogPrimitive.Portal>
      <AlertDialogPrimitive.Overlay className="overlay-scrim z-50" onMouseDown={keepFocus} />
      <AlertDialogPrimitive.Content
        className={cn(
          'modal-panel fixed top-1/2 left-1/2 z-50 flex max-h-[calc(100dvh-1.5rem)] w-[calc(100%-1.5rem)]',
          'max-w-panel-large -translate-x-1/2 -translate-y-1/2 flex-col gap-overlay rounded-overlay border bg-popover',
          'p-overlay text-popover-foreground shadow-overlay outline-none',
          className,
        )}
        {...props}
        {...behaviour}
      />
    </AlertDialogPrimitive.Portal>
  )
}
AlertDialogContent.displayName = 'AlertDialogContent'

/** The keyboard scrolls only what can take the focus, and a short text shouldn't. */
const reachByKeyboard = (header: HTMLElement) => {
  if (header.scrollHeight > header.clientHeight) header.tabIndex = 0
  else header.removeAttribute('tabindex')
}

/** A long text scrolls here, so the buttons below stay in view. */
export function AlertDialogHeader({ className, ref, ...props }: ComponentProps<'div'>) {
  return (
    <div
      ref={(header) => {
        if (header) reachByKeyboard(header)
        if (typeof ref === 'function') return ref(header)
        if (ref) ref.current = header
      }}
      className={cn(
        'focus-ring flex min-h-0 flex-col gap-2 overflow-y-auto overscroll-contain rounded-skeleton text-center sm:text-left',
        className,
      )}
      {...props}
    />
  )
}
AlertDialogHeader.displayName = 'AlertDialogHeader'

export function AlertDialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div className={cn('flex shrink-0 flex-col-reverse sm:flex-row sm:justify-end sm:gap-2', className)} {...props} />
  )
}
AlertDialogFooter.displayName = 'AlertDialogFooter'

export function AlertDialogTitle({ className, ...props }: ComponentProps<typeof AlertDialogPrimitive.Title>) {
  return <AlertDialogPrimitive.Title className={cn('font-semibold text-lg leading-snug', className)} {...props} />
}
AlertDialogTitle.displayName = 'AlertDialogTitle'

export function AlertDialogDescription({
  className,
  ...props
}: ComponentProps<typeof AlertDialogPrimitive.Description>) {
  return <AlertDialogPrimitive.Description className={cn('text-muted-foreground text-sm', className)} {...props} />
}
AlertDialogDescription.displayName = 'AlertDialogDescription'

export function AlertDialogAction({
  variant,
  className,
  ...props
}: ComponentProps<typeof AlertDialogPrimitive.Action> & Pick<ButtonProps, 'variant'>) {
  return <AlertDialogPrimitive.Action className={cn(buttonVariants({ variant }), className)} {...props} />
}
AlertDialogAction.displayName = 'AlertDialogAction'

export function AlertDialogCancel({ className, ...props }: ComponentProps<typeof AlertDialogPrimitive.Cancel>) {
  return (
    <AlertDialogPrimitive.Cancel
      className={cn(buttonVariants({ variant: 'outline' }), 'mt-2 sm:mt-0', className)}
      {...props}
    />
  )
}
AlertDialogCancel.displayName = 'AlertDialogCancel'
