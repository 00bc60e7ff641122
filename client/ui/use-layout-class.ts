import { useSyncExternalStore } from 'react'

/** Compact: a phone, however it is held, and a window as narrow as one. Regular: everything with room beside a menu. */
export type LayoutClass = 'compact' | 'regular'

interface Viewport {
  width: number
  height: number
  hasCoarsePointer: boolean
}

const REGULAR_MIN_SIDE = 600
const REGULAR_MIN_WIDTH = 768

export const layoutClassFor = ({ width, height, hasCoarsePointer }: Viewport): LayoutClass =>
  (hasCoarsePointer ? Math.min(width, height) >= REGULAR_MIN_SIDE : width >= REGULAR_MIN_WIDTH) ? 'regular' : 'compact'

export const hasCoarsePointer = (): boolean => window.matchMedia?.('(pointer: coarse)').matches ?? false

/** A keyboard takes half of the window's height, and would change the layout in the middle of a word: the screen's stays. */
export const readViewport = (): Viewport => ({
  width: window.innerWidth,
  height: Math.min(window.screen.width, window.screen.height) || window.innerHeight,
  hasCoarsePointer: hasCoarsePointer(),
})

const layoutClass = () => layoutClassFor(readViewport())

function subscribe(onChange: () => void) {
  const pointer = window.matchMedia?.('(pointer: coarse)')
  window.addEventListener('resize', onChange)
  window.addEventListener('orientationchange', onChange)
  pointer?.addEventListener('change', onChange)
  return () => {
    window.removeEventListener('resize', onChange)
    window.removeEventListener('orientationchange', onChange)
    pointer?.removeEventListener('change', onChange)
  }
}

/** What stands where. For the sizes of controls ask `useIsMobile`: a tablet has a finger's too. */
export const useLayoutClass = (): LayoutClass => useSyncExternalStore(subscribe, layoutClass)

const isSideways = () => layoutClass() === 'compact' && window.innerWidth >= REGULAR_MIN_WIDTH

/** A phone held sideways has width to spare and no height. */
export const useIsSideways = (): boolean => useSyncExternalStore(subscribe, isSideways)
