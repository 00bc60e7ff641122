import { useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { giveFocus } from '#client/ui/give-focus.ts'

/** Where a page puts the focus itself, such as its first field or a dialog that opens with it. */
const taken = '[data-agent-page-surface=active], :is([role=dialog], [role=alertdialog])[data-state=open]'

/** Whoever listens, or works by keyboard, is led to the heading of a page that has just been opened. */
export function useHeardPage(pathname: string, places = taken) {
  const heading = useRef<HTMLHeadingElement>(null)
  const shown = useRef<string>(undefined)
  // Whoever loads a page begins at its top.
  const { key } = useLocation()
  const [isLoaded] = useState(key === 'default')
  useEffect(() => {
    const before = shown.current
    shown.current = pathname
    if (before === pathname || (before === undefined && isLoaded)) return
    // The page comes to the front, and menus close, in the same moment.
    const waiting = setTimeout(() => {
      if (!document.activeElement?.closest(places)) giveFocus(heading.current)
    })
    return () => clearTimeout(waiting)
  }, [pathname, isLoaded, places])
  return heading
}
