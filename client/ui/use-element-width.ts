import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

/** For what can't be settled by styles, such as the height of rows that aren't drawn. */
export function useElementWidth<E extends HTMLElement>(): { element: RefObject<E | null>; width: number } {
  const element = useRef<E>(null)
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    const { current } = element
    if (!current) return
    setWidth(current.clientWidth)
    const observer = new ResizeObserver(() => setWidth(current.clientWidth))
    observer.observe(current)
    return () => observer.disconnect()
  }, [])
  return { element, width }
}
