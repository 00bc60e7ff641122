import { createPath, type Location, type NavigateFunction } from 'react-router'
import type { NavContext } from '#domain/navigation.ts'
import { pathnameOf } from '#domain/paths.ts'
import { phoneBackOf } from '#domain/phone/header.ts'
import { addressBefore } from '../address.tsx'
import { canOpen, firstPageOf } from '../menus/menu.ts'
import { isWholePage, opensTool, pageAt, resolveMobilePage } from '../pages.ts'

/** The phone's screen with as much of the address as it understands, while the page itself is open in its place. */
function screenBehind(address: Location): string | undefined {
  const screen = pageAt(address.pathname)?.page.phone
  if (!screen || resolveMobilePage(address)) return undefined
  const known = [...new URLSearchParams(address.search)].filter(
    ([name, value]) => screen.understands.includes(name) || screen.understands.includes(`${name}=${value}`),
  )
  return createPath({ pathname: address.pathname, search: new URLSearchParams(known).toString() })
}

/** Where "返回" leads; undefined on the pages that have the tab bar in its place. */
export function wayBackFrom(address: Location, context: NavContext): string | undefined {
  const screen = screenBehind(address)
  if (screen) return screen
  if (opensTool(address)) return address.pathname
  const back = phoneBackOf(address.pathname)
  if (!back) return undefined
  const open = back !== '/' && canOpen(back, context) ? back : firstPageOf(context)
  // For some members work begins at a page that others come back from.
  return open === address.pathname ? undefined : open
}

/** A step back where that leads to the same page: it finds its filters, and the browser's way back doesn't turn round. */
export function goBackTo(path: string, navigate: NavigateFunction): void {
  const before = addressBefore()
  if (before?.pathname === pathnameOf(path) && !isWholePage(before.state) && !opensTool(before)) void navigate(-1)
  else void navigate(path, { replace: true })
}
