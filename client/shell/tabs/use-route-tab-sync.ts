import { useLayoutEffect } from 'react'
import { routeTabInfoFor } from '#domain/pages.ts'
import { useAddress } from '../address.tsx'
import { canonicalTabPath, pathWithContext } from './tab-path.ts'
import { isSameTab, useTabStore } from './tab-store.ts'

/** Puts the tab of an address in front, opening it if need be. */
export function showTabOf(pathname: string, search: string) {
  const store = useTabStore.getState()
  const [first] = store.tabs
  if (first && !store.getActiveTab()) store.switchTab(first.id)

  const info = routeTabInfoFor(pathname)
  if (!info) return
  const path = canonicalTabPath(pathname, search)
  const matchPath = pathWithContext(pathname, search)
  const open = store.tabs.find((tab) => isSameTab(tab, info.type, matchPath))
  if (!open) {
    store.openTab({ title: info.title, type: info.type, path, closable: true })
    return
  }
  if (open.path !== path) store.updateTabPath(open.id, path)
  if (open.suspended) store.unsuspendTab(open.id)
  if (useTabStore.getState().activeTabId !== open.id) store.switchTab(open.id)
}

/** Runs before the browser paints, so that a page never shows under the address of another. */
export function useRouteTabSync(key: string | undefined) {
  const { pathname, search } = useAddress()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another workspace starts with other tabs
  useLayoutEffect(() => showTabOf(pathname, search), [pathname, search, key])
}
