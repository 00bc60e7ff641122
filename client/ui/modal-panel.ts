import { type MouseEvent, useRef } from 'react'
import { isComposing } from './composing.ts'

interface ModalPanelHandlers {
  onOpenAutoFocus?: (event: Event) => void
  onCloseAutoFocus?: (event: Event) => void
  onEscapeKeyDown?: (event: KeyboardEvent) => void
  onInteractOutside?: (event: OutsideEvent) => void
}

type OutsideEvent = CustomEvent<{ originalEvent: PointerEvent | FocusEvent }>

const isOnToast = ({ target }: Event) => target instanceof Element && target.closest('[data-sonner-toaster]') !== null

let pressed: HTMLElement | null = null
document.addEventListener(
  'click',
  ({ target }) => {
    pressed = target instanceof Element ? target.closest('button') : null
  },
  true,
)

/** A button that waits for an answer is disabled, so it has lost the focus when the answer opens a panel. */
const focused = () => (document.activeElement === document.body ? pressed : document.activeElement)

/** A menu is gone by the time the panel that it opened closes, so its trigger stands in for the chosen item. */
function openerOf(element: Element | null) {
  const menuTrigger = element?.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  const opener = menuTrigger ? document.getElementById(menuTrigger) : element
  return opener instanceof HTMLElement && opener !== document.body ? opener : null
}

/** For the surface around a panel: a press there may lead to a question, and the focus has to come back from it. */
export const keepFocus = (event: MouseEvent) => event.preventDefault()

/** A page that goes to the background takes its open panels along, and brings them back. */
const leavesWithItsPage = ({ target }: Event) =>
  target instanceof HTMLElement && target.isConnected && target.dataset.state === 'open'

/** A panel begins with its first control, unless another one is marked with `data-autofocus`. */
function focusMarked(event: Event) {
  const panel = event.currentTarget
  const field = panel instanceof HTMLElement && panel.querySelector<HTMLElement>('[data-autofocus]')
  if (!field) return
  event.preventDefault()
  field.focus()
}

/**
 * What all modal panels do alike: the focus goes back to whatever had it, also when the caller opens the panel without
 * a trigger; Escape that ends the composition of a word doesn't close the panel, and neither does a press on a toast.
 */
export function useModalPanel(handlers: ModalPanelHandlers): Required<ModalPanelHandlers> {
  const opener = useRef<HTMLElement | null>(null)
  return {
    onOpenAutoFocus: (event) => {
      opener.current ??= openerOf(focused())
      handlers.onOpenAutoFocus?.(event)
      if (!event.defaultPrevented) focusMarked(event)
    },
    onCloseAutoFocus: (event) => {
      if (leavesWithItsPage(event)) return event.preventDefault()
      const target = opener.current
      opener.current = null
      handlers.onCloseAutoFocus?.(event)
      if (event.defaultPrevented || !target?.isConnected) return
      event.preventDefault()
      target.focus({ preventScroll: true })
    },
    onEscapeKeyDown: (event) => {
      if (isComposing(event)) event.preventDefault()
      else handlers.onEscapeKeyDown?.(event)
    },
    onInteractOutside: (event) => {
      if (isOnToast(event.detail.originalEvent)) event.preventDefault()
      else handlers.onInteractOutside?.(event)
    },
  }
}
