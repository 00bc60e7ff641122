/*
 * Turns the address and the open tabs into page descriptors and publishes them to the agent's
 * surroundings. usePageContext keeps one descriptor in state, replaces it while the dock follows
 * the current tab, and writes it out in an effect that runs after the one for the set of all tabs.
 */
import { useEffect, useState } from 'react'
import { useAddress } from '#client/shell/address.tsx'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { tabMatchPath } from '#client/shell/tabs/tab-path.ts'
import { useTabStore } from '#client/shell/tabs/tab-store.ts'
import { buildPageContextSet, type PageDescriptor } from '#domain/agent/page/page-context.ts'
import { pageDescriptorFor } from './page-descriptor.ts'
import { setPageContext, setPageContexts } from './surroundings.ts'

function useTabContexts(): void {
  const tabs = useTabStore((state) => state.tabs)
  const activeTabId = useTabStore((state) => state.activeTabId)
  useEffect(() => {
    const pages = tabs.map(pageDescriptorFor).filter((page) => page !== null)
    setPageContexts(buildPageContextSet(pages, activeTabId))
  }, [tabs, activeTabId])
}

function useCurrentPage(title?: string): PageDescriptor | null {
  const { pathname, search } = useAddress()
  const path = pathname + search
  const tab = useTabStore((state) => state.getActiveTab())
  // The tab lends its id, type, state and title only when its path and the address match after
  // tabMatchPath. Otherwise the title falls back to document.title, so a page is not described
  // with another tab's data.
  const owner = tab && tabMatchPath(tab.path) === tabMatchPath(path) ? tab : undefined
  return pageDescriptorFor({
    ...(owner && { id: owner.id, type: owner.type, state: owner.state }),
    title: title ?? owner?.title ?? document.title,
    path,
  })
}

/** The page in front, or the last one that was followed. The next question takes it along, and tells of all open tabs. */
export function usePageContext(given?: PageDescriptor | null, title?: string): PageDescriptor | null {
  const found = useCurrentPage(title)
  const current = given ?? found
  const isFollowing = usePageAssistantDockStore((state) => state.followCurrentTab)
  const [pinned, setPinned] = useState(current)
  // useCurrentPage builds its input anew on each render, so pages are compared by content. This
  // state is set during rendering, and if equal pages counted as new, the renders would not end.
  const isNew = JSON.stringify(current) !== JSON.stringify(pinned)
  if (isFollowing && current && isNew) setPinned(current)
  useTabContexts()
  // After the tabs, whose active one may stand at another address for a moment.
  useEffect(() => {
    setPageContext(pinned)
    // Also runs between two pinned pages, so the context is null for a moment before the next one
    // is set.
    return () => setPageContext(null)
  }, [pinned])
  return pinned
}
