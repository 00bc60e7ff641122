import { useVirtualizer } from '@tanstack/react-virtual'
import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  for (let parent = element?.parentElement ?? null; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent
  }
  return null
}

interface VirtualRows<Body extends HTMLElement> {
  /** The element that holds the rows. */
  body: RefObject<Body | null>
  /** The rows to draw, by their place in the list. */
  shown: number[]
  /** Room for the rows before and after those, in pixels. */
  before: number
  after: number
}

/** Draws only the rows of a long list that are in view, while the page around it scrolls. */
export function useVirtualRows<Body extends HTMLElement>(count: number, rowHeight: number): VirtualRows<Body> {
  const body = useRef<Body>(null)
  const [scrollMargin, setScrollMargin] = useState(0)
  const virtualizer = useVirtualizer({
    count,
    estimateSize: () => rowHeight,
    getScrollElement: () => scrollerOf(body.current),
    initialRect: { width: 0, height: 1000 },
    overscan: 12,
    scrollMargin,
  })
  // What stands above the list may grow or shrink with every drawing.
  useLayoutEffect(() => {
    const scroller = scrollerOf(body.current)
    if (!body.current || !scroller) return
    const top = body.current.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop
    setScrollMargin(Math.round(top))
  })
  const items = virtualizer.getVirtualItems()
  const [first, last] = [items[0], items.at(-1)]
  return {
    body,
    shown: items.map(({ index }) => index),
    before: first ? first.start - scrollMargin : 0,
    after: last ? virtualizer.getTotalSize() - (last.end - scrollMargin) : 0,
  }
}
