import { type RefObject, useLayoutEffect, useRef } from 'react'

/** Of a panel and the page below it, the panel came last and counts. */
const feet: HTMLElement[] = []

function makeRoom(): void {
  const { style } = document.documentElement
  const foot = feet.at(-1)
  if (foot) style.setProperty('--below-toasts', `${foot.offsetHeight}px`)
  else style.removeProperty('--below-toasts')
}

/** Messages rise above what stands at the foot of a page or panel: they would lie on its buttons. */
export function useClearOfToasts<E extends HTMLElement>(): RefObject<E | null> {
  const element = useRef<E>(null)
  useLayoutEffect(() => {
    const { current } = element
    if (!current) return
    feet.push(current)
    const observer = new ResizeObserver(makeRoom)
    observer.observe(current)
    return () => {
      observer.disconnect()
      feet.splice(feet.indexOf(current), 1)
      makeRoom()
    }
  }, [])
  return element
}
