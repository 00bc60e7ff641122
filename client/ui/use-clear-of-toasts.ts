import { type RefObject, useLayoutEffect, useRef } from 'react'

/** Messages rise above what stands at the foot of the page: they would lie on its buttons. */
export function useClearOfToasts<E extends HTMLElement>(): RefObject<E | null> {
  const element = useRef<E>(null)
  useLayoutEffect(() => {
    const { current } = element
    if (!current) return
    const { style } = document.documentElement
    const observer = new ResizeObserver(() => style.setProperty('--below-toasts', `${current.offsetHeight}px`))
    observer.observe(current)
    return () => {
      observer.disconnect()
      style.removeProperty('--below-toasts')
    }
  }, [])
  return element
}
