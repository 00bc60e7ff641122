import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import type { ReactNode } from 'react'
import { Toaster as Stack, toast as show } from 'sonner'
import { cn } from './cn.ts'
import { useIsMobile } from './use-is-mobile.ts'

export interface ToastOptions {
  description?: ReactNode
  variant?: 'default' | 'success' | 'warning' | 'error'
  /** In milliseconds; `Infinity` keeps the message until it is closed. */
  duration?: number
  action?: { label: string; onClick: () => void }
  /** A second button, which only closes the message. */
  cancelLabel?: string
  /** A toast with the id of one on the screen takes its place. */
  id?: string
}

const icons = {
  default: undefined,
  success: <CheckCircleIcon weight="duotone" className="size-5 text-success" />,
  warning: <WarningIcon weight="duotone" className="size-5 text-warning" />,
  error: <WarningCircleIcon weight="duotone" className="size-5 text-destructive" />,
}

/** Shows a short message: `toast('已保存')`, `toast('保存失败', { description, variant: 'error' })`. */
export const toast = (title: ReactNode, { variant = 'default', cancelLabel, ...options }: ToastOptions = {}) =>
  show(title, {
    ...options,
    icon: icons[variant],
    cancel: cancelLabel ? { label: cancelLabel, onClick: () => undefined } : undefined,
  })

export const dismissToast = (id: string | number) => show.dismiss(id)

const part = {
  toast: cn(
    'flex w-full items-start gap-3 rounded-popover border bg-popover p-3.5 text-popover-foreground text-sm shadow-lg',
    'sm:w-(--width)',
  ),
  icon: 'mt-px shrink-0',
  content: 'grid min-w-0 flex-1 gap-0.5 break-words pr-5',
  title: 'font-medium',
  description: 'text-muted-foreground',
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

/**
 * The one stack of messages on the screen; the root component mounts it once. It keeps clear of the buttons in a
 * page's header, and on phones of the action bar and the keyboard.
 */
export function Toaster() {
  const isMobile = useIsMobile()
  return (
    <Stack
      position={isMobile ? 'top-center' : 'bottom-right'}
      closeButton
      // An open dialog takes the pointer from the rest of the page, but messages can still be answered.
      style={{ fontFamily: 'inherit', pointerEvents: 'auto' }}
      containerAriaLabel="通知"
      mobileOffset={{ top: 'calc(env(safe-area-inset-top, 0px) + 0.75rem)', left: '0.75rem', right: '0.75rem' }}
      toastOptions={{ unstyled: true, classNames: part, closeButtonAriaLabel: '关闭' }}
    />
  )
}
