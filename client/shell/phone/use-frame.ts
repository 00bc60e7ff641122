import { useLayoutEffect } from 'react'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useIsSideways, useLayoutClass } from '#client/ui/use-layout-class.ts'

export type Frame = 'desktop' | 'tablet' | 'phone'

/** What stands around the pages; styles ask for it by `phone:` and `sideways:`. */
export function useFrame(): Frame {
  const isPhone = useLayoutClass() === 'compact'
  const isMobile = useIsMobile()
  const isSideways = useIsSideways()
  const frame = isPhone ? 'phone' : isMobile ? 'tablet' : 'desktop'
  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    dataset.layout = isSideways ? 'phone sideways' : frame
    return () => {
      delete dataset.layout
    }
  }, [frame, isSideways])
  return frame
}
