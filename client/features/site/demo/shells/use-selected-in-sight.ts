import { useLayoutEffect, useRef } from 'react'

/** Scrolls a strip or list to its selected button. Not by `scrollIntoView`, which would move the visitor's page as well. */
export function useSelectedInSight<Box extends HTMLElement>(selectedId: string) {
  const box = useRef<Box>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs for each new selection
  useLayoutEffect(() => {
    const selected = box.current?.querySelector<HTMLElement>('[aria-pressed=true]')
    if (!box.current || !selected) return
    const [around, inner] = [box.current.getBoundingClientRect(), selected.getBoundingClientRect()]
    const room = 24
    box.current.scrollLeft += Math.max(inner.right + room - around.right, 0) + Math.min(inner.left - around.left, 0)
    box.current.scrollTop += Math.max(inner.bottom + room - around.bottom, 0) + Math.min(inner.top - around.top, 0)
  }, [selectedId])
  return box
}
