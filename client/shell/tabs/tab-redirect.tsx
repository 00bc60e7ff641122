import { useEffectEvent, useLayoutEffect } from 'react'
import { useNavigate } from 'react-router'
import { tabFor } from '#domain/pages.ts'
import { useTabContext } from './tab-context.ts'
import { canonicalTabUrl } from './tab-path.ts'
import { findTab, useTabStore } from './tab-store.ts'

/** Without this the tab would stay behind with an address that shows nothing, and lead away from itself when clicked. */
function takeAlong(tabId: string, to: string) {
  const { tabs, closeTab, updateTabPath, updateTabTitle } = useTabStore.getState()
  const info = tabFor(to)
  if (!info) return
  const others = tabs.filter((tab) => tab.id !== tabId)
  if (findTab(others, info.type, to)) return void closeTab(tabId)
  updateTabPath(tabId, canonicalTabUrl(to))
  updateTabTitle(tabId, info.name)
}

/** For a page that has nothing to show at its address: it goes on to another one, in the same tab. */
export function TabRedirect({ to }: { to: string }) {
  const tabId = useTabContext()?.tabId
  const navigate = useNavigate()
  const go = useEffectEvent((target: string) => {
    if (tabId) takeAlong(tabId, target)
    void navigate(target, { replace: true })
  })
  useLayoutEffect(() => go(to), [to])
  return null
}
