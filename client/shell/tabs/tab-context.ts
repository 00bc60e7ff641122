import { createContext, useContext, useEffect } from 'react'
import { useTabStore } from './tab-store.ts'

export interface KeptSection {
  title: string
  to: string
}

export interface TabContextValue {
  tabId: string
  /** Which of a tab's two pages this is: on phones the desktop's may stand behind the phone's own screen. */
  isPhone?: boolean | undefined
  /** A section that keeps what was typed in it when the next one has been opened. */
  keptSection?: KeptSection | undefined
}

const TabContext = createContext<TabContextValue | null>(null)

export const TabContextProvider = TabContext.Provider

/** The tab that the page lives in; null for a page outside all tabs. */
export const useTabContext = () => useContext(TabContext)

/** Names the page's tab after what it shows, where several of its kind may be open. */
export function useTabTitle(title: string | undefined): void {
  const tabId = useTabContext()?.tabId
  useEffect(() => {
    if (tabId && title) useTabStore.getState().updateTabTitle(tabId, title)
  }, [tabId, title])
}
