import { useSyncExternalStore } from 'react'

/**
 * Narrow screens, and devices whose main pointer is a finger: a phone held sideways keeps its layout, and with it
 * what was typed. `theme.css` switches the sizes of controls by the same question.
 */
const phone = '(width < 48rem), (pointer: coarse)'

function subscribe(onChange: () => void) {
  const query = window.matchMedia?.(phone)
  query?.addEventListener('change', onChange)
  return () => query?.removeEventListener('change', onChange)
}

/** For what isn't drawn; components ask `useIsMobile`. */
export const isMobile = (): boolean => globalThis.window?.matchMedia?.(phone).matches ?? false

export const useIsMobile = () => useSyncExternalStore(subscribe, isMobile)
