import { type ComponentProps, createContext, use } from 'react'
import { useElementWidth } from './use-element-width.ts'
import { useIsMobile } from './use-is-mobile.ts'

/** Below it a table would lose its amounts over the edge. */
const tableWidth = 680

const NarrowPlace = createContext(false)

/** Where pages stand. It may be narrow in a wide window: sidebar and assistant take their part of it. */
export function PagePlace(props: ComponentProps<'div'>) {
  const { element, width } = useElementWidth<HTMLDivElement>()
  return (
    <NarrowPlace value={width > 0 && width < tableWidth}>
      <div ref={element} {...props} />
    </NarrowPlace>
  )
}

/** Whether lists stand as cards: on phones, and beside whatever leaves a page no more room than a phone's. */
export function useHasCards(): boolean {
  const isNarrow = use(NarrowPlace)
  return useIsMobile() || isNarrow
}
