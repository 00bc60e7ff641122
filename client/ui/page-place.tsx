import { type ComponentProps, createContext, use } from 'react'
import { useElementWidth } from './use-element-width.ts'
import { useLayoutClass } from './use-layout-class.ts'

/** Below it a table would lose its amounts over the edge. */
const tableWidth = 680

/** A list and its open record need as much. */
const SPLIT_CONTENT_MIN_WIDTH = 630

const PlaceWidth = createContext(0)

/** Where pages stand. It may be narrow in a wide window: sidebar and assistant take their part of it. */
export function PagePlace(props: ComponentProps<'div'>) {
  const { element, width } = useElementWidth<HTMLDivElement>()
  return (
    <PlaceWidth value={width}>
      <div ref={element} {...props} />
    </PlaceWidth>
  )
}

/** Whether lists stand as cards: on phones, and beside whatever leaves a page no more room than a phone's. */
export function useHasCards(): boolean {
  const width = use(PlaceWidth)
  const isNarrow = width > 0 && width < tableWidth
  return useLayoutClass() === 'compact' || isNarrow
}

/** Whether an open record has room beside its list, as on a tablet that is held sideways. */
export function useSplitViewAvailable(): boolean {
  const width = use(PlaceWidth)
  return useLayoutClass() === 'regular' && width >= SPLIT_CONTENT_MIN_WIDTH
}
