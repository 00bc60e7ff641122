import { useEffect, useLayoutEffect } from 'react'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { hasCoarsePointer, useIsSideways, useLayoutClass } from '#client/ui/use-layout-class.ts'

export type Frame = 'desktop' | 'tablet' | 'phone'

/** The height that the window has without a keyboard, at least. */
function heightOfScreen(): number {
  const sides = [window.screen.width, window.screen.height].toSorted((one, other) => one - other)
  const [short = 0, long = 0] = sides
  return window.innerWidth > short ? short : long
}

const largestShare = 0.7

/** A browser's own bars take less of the height. */
const isKeyboardOpen = () =>
  hasCoarsePointer() &&
  document.activeElement?.matches('input, textarea, [contenteditable=true]') === true &&
  (window.visualViewport?.height ?? window.innerHeight) < heightOfScreen() * largestShare

/** What floats leaves while there is hardly room for the page. */
function useKeyboardMark() {
  useEffect(() => {
    const mark = () => document.documentElement.toggleAttribute('data-keyboard', isKeyboardOpen())
    const viewport: EventTarget = window.visualViewport ?? window
    viewport.addEventListener('resize', mark)
    document.addEventListener('focusin', mark)
    document.addEventListener('focusout', mark)
    return () => {
      viewport.removeEventListener('resize', mark)
      document.removeEventListener('focusin', mark)
      document.removeEventListener('focusout', mark)
      document.documentElement.removeAttribute('data-keyboard')
    }
  }, [])
}

/** What stands around the pages; styles ask for it by `phone:` and `sideways:`. */
export function useFrame(): Frame {
  const isPhone = useLayoutClass() === 'compact'
  const isMobile = useIsMobile()
  const isSideways = useIsSideways()
  const frame = isPhone ? 'phone' : isMobile ? 'tablet' : 'desktop'
  useKeyboardMark()
  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    dataset.layout = isSideways ? 'phone sideways' : frame
    return () => {
      delete dataset.layout
    }
  }, [frame, isSideways])
  return frame
}
