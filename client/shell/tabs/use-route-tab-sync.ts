import { useLayoutEffect } from 'react'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { tabFor } from '#domain/pages.ts'
import { useAddress } from '../address.tsx'
import { hasPage } from '../pages.ts'
import { canonicalTabUrl } from './tab-path.ts'
import { findTab, useTabStore } from './tab-store.ts'

/** Puts the tab of an address in front, opening it if need be. */
export function showTabOf(pathname: string, search: string) {
  const store = useTabStore.getState()
  const [first] = store.tabs
  if (first && !store.getActiveTab()) store.switchTab(first.id)

  const info = tabFor(pathname)
  if (!info) return
  const path = canonicalTabUrl(pathname + search)
  const open = findTab(store.tabs, info.type, path)
  const isInFront = open && open.path === path && !open.suspended && open.id === useTabStore.getState().activeTabId
  if (!isInFront) store.openTab({ title: info.name, type: info.type, path, closable: true })
}

/** Runs before the browser paints, so that a page never shows under the address of another. */
export function useRouteTabSync(key: string | undefined) {
  const { pathname, search } = useAddress()
  const hasFingers = useIsMobile()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another workspace starts with other tabs, and phones share some
  useLayoutEffect(() => {
    if (hasPage(pathname)) showTabOf(pathname, search)
  }, [pathname, search, key, hasFingers])
}
