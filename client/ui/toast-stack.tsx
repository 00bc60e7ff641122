import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { type ReactNode, useEffect } from 'react'
import { Toaster, toast } from 'sonner'
import { cn } from './cn.ts'
import { heard } from './heard.ts'
import type { ToastOptions } from './toaster.tsx'
import { useIsMobile } from './use-is-mobile.ts'

const icons = {
  default: undefined,
  success: <CheckCircleIcon weight="duotone" className="size-5 text-success" />,
  warning: <WarningIcon weight="duotone" className="size-5 text-warning" />,
  error: <WarningCircleIcon weight="duotone" className="size-5 text-destructive" />,
}

/** What went wrong stays until it is closed: not everybody reads or hears it within seconds. */
export const show = (title: ReactNode, { variant = 'default', cancelLabel, ...options }: ToastOptions) =>
  toast(title, {
    // Said again, it takes the place of the first.
    ...(variant === 'error' && { duration: Number.POSITIVE_INFINITY, ...(typeof title === 'string' && { id: title }) }),
    ...options,
    icon: icons[variant],
    cancel: cancelLabel ? { label: cancelLabel, onClick: () => undefined } : undefined,
  })

export const dismiss = (id: string) => toast.dismiss(id)

const part = {
  toast: cn(
    'flex w-full items-start gap-3 rounded-popover border bg-popover p-3.5 text-popover-foreground text-sm shadow-lg',
    'sm:w-(--width)',
    // Behind a shorter message, a longer one would show its last lines below it.
    'data-[expanded=false]:data-[front=false]:overflow-hidden data-[expanded=false]:data-[front=false]:*:opacity-0',
  ),
  icon: 'mt-px shrink-0',
  content: 'grid min-w-0 flex-1 gap-0.5 break-words pr-5',
  title: 'font-medium',
  description: 'whitespace-pre-line text-muted-foreground',
  actionButton: cn(
    'focus-ring -my-0.5 shrink-0 rounded-button bg-secondary px-2.5 py-1 font-medium text-secondary-foreground text-xs',
    'mr-5 hover:bg-secondary/70',
  ),
  cancelButton: cn(
    'focus-ring -my-0.5 shrink-0 rounded-button px-2.5 py-1 font-medium text-muted-foreground text-xs',
    'hover:bg-accent hover:text-foreground',
  ),
  closeButton: cn(
    'focus-ring absolute top-2.5 right-2.5 flex size-6 items-center justify-center rounded-button',
    'text-muted-foreground hover:bg-accent hover:text-foreground',
  ),
}

/** Below the header of a phone's page or panel, which holds the way back. */
const belowHeader = 'calc(var(--safe-area-inset-top) + 4rem)'

/**
 * Keeps clear of the buttons in a page’s header and at its foot (`useClearOfToasts`), and on phones of the action bar
 * and the keyboard. Messages that come before `onReady` find nobody to show them.
 */
export function ToastStack({ onReady }: { onReady: () => void }) {
  const isMobile = useIsMobile()
  useEffect(onReady, [onReady])
  return (
    <Toaster
      position={isMobile ? 'top-center' : 'bottom-right'}
      offset={{ top: belowHeader, bottom: 'calc(1.5rem + var(--below-toasts, 0px))' }}
      closeButton
      // An open dialog takes the pointer from the rest of the page, but messages can still be answered.
      style={{ fontFamily: 'inherit', pointerEvents: 'auto' }}
      containerAriaLabel="通知"
      mobileOffset={{ top: belowHeader, left: '0.75rem', right: '0.75rem' }}
      toastOptions={{ unstyled: true, classNames: part, closeButtonAriaLabel: heard('关闭', 'Close') }}
    />
  )
}
