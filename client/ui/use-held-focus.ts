import { type ComponentProps, type FocusEvent, type MouseEvent, useState } from 'react'

type ButtonProps = Pick<ComponentProps<'button'>, 'disabled' | 'onFocus' | 'onBlur' | 'onClick' | 'onKeyDown'>

export const swallow = (event: MouseEvent) => {
  event.preventDefault()
  event.stopPropagation()
}

/**
 * A button that goes off under somebody's hand, mostly because it is sending, keeps the focus, which would otherwise
 * fall to the top of the page: it says that it is off, and lets no press through.
 */
export function useHeldFocus<Props extends ButtonProps>(props: Props) {
  const [hasFocus, setHasFocus] = useState(false)
  const { disabled, onFocus, onBlur } = props
  const watched = {
    ...props,
    onFocus: (event: FocusEvent<HTMLButtonElement>) => {
      setHasFocus(true)
      onFocus?.(event)
    },
    onBlur: (event: FocusEvent<HTMLButtonElement>) => {
      setHasFocus(false)
      onBlur?.(event)
    },
  }
  if (!disabled || !hasFocus) return watched
  return { ...watched, disabled: false, 'aria-disabled': true, onClick: swallow, onKeyDown: undefined }
}
