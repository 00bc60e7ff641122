import { createContext, useContext, useEffect } from 'react'
import { hasPage } from '../pages.ts'
import { useTabStore } from './tab-store.ts'

export interface TabContextValue {
  tabId: string
}

const TabContext = createContext<TabContextValue | null>(null)

export const TabContextProvider = TabContext.Provider

/** The tab that the page lives in; null for a page outside all tabs. */
export const useTabContext = () => useContext(TabContext)

/** Whether the address belongs to this page. To be asked before a page writes to the address. */
export function useIsActiveTab(): boolean {
  const tab = useTabContext()
  return useTabStore((state) => tab === null || state.activeTabId === tab.tabId)
}

/** For work that ends some time after it was begun: whoever has gone on to another page isn't to be called back. */
export function useIsStillInFront(): () => boolean {
  const tab = useTabContext()
  return () => tab === null || (useTabStore.getState().activeTabId === tab.tabId && hasPage(location.pathname))
}

/** Names the page's tab after what it shows, where several of its kind may be open. */
export function useTabTitle(title: string | undefined): void {
  const tabId = useTabContext()?.tabId
  useEffect(() => {
    if (tabId && title) useTabStore.getState().updateTabTitle(tabId, title)
  }, [tabId, title])
}
