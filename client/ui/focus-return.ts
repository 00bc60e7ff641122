import { useRef } from 'react'
import { isComposing } from './composing.ts'

interface PanelFocusHandlers {
  onOpenAutoFocus?: (event: Event) => void
  onCloseAutoFocus?: (event: Event) => void
  onEscapeKeyDown?: (event: KeyboardEvent) => void
}

/** A menu is gone by the time the panel that it opened closes, so its trigger stands in for the chosen item. */
function openerOf(element: Element | null) {
  const menuTrigger = element?.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  const opener = menuTrigger ? document.getElementById(menuTrigger) : element
  return opener instanceof HTMLElement && opener !== document.body ? opener : null
}

/**
 * Focus handling of modal panels: the focus goes back to whatever had it, also when the caller opens the panel
 * without a trigger, and Escape that ends the composition of a word doesn't close the panel.
 */
export function usePanelFocus(handlers: PanelFocusHandlers): Required<PanelFocusHandlers> {
  const opener = useRef<HTMLElement | null>(null)
  return {
    onOpenAutoFocus: (event) => {
      opener.current = openerOf(document.activeElement)
      handlers.onOpenAutoFocus?.(event)
    },
    onCloseAutoFocus: (event) => {
      handlers.onCloseAutoFocus?.(event)
      if (event.defaultPrevented || !opener.current?.isConnected) return
      event.preventDefault()
      opener.current.focus({ preventScroll: true })
    },
    onEscapeKeyDown: (event) => {
      if (isComposing(event)) event.preventDefault()
      else handlers.onEscapeKeyDown?.(event)
    },
  }
}
