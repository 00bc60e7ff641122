import { useLayoutEffect, useRef, useState } from 'react'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useHeaderActions } from '../header/header-actions.tsx'

/** With less than this beside the assistant, the page needs the sidebar's room more than the sidebar does. */
const leastRoom = 960

/**
 * Folds the sidebar to its icons while there is little room. What people have chosen stays their choice: it comes back
 * with the room, and whoever unfolds the sidebar before that has it open.
 */
export function useFoldingSidebar() {
  const { appSidebarOpen, setAppSidebarOpen } = useHeaderActions()
  const isMobile = useIsMobile()
  const assistant = useRef<HTMLDivElement>(null)
  const [isShort, setShort] = useState(false)
  const [isUnfolded, setUnfolded] = useState(false)
  useLayoutEffect(() => {
    const { current } = assistant
    if (!current) return
    const measure = () => setShort(window.innerWidth - current.offsetWidth < leastRoom)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(current)
    observer.observe(document.documentElement)
    return () => observer.disconnect()
  }, [])
  const isTight = isShort && !isMobile
  if (isUnfolded && !isTight) setUnfolded(false)
  const onOpenChange = (open: boolean) => {
    if (isTight) setUnfolded(open)
    if (open || !isTight) setAppSidebarOpen(open)
  }
  return { assistant, open: appSidebarOpen && (isUnfolded || !isTight), onOpenChange }
}
