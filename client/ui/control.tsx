import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { ignoreKeysWhileComposing } from './composing.ts'
import { useHeldFocus } from './use-held-focus.ts'

/*
 * Plain native controls for screens that draw a control themselves: no look of their own, but the kit's focus ring,
 * touch sizes and disabled state.
 */
const bare = [
  'focus-ring max-w-full touch-manipulation transition duration-press ease-standard',
  'disabled:cursor-not-allowed disabled:opacity-50 aria-disabled:cursor-not-allowed aria-disabled:opacity-50',
]
const field = 'text-foreground placeholder:text-muted-foreground'

export function ControlButton({ className, ...props }: ComponentProps<'button'>) {
  return (
    <button
      data-design-system-control="button"
      className={cn(
        bare,
        'min-h-control-touch-floor min-w-control-touch-floor text-inherit motion-safe:active:scale-98',
        className,
      )}
      {...useHeldFocus(props)}
    />
  )
}
ControlButton.displayName = 'ControlButton'

export function ControlInput({ className, type, onKeyDown, ...props }: ComponentProps<'input'>) {
  const isBox = type === 'checkbox' || type === 'radio'
  return (
    <input
      data-design-system-control="input"
      type={type}
      className={cn(bare, field, !isBox && 'min-h-control-touch-floor', className)}
      onKeyDown={ignoreKeysWhileComposing(onKeyDown)}
      {...props}
    />
  )
}
ControlInput.displayName = 'ControlInput'

export function ControlSelect({ className, ...props }: ComponentProps<'select'>) {
  return (
    <select
      data-design-system-control="select"
      className={cn(bare, field, 'min-h-control-touch-floor', className)}
      {...props}
    />
  )
}
ControlSelect.displayName = 'ControlSelect'

export function ControlTextarea({ className, onKeyDown, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-design-system-control="textarea"
      className={cn(bare, field, 'min-h-control-touch-floor', className)}
      onKeyDown={ignoreKeysWhileComposing(onKeyDown)}
      {...props}
    />
  )
}
ControlTextarea.displayName = 'ControlTextarea'
