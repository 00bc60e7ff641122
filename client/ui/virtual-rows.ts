import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  for (let parent = element?.parentElement ?? null; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent
  }
  return null
}

/** For rows whose height follows the size of the letters. */
export const pixelsOf = (rem: number): number =>
  rem * (Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16)

/** Drawn beyond both edges, so that a quick turn of the wheel meets no blank. */
const spare = 12
/** In pixels, while nothing has been measured. */
const usualHeight = 1000

interface VirtualRows<Body extends HTMLElement> {
  /** The element that holds the rows. */
  body: RefObject<Body | null>
  /** The rows to draw, by their place in the list. */
  shown: number[]
  /** Room for the rows before and after those, in pixels. */
  before: number
  after: number
}

/** Draws only the rows of a long list that are in view, while the page around it scrolls. All are of one height. */
export function useVirtualRows<Body extends HTMLElement>(count: number, rowHeight: number): VirtualRows<Body> {
  const body = useRef<Body>(null)
  const [top, setTop] = useState(0)
  const [height, setHeight] = useState(usualHeight)
  const measure = () => {
    const scroller = scrollerOf(body.current)
    // A page in a hidden tab keeps what it showed.
    if (!body.current || !scroller?.clientHeight) return
    const passed = scroller.getBoundingClientRect().top - body.current.getBoundingClientRect().top
    // By whole rows: less than one changes nothing.
    setTop(Math.floor(passed / rowHeight))
    setHeight(scroller.clientHeight)
  }
  // What stands above the list may grow or shrink with every drawing.
  useLayoutEffect(measure)
  const follow = useEffectEvent(measure)
  useEffect(() => {
    const onScroll = () => flushSync(() => follow())
    const observer = new ResizeObserver(() => follow())
    const scroller = scrollerOf(body.current)
    if (scroller) observer.observe(scroller)
    // Scrolling doesn't bubble; and which element scrolls may change with the room that a table has.
    document.addEventListener('scroll', onScroll, { capture: true, passive: true })
    return () => {
      observer.disconnect()
      document.removeEventListener('scroll', onScroll, { capture: true })
    }
  }, [])

  const end = Math.min(count, Math.max(0, top + Math.ceil(height / rowHeight) + 1 + spare))
  const first = Math.max(0, Math.min(top, end) - spare)
  return {
    body,
    shown: Array.from({ length: end - first }, (_, index) => first + index),
    before: first * rowHeight,
    after: (count - end) * rowHeight,
  }
}
